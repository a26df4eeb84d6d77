/*
 * Turns a text or file into suggested values for a settings form. A POST stores a run as "working"
 * and schedules a job, which later changes that same object to "ready" or "failed", while the
 * client asks for the current run. Parsing goes line by line, except for answers to the guided
 * questions, which are split at their headings. Runs and product CSV files live in two maps that
 * belong to one world. The line parser and the answer parser share the function that recognizes
 * relationships and dates.
 */
import type { GuidedSetupRun } from '../../../src/settings/guided-setup/run.ts'
import type { getSetupRequestBody } from '../../../src/settings/guided-setup/source.ts'
import { parseWrittenDate } from '../../company/dates.ts'
import { parseAmount } from '../../company/numbers.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { buildCsvText } from '../../world/csv.ts'
import { refuse, type World } from '../../world/world.ts'
import { parsePriceList } from '../companies/catalogImport.ts'
import library from '../files/files.ts'

type Start = ReturnType<typeof getSetupRequestBody>
type Item = GuidedSetupRun['result']['items'][number]
/**
 * Adds the two values by which a run is found again: the form it fills and the company it belongs
 * to.
 */
type Run = GuidedSetupRun & { target: string; company: number | null }

const WORKING_MS = 4000

/**
 * By default, an item counts as found in source "1", the key under which a finished run describes
 * its source. Extra fields come last, so that proposals can replace both defaults.
 */
const createItem = (
  kind: string,
  values: Record<string, string>,
  extraFields: Partial<Item> = {},
): Item => ({
  kind,
  values,
  basis: 'found',
  quote: '',
  source_id: '1',
  ...extraFields,
})

/**
 * Endpoints that fill in a form from a text or file. They recognize lines such as "Title: Roofer"
 * and "Ridge vent, $48 per piece", and suggest values for the form's fields.
 */
export default function guidedSetup(world: World) {
  const runs = new Map<string, Run>()
  const files = new Map<string, string>()
  // The earliest run that hasn't been deleted wins. A run without a company counts as company 0,
  // which is also what Number(null) gives when the query has no company_id.
  const getCurrentSetupRun = (target: string | null, companyId: number) =>
    [...runs.values()].find((run) => run.target === target && (run.company ?? 0) === companyId)

  world.on('GET /api/guided-setup/current', ({ query }) => ({
    run: getCurrentSetupRun(query.get('target'), Number(query.get('company_id'))) ?? null,
  }))
  world.on('POST /api/guided-setup', async ({ json }) => {
    const start = json<Start>()
    const file = start.file_id && world.use(library).get(start.file_id)
    // A file takes precedence over text that is sent along with it.
    const sourceText = (file ? await extractFileText(file.content) : start.text) ?? ''
    const { target = 'profile', company_id: company = null, context = {} } = start
    // The profile belongs to the user, so it is the one target that works without a company.
    if (target !== 'profile' && !company) throw refuse(422, 'Save the company first.')
    const run: Run = {
      id: String(world.nextId()),
      target,
      company,
      status: 'working',
      progress: 'Reading your sources…',
      error: '',
      context,
      result: { items: [], source_report: [], notes: [], sources: {} },
    }
    runs.set(run.id, run)
    // The job holds the object that is in the map, so its changes show up in the next GET. The
    // resolved text replaces the one from the request, so that file contents are parsed like typed
    // text.
    world.job(WORKING_MS, () => finishSetupRun(run, { ...start, text: sourceText }))
    return { run }
  })
  world.on('DELETE /api/guided-setup/:id', ({ params }) => {
    runs.delete(params.id)
  })
  world.on('POST /api/guided-setup/:id/products-csv', ({ params, json }) => {
    const { rows = [] } = json<{ rows: Record<string, string>[] }>()
    // Sets the header and the column order. Keys that a row lacks become empty cells, so that the
    // columns stay aligned.
    const names = ['name', 'description', 'category', 'sku', 'price', 'unit']
    files.set(
      params.id,
      buildCsvText([names, ...rows.map((row) => names.map((name) => row[name] ?? ''))]),
    )
    return { url: `/api/guided-setup/${params.id}/products.csv` }
  })
  world.on('GET /api/guided-setup/:id/products.csv', ({ params }) => {
    const csv = files.get(params.id)
    if (csv === undefined) throw refuse(404, 'This file no longer exists.')
    return new Response(csv, {
      headers: {
        'Content-Type': 'text/csv; charset=utf-8',
        'Content-Disposition': 'attachment; filename="products.csv"',
      },
    })
  })
}

function finishSetupRun(run: Run, start: Partial<Start>): void {
  const text = start.text ?? ''
  // A text with this word, in upper or lower case, ends the run as failed and leaves its result
  // empty.
  if (/unreadable/i.test(text)) {
    run.status = 'failed'
    run.error = 'This source could not be read. Try a shorter text.'
    return
  }
  const isPriced = ['products', 'services'].includes(run.target)
  // Only uploaded files for products and services go through the price list parser. Pasted prices
  // are matched line by line.
  const lines = start.file_id && isPriced ? formatPriceListLines(text) : text.split('\n')
  // Answers are passed on as a whole, because one answer can span several lines.
  const read =
    start.source === 'questions'
      ? parseProfileAnswers(text)
      : lines.flatMap((line) => parseSetupLine(run.target, line, run.context))
  run.status = 'ready'
  // Suggestions from the source come before the sample proposals. Websites aren't read, so each
  // URL is reported as unavailable.
  run.result = {
    items: [...read, ...createSampleSetupProposals(run.target)],
    source_report: (start.urls ?? []).map((url) => ({
      status: 'unavailable',
      url,
      supplied: true,
      note: 'The local service can’t read websites.',
    })),
    notes: ['Prices are copied exactly as they appear in the source.'],
    sources: { 1: start.source === 'paste' ? 'Your text' : 'Your source' },
  }
}

/**
 * Converts a price list into lines such as "Ridge vent $48/piece". Prices in other currencies are
 * left out.
 */
const formatPriceListLines = (text: string) =>
  parsePriceList(text).map(({ item: what, name = '', price = '', unit }) =>
    [what ?? name, /^\$?[\d,.]+$/.test(price) && ` $${price.replace('$', '')}`, unit && `/${unit}`]
      .filter(Boolean)
      .join(''),
  )

/**
 * The profile field for each question of the guided setup. Answers to the last question, about
 * people and dates, become facts instead.
 */
const ANSWERS: readonly [question: RegExp, field: string][] = [
  [/^your background/i, 'bio'],
  [/^hobbies/i, 'hobbies'],
  [/^how you prefer/i, 'personal_preferences'],
]

/**
 * The lookahead splits at a blank line only if a known heading follows. "Roofer since 2009.", a
 * blank line and "Before that: a sailor." therefore stay one answer.
 */
const parseProfileAnswers = (text: string): Item[] =>
  text.split(/\n\n(?=(?:Hobbies|How you prefer|People and important dates)\b)/).flatMap((part) => {
    // Cuts off the question at the first colon. Later colons remain part of the answer.
    const answer = part.slice(part.indexOf(':') + 1).trim()
    const field = ANSWERS.find(([question]) => question.test(part))?.[1]
    if (field) return [createItem('field', { [field]: answer }, { quote: answer })]
    // What matches no profile field is the answer about people and dates. Each piece between
    // semicolons or line breaks becomes a fact.
    return answer.split(/\s*[;\n]\s*/).map((said) => {
      // "Nora’s birthday is April 12, 1985" gives the label "Nora’s birthday" and the value "April
      // 12, 1985". A piece that is neither a relationship nor a date is kept whole as a
      // preference.
      const [, label = '', value = ''] = /^(.+?)(?::| is) (.+)$/.exec(said) ?? []
      const fact = parseRelationshipOrDate(label, value) ?? { kind: 'preference', value: said }
      return createItem('fact', fact, { quote: said })
    })
  })

/** Other labels that users write for a profile field, such as "job" for the title. */
const OTHER_NAMES: Record<string, string> = { job: 'title', job_title: 'title', about: 'bio' }

/**
 * Matches a product or service with its price, such as "Roof wash, $1,300", "Repairs: $95 an hour"
 * or "Ridge vent $48/piece".
 */
const PRICED = /^\W*(.+?)[\s,:–-]*\$((?:\d[\d.,]*)?\d)(?:\s*(?:\/|per|an?)\s*(\w+))?\W*$/

function parseSetupLine(section: string, line: string, context: Run['context']): Item[] {
  // "Repairs: $95 an hour" gives "Repairs", "95" and "hour". "Roof wash, $1,300" gives "Roof
  // wash", "1,300" and an empty unit.
  const [, name, amount, unit = ''] = PRICED.exec(line) ?? []
  const price = amount && String(parseAmount(amount))
  if (name && price && section === 'products')
    return [createItem('product', { name, price, unit }, { quote: line })]
  if (name && price && section === 'services') {
    // Only the exact unit "hour" makes a service hourly. Others, such as "piece", count as fixed.
    const price_type = unit === 'hour' ? 'hourly' : 'fixed'
    return [createItem('service', { name, price_type, price_min: price, unit }, { quote: line })]
  }
  // The label ends at the first colon and can't contain a question mark, so the value may have
  // colons of its own.
  const [, label, value] = /^([^:?]+):\s*(.+)$/.exec(line) ?? []
  if (label && value && ['profile', 'company', 'policies'].includes(section)) {
    // People and dates are tried before form fields, and only for the profile.
    const fact = section === 'profile' && parseRelationshipOrDate(label, value)
    if (fact) return [createItem('fact', fact, { quote: line })]
    const normalizedLabel = label.trim().toLowerCase().replaceAll(' ', '_')
    // The label itself is tried before its other name, and either one counts only if the form has
    // that field. Otherwise the line gives no suggestion.
    const name = [normalizedLabel, OTHER_NAMES[normalizedLabel] ?? ''].find((it) => it in context)
    return name ? [createItem('field', { [name]: value }, { quote: line })] : []
  }
  // The question extends to the last question mark that still has text after it.
  const [, question, answer] = /^(.+\?)\s*(.+)$/.exec(line) ?? []
  return question && answer && section === 'faqs'
    ? [createItem('faq', { question, answer }, { quote: line })]
    : []
}

/**
 * Converts a line about a person, such as "Neighbor: Nora Quill" or "Nora’s birthday: April 12,
 * 1985", to a fact for the user's profile.
 */
function parseRelationshipOrDate(label: string, value: string): Record<string, string> | null {
  if (/^(neighbor|partner|wife|husband|son|daughter|friend|colleague)$/i.test(label))
    return { kind: 'relationship', subject: value, relationship: label.toLowerCase() }
  // Accepts curly and straight apostrophes. If the label or the date doesn't fit, the caller gets
  // null and tries its next interpretation.
  const [, subject, date_type] = /^(.+)[’']s (birthday|anniversary)$/i.exec(label) ?? []
  const the_date = parseWrittenDate(value)
  if (!subject || !date_type || !the_date) return null
  // The flag is text because the values of an item are strings.
  return { kind: 'date', subject, date_type, the_date, recurs_annually: '1' }
}

/**
 * A proposal comes from no source, so it replaces the default source as well as the basis.
 */
const proposal = { basis: 'proposal', source_id: '' }

/**
 * Products, services and unknown targets get no proposal, so their results contain just what was
 * read.
 */
function createSampleSetupProposals(settingsSection: string): Item[] {
  switch (settingsSection) {
    case 'profile':
      return [createItem('field', { hobbies: 'Sailing, and old houses on weekends' }, proposal)]
    case 'company':
      return [
        createItem(
          'field',
          { elevator_pitch: 'We keep waterfront homes dry and give you the price up front.' },
          proposal,
        ),
      ]
    case 'policies':
      return [
        createItem(
          'field',
          { cancellation_policy: 'Cancel for free up to 24 hours before your appointment.' },
          proposal,
        ),
      ]
    case 'faqs':
      return [
        createItem(
          'faq',
          {
            question: 'How long does a new roof take?',
            answer: 'Most homes take two to four days.',
            category: 'Roofs',
          },
          proposal,
        ),
      ]
    default:
      return []
  }
}

import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { findTopicsInSentence } from '../../assistant/lookUp.ts'
import { askForDetails } from '../../assistant/next.ts'
import { parseUserRequest, findTitleInSentence } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import {
  findEntriesMatchingRequest,
  getSearchableEntryText,
} from '../../assistant/answerAboutEntries.ts'
import { TOPICS, type Entry } from '../../assistant/topics.ts'
import { capitalize, containsWords, getKeywords } from '../../assistant/words.ts'
import { makeFile } from '../../company/makeFile.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { escapeXml } from '../../company/xml.ts'
import { buildCsvText } from '../../world/csv.ts'
import companies from '../companies/companies.ts'
import conversations from '../chat/conversations.ts'
import files, { type StoredFile } from './files.ts'

const EXTENSIONS: readonly [pattern: RegExp, extension: string][] = [
  [/\bpdf\b/i, 'pdf'],
  [/\bword\b/i, 'docx'],
  [/\b(?:spreadsheet|excel|sheet)\b/i, 'xlsx'],
  [/\b(?:powerpoint|presentation|slides)\b/i, 'pptx'],
]

const MAX_CHAPTERS = 20

const skills: Skill[] = [
  {
    example: 'Create a PDF about our warranty',
    // Requests that mention a plan are handled by the skills for plans.
    pattern:
      /^((?:create|generate|make|prepare|put|save|write)\b(?!.*\bplan\b).*\b(?:pdf|word (?:document|file)|spreadsheet|excel|powerpoint|presentation|slides)\b.*)$/i,
    answer(turn, wish = '') {
      const extension = EXTENSIONS.find(([pattern]) => pattern.test(wish))?.[1] ?? 'pdf'
      if (/\b(?:this answer|these numbers|the (?:answer|checklist|list|table))\b/i.test(wish)) {
        const last = turn.world
          .use(conversations)
          .getMessages(turn.threadId)
          .findLast(({ role }) => role === 'assistant')?.message
        return last
          ? storeFileAndAnswer(
              turn,
              'Answer',
              extension,
              extension === 'xlsx' ? markdownToCsv(last) : last,
            )
          : askForFileSubject(extension)
      }
      const [attached] = turn.files
      if (
        attached &&
        /\b(?:of|from|as|out of) (?:this|it|the (?:attached )?(?:file|document))\b|^(?:put|save|make) (?:this|it)\b/i.test(
          wish,
        )
      )
        return convertFileAndAnswer(turn, attached, extension)
      const phrase = wish.replace(/,? (?:and save it|with \d+ slides|for customers in)\b.*/i, '')
      const subject = findTitleInSentence(phrase) ?? / (?:of|with) (.+)$/i.exec(phrase)?.[1]
      return subject ? createFileAbout(turn, subject, extension) : askForFileSubject(extension)
    },
  },
  {
    example: 'Build a simple roof area calculator',
    pattern:
      /^(?:build|create|make|write) (?:me )?an? (?:small |simple )?((?:(?!(?:about|an?|for|from|of|on|our|that|the|to|with)\b)[\w-]+ ){0,4}calculator\b.*)$/i,
    answer(turn, wish = '') {
      const fields = CALCULATOR_FIELDS.find(([pattern]) => pattern.test(wish))?.[1]
      const title = capitalize(wish)
      return fields
        ? storeFileAndAnswer(turn, title, 'html', renderCalculatorPage(title, fields))
        : null
    },
  },
  {
    example: 'Write a PHP page that checks whether our website and its database respond',
    pattern: /\bphp\b.*\b(?:checks? (?:whether|if|that)|health check)\b/i,
    answer(turn) {
      const { website } = turn.world
        .use(companies)
        .companies.all()
        .find(({ is_internal }) => is_internal) ?? { website: null }
      return storeFileAndAnswer(
        turn,
        'Health check',
        'php',
        createHealthCheckScript(website ?? 'https://[your website]'),
      )
    },
  },
]
export default skills

/**
 * Input fields of a generated calculator page, which multiplies their values. The fields depend on
 * what the user wants to calculate, such as an area or a price.
 */
const CALCULATOR_FIELDS: readonly [pattern: RegExp, fields: readonly string[]][] = [
  [/\b(?:areas?|surfaces?)\b/i, ['Length', 'Width']],
  [/\b(?:costs?|prices?)\b/i, ['Quantity', 'Price each']],
]

const renderCalculatorPage = (title: string, fields: readonly string[]) => `<!doctype html>
<meta name="viewport" content="width=device-width"><title>${escapeXml(title)}</title>
<style>body{font:16px system-ui;margin:2rem}label{display:block;margin:1rem 0}</style>
<h1>${escapeXml(title)}</h1>
${fields.map((name) => `<label>${name} <input type="number" min="0" step="any" value="10"></label>`).join('\n')}
<p>Result: <output></output></p>
<script>
const fields = [...document.querySelectorAll('input')]
const show = () => {
  const product = fields.reduce((all, { value }) => all * value, 1)
  document.querySelector('output').value = Math.round(product * 100) / 100
}
document.oninput = show
show()
</script>`

const createHealthCheckScript = (website: string) => `<?php
// Says what responds. The server's settings name the database: DB_DSN, DB_USER and DB_PASSWORD.
$checks = [
    'Website' => fn() => file_get_contents('${website}') !== false,
    'Database' => fn() => (new PDO(getenv('DB_DSN'), getenv('DB_USER'), getenv('DB_PASSWORD')))->query('SELECT 1') !== false,
];
$lines = [];
foreach ($checks as $name => $responds) {
    try {
        $isFine = @$responds();
    } catch (Throwable) {
        $isFine = false;
    }
    if (!$isFine) http_response_code(503);
    $lines[] = $name . ($isFine ? ' responds.' : ' does not respond.');
}
header('Content-Type: text/plain');
echo implode("\\n", $lines);
`

const askForFileSubject = (extension: string): Answer =>
  askForDetails(['what should it be about'], (nextTurn, words) =>
    createFileAbout(nextTurn, words, extension),
  )

/** Converts the file that is attached to a message to the format of another program. */
const convertFileAndAnswer = (
  turn: Turn,
  { title, content }: StoredFile,
  extension: string,
): Answer => ({
  steps: ['Reading your documents…'],
  text: 'I’m writing it.',
  async read() {
    const text = await extractFileText(content)
    const name = title ?? content.name.replace(/\.\w+$/, '')
    return text
      ? storeFileAndAnswer(turn, name, extension, text)
      : { text: `${content.name} doesn’t have any text, so I can’t use anything from it.` }
  },
})

/**
 * Creates a file with all records about a subject. If there are no such records, the file is an
 * outline, with parts in brackets that the user can fill in.
 */
function createFileAbout(turn: Turn, subject: string, extension: string): Answer {
  const about = subject.replace(/^(?:the |our |my |an? )+/i, '')
  const title = capitalize(about)
  const isTable = extension === 'xlsx'
  const entries = findRecordsAbout(turn, about, isTable ? Infinity : 4)
  const isEmpty = entries.length === 0
  const text = isTable
    ? createRecordsCsv(entries)
    : [
        `# ${title}`,
        ...(isEmpty ? OUTLINE : entries.slice(0, MAX_CHAPTERS).map(formatEntryAsChapter)),
      ].join('\n\n')
  const made = storeFileAndAnswer(turn, title, extension, text)
  if (!isEmpty) return made
  const lacks = isTable
    ? 'it only has headings for now'
    : 'it’s an outline. Fill in the parts in brackets'
  return { ...made, text: `${made.text}\n\nI don’t have any records about that, so ${lacks}.` }
}

const OUTLINE = [
  '# Summary\n[The main point]',
  '# Key points\n- [First point]\n- [Second point]\n- [Third point]',
  '# Next steps\n[Who does what by when]',
]

function findRecordsAbout({ world }: Turn, subject: string, max: number): readonly Entry[] {
  const [topic] = findTopicsInSentence(subject)
  const all = topic
    ? findEntriesMatchingRequest(
        topic,
        topic.entries(world),
        parseUserRequest(subject),
      ).entries.slice(0, 5 * max)
    : []
  // If the subject only names a kind of record, such as "overdue invoices", return exactly these
  // records, and not others that mention them.
  const isTopicOrStateWord = (word: string) =>
    topic?.pattern.test(word) || topic?.states?.includes(word)
  if (topic && getKeywords(subject).every(isTopicOrStateWord)) return all
  const readable = TOPICS.filter(({ missing }) => !missing?.(world))
  const matches = readable.flatMap((it) =>
    it
      .entries(world)
      .filter((entry) => containsWords(getSearchableEntryText(entry), subject))
      .slice(0, max),
  )
  return matches.length > 0 ? matches : all
}

const formatEntryFacts = ({ facts = {} }: Entry) =>
  Object.entries(facts).flatMap(([name, value]) => (value ? [`${name}: ${value}`] : []))

/** Creates a CSV table of records, with a column for each of their details. */
function createRecordsCsv(entries: readonly Entry[]): string {
  const names = [...new Set(entries.flatMap(({ facts = {} }) => Object.keys(facts)))]
  const rows = entries.map(({ title, is, on, facts = {} }) => [
    title,
    is?.find(Boolean) || '',
    on?.slice(0, 10) ?? '',
    ...names.map((name) => String(facts[name] ?? '')),
  ])
  return buildCsvText([['Name', 'State', 'Day', ...names], ...rows])
}

const formatEntryAsChapter = (entry: Entry) =>
  [
    `# ${entry.title}`,
    entry.needs,
    ...formatEntryFacts(entry).map((fact) => `- ${fact}`),
    entry.text,
  ]
    .filter(Boolean)
    .join('\n')

/**
 * Converts the table in an answer to CSV. Lines of the answer that aren't part of a table become
 * rows with a single cell.
 */
const markdownToCsv = (answer: string) =>
  buildCsvText(
    answer
      .split('\n')
      .filter((line) => /[\p{L}\d]/u.test(line))
      .map((line) =>
        line
          .replaceAll(/^[|\s>*#-]+|[|\s]+$/g, '')
          .split('|')
          .map((cell) => cell.trim()),
      ),
  )

function storeFileAndAnswer(
  { world }: Turn,
  title: string,
  extension: string,
  text: string,
): Answer {
  const content = makeFile(
    `${title.toLowerCase().replaceAll(/[^\p{L}\d]+/gu, '-')}.${extension}`,
    text,
  )
  const { id } = world.use(files).add({ content, title })
  return {
    steps: ['Reading your records…', 'Writing the file…'],
    text: `Here it is: [${content.name}](/api/files/${id}/download). It’s also in Files, under Outputs.`,
    events: [createResourceChangedEvent('files', id)],
  }
}

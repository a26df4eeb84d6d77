import type { DocumentBlock, LineItem } from '../../../src/panels/companies/documents/records.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createChangeEvent } from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseNumberWord } from '../../assistant/spans.ts'
import { getEntryText } from '../../assistant/tell.ts'
import { capitalize, mentions } from '../../assistant/words.ts'
import { CUSTOMERS, JOBS } from '../../company/company.ts'
import { parseAmount } from '../../company/numbers.ts'
import companyTemplates from './companyTemplates.ts'
import { QUOTES, sendQuote } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Make an estimate for Joan Milton',
    pattern:
      /^(?:help me )?(?:make|create|write|draft|prepare|use our)(?: me)?(?: an?| another)?(?: [\w-]+)? (estimate|quote|proposal|invoice|contract)(?: document| as an? \w+| in chat)? for (.+?)(?:(?::| for) (.+))?$/i,
    answer(turn, type = '', name = '', about = '') {
      // "An invoice for $8,500" has a price, but no customer yet.
      if (!/^\$/.test(name)) return write(turn, type, name, about)
      if (about) return write(turn, type, about, name)
      return askForDetails(['who is it for'], (nextTurn, who) => write(nextTurn, type, who, name))
    },
  },
  {
    example: 'Send the quote to Joan Milton',
    pattern: /^(?:send|e-?mail|forward) (?:the |my |our |an? )?(estimate|quote|proposal) to (.+)$/i,
    answer(turn, kind = '', name = '') {
      const entry = QUOTES.entries(turn.world).find((it) => mentions(getEntryText(it), name))
      return entry
        ? sendQuote(turn, entry, name)
        : {
            text: `I can’t find a ${kind.toLowerCase()} for ${name}. Say “make an estimate for ${name}”, and I’ll write one.`,
          }
    },
  },
]
export default skills

function write({ world }: Turn, type: string, name: string, about: string): Answer {
  const { templates, generateDocument } = world.use(companyTemplates)
  const template = templates.all().find(({ doc_type }) => doc_type === type.toLowerCase())
  if (!template) return { text: `There’s no template for that yet.` }
  const known = findCustomer(name)
  const [line, missing] = parseLineItem(about)
  const newDocument = generateDocument(
    line ? { ...template, blocks: keepOnlyLineItem(line, template.blocks) } : template,
    {
      client_name: known?.name ?? name,
      client_address: known?.address ?? '',
      client_email: known?.email ?? '',
    },
  )
  return {
    steps: ['Filling the template…'],
    text: `[${newDocument.name}](/api/files/${newDocument.qv_file_id}/download) is in your company’s documents, number ${newDocument.doc_number}. ${missing ? `Fill in ${missing}, and read` : 'Read'} it before you send it.`,
    events: [createChangeEvent('company_documents', newDocument.id)],
  }
}

/** Reads "Clean the gutters, $250" as a line item, and returns what is still missing in it. */
function parseLineItem(about: string): [line: LineItem | null, missing: string | false] {
  if (!about) return [null, '']
  const [, job = about, sum = ''] =
    /^([^$]*?)(?:(?:^|,? )(?:for |at )?\$ ?([\d,.]*\d))?$/.exec(about) ?? []
  // It is unclear what "20 squares at $450" cost in total.
  const isOpen = !sum || job.split(' ').some((word) => parseNumberWord(word) > 1)
  const name = job ? capitalize(isOpen ? about : job) : '[What it is for]'
  const line = { name, unit: 'job', qty: 1, price: isOpen ? null : parseAmount(sum) }
  return [line, job ? isOpen && 'its price' : 'what it is for']
}

/** Replaces the template's example lines with the requested one. */
const keepOnlyLineItem = (line: LineItem, blocks: readonly DocumentBlock[]) =>
  blocks.map((block) =>
    /^(?:line_items|tiered_options)$/.test(block.block_type)
      ? { ...block, block_type: 'line_items', title: 'Pricing', config: { items: [line] } }
      : block,
  )

/** Finds a customer by their own name, their company's or their job's. */
function findCustomer(name: string) {
  const isMeant = (known: string | null) => known?.toLowerCase() === name.toLowerCase()
  return (
    CUSTOMERS.find((customer) => isMeant(customer.name) || isMeant(customer.company)) ??
    JOBS.find((job) => isMeant(job.name))?.customer
  )
}

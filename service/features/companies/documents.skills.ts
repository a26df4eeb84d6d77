/*
 * Lets the assistant create a customer document from a sentence, or draft an email for a quote.
 * The parts captured by a pattern go to answer, which sorts out what is customer and what is work,
 * and asks a follow-up question when the customer is missing. The template and the customer are
 * then looked up, the work is parsed as a line item, and the reply links to the generated document
 * and says what still has to be filled in.
 */
import type { DocumentBlock, LineItem } from '../../../src/panels/companies/documents/records.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseNumberWord } from '../../assistant/spans.ts'
import { getSearchableEntryText } from '../../assistant/answerAboutEntries.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import { CUSTOMERS, JOBS } from '../../company/company.ts'
import { parseAmount } from '../../company/numbers.ts'
import companyTemplates from './companyTemplates.ts'
import { QUOTES, draftQuoteEmail } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Create a gutter estimate for Joan Milton',
    pattern:
      /^(?:help me )?(?:make|create|write|draft|prepare|use our)(?: me)?(?: an?| another| my| our| the)?(?: (?:business|cost|detailed|draft|final|formal|free|new|one-off|price|project|quick|recurring|sales|service|short|simple|standard|written))*((?: (?!(?:about|after|an?|for|from|in|my|of|on|our|that|the|to|with)\b)[\w-]+){0,3}) (estimate|quote|proposal|invoice|contract)(?: document| as an? \w+| in chat)? for (.+?)(?:(?::| for) (.+))?$/i,
    // For the example, work is ' gutter', type is 'estimate' and name is 'Joan Milton'. Groups
    // that don't match fall back to empty texts.
    answer(turn, work = '', type = '', name = '', details = '') {
      // In "an invoice for $8,500", the text after "for" is a price, not the customer.
      if (!/^\$/.test(name))
        return createCustomerDocumentAndAnswer(turn, type, name, details || work.trim())
      // "Create a gutter invoice for $8,500 for Joan" gives the work 'gutter' and the name
      // '$8,500', which join to 'gutter $8,500'; details then holds the customer.
      const item = `${work} ${name}`.trim()
      if (details) return createCustomerDocumentAndAnswer(turn, type, details, item)
      return askForDetails(['who is it for'], (nextTurn, who) =>
        createCustomerDocumentAndAnswer(nextTurn, type, who, item),
      )
    },
  },
  {
    example: 'Send the quote to Joan Milton',
    pattern: /^(?:send|e-?mail|forward) (?:the |my |our |an? )?(estimate|quote|proposal) to (.+)$/i,
    answer(turn, kind = '', name = '') {
      const entry = QUOTES.entries(turn.world).find((it) =>
        containsWords(getSearchableEntryText(it), name),
      )
      return entry
        ? draftQuoteEmail(turn, entry, name)
        : {
            text: `I couldn’t find a quote for ${name}. Say “make an estimate for ${name}” to create one.`,
          }
    },
  },
]
export default skills

function createCustomerDocumentAndAnswer(
  { world }: Turn,
  type: string,
  customerName: string,
  lineItemText: string,
): Answer {
  const { templates, generateDocument } = world.use(companyTemplates)
  // The pattern ignores case, so 'Estimate' has to be lowercased to match a doc_type. The first
  // match is used, whatever its status.
  const template = templates.all().find(({ doc_type }) => doc_type === type.toLowerCase())
  if (!template) return { text: `There isn’t a template for that yet.` }
  // An unknown customer is no error: the typed name is used, and address and email stay empty.
  const customer = findCustomer(customerName)
  const [line, missing] = parseLineItem(lineItemText)
  // Without a line item the template keeps its own items.
  const newDocument = generateDocument(
    line ? { ...template, blocks: replaceLineItemsWithOne(line, template.blocks) } : template,
    {
      client_name: customer?.name ?? customerName,
      client_address: customer?.address ?? '',
      client_email: customer?.email ?? '',
    },
  )
  return {
    steps: ['Filling in the template…'],
    text: `[${newDocument.name}](/api/files/${newDocument.qv_file_id}/download) is in your company’s documents as ${newDocument.doc_number}. ${missing ? `Fill in ${missing}, and review` : 'Review'} it before you send it.`,
    events: [createResourceChangedEvent('company_documents', newDocument.id)],
  }
}

/**
 * Parses a text such as "Clean the gutters, $250" as a line item of a document. Also returns what
 * is missing in the text, such as the price.
 */
function parseLineItem(itemText: string): [line: LineItem | null, missing: string | false] {
  if (!itemText) return [null, '']
  // "Clean the gutters, $250" gives the job 'Clean the gutters' and the sum '250'. If the price
  // isn't at the end, as in "$250 for gutters", nothing matches and the whole text is the job,
  // with no sum.
  const [, job = itemText, sum = ''] =
    /^([^$]*?)(?:(?:^|,? )(?:for |at )?\$ ?([\d,.]*\d))?$/.exec(itemText) ?? []
  // The price is unclear if there is a quantity: "20 squares at $450" can mean the price of one
  // square or of all.
  const isOpen = !sum || job.split(' ').some((word) => parseNumberWord(word) > 1)
  // With an open price the full text becomes the name, so "20 squares at $450" keeps its amount
  // for the user to read while the price is null.
  const name = job ? capitalize(isOpen ? itemText : job) : '[What it is for]'
  const line = { name, unit: 'job', qty: 1, price: isOpen ? null : parseAmount(sum) }
  return [line, job ? isOpen && 'its price' : 'what it is for']
}

/** Replaces the sample line items of a template with the requested one. */
const replaceLineItemsWithOne = (newLineItem: LineItem, blocks: readonly DocumentBlock[]) =>
  blocks.map((block) =>
    /^(?:line_items|tiered_options)$/.test(block.block_type)
      ? { ...block, block_type: 'line_items', title: 'Pricing', config: { items: [newLineItem] } }
      : block,
  )

/** Finds a customer by their own name, or by the name of their company or job. */
function findCustomer(name: string) {
  const isRequestedName = (text: string | null) => text?.toLowerCase() === name.toLowerCase()
  // Customers come before jobs, so a name that fits both gives the customer with that name.
  return (
    CUSTOMERS.find(
      (customer) => isRequestedName(customer.name) || isRequestedName(customer.company),
    ) ?? JOBS.find((job) => isRequestedName(job.name))?.customer
  )
}

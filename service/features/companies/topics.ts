/*
 * Turns company records into topics that an assistant can search: a topic pairs a pattern for the
 * user's wording with a function that reads the current records of a world and maps them to
 * entries. Quotes and other company documents come from the same table, are split by `isQuote` and
 * share `createDocumentEntry`. Quotes also have acts, which turn a chosen entry into an email
 * draft. The other topics map profile, service, product and company records with small functions
 * of their own. Entries are built anew on each call, so no state is kept here between questions.
 */
import { getFirstItemListTotal } from '../../../src/panels/companies/documents/blocks/pricing.ts'
import {
  getBusinessHours,
  formatServicePrice,
} from '../../../src/panels/companies/view/profileTexts.ts'
import { getDocumentTypeLabel } from '../../../src/panels/companies/documents/vocabulary.ts'
import { formatMoney } from '../../../src/lib/money.ts'
import { countDaysAgo, formatDate } from '../../../src/lib/time.ts'
import { titleCaseKey } from '../../../src/lib/text.ts'
import { createLetter } from '../../assistant/letter.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { CUSTOMERS } from '../../company/company.ts'
import { showDraftAndOfferToSave, draftEmail } from '../email/writing.ts'
import companies, { type Company, type CompanyProduct, type CompanyService } from './companies.ts'
import companyDocuments, { type GeneratedDocument } from './documents.ts'

/**
 * Keeps null apart from zero: an amount of 0 is still formatted, while null stays null so that
 * callers can drop it.
 */
const formatOptionalMoney = (amount: number | null) =>
  amount === null ? null : formatMoney(amount)

/**
 * The singular “quote” is matched more narrowly than the plural. “Show the quote for Joan”
 * matches, but “a quote”, “quote request” and “quote from” don't.
 */
export const QUOTES: Topic = {
  called: 'quotes',
  pattern:
    /\bquotes\b|(?<!\ban? )\bquote\b(?! (?:requests?|from|that)\b)|\bestimates?\b|\bproposals?\b/i,
  states: ['open', 'waiting', 'accepted', 'draft'],
  example: 'Which quotes are open?',
  entries: (world) =>
    world.use(companyDocuments).documents.all().filter(isQuote).map(createDocumentEntry),
  acts: [
    {
      pattern:
        /\b(?:write|draft|prepare|send)\b.*\b(?:follow-up|message|reminder|e?mail|letter)\b/i,
      // Reads the document again by its id, because the entry has neither the separate client
      // email nor the full set of variables.
      answer(turn, { id, title }) {
        const { vars, created_at } = turn.world.use(companyDocuments).documents.get(id)
        return showDraftAndOfferToSave(turn, {
          to: `${vars['client_name']} (${vars['client_email']})`,
          subject: title,
          text: createLetter(
            vars['client_name'] ?? '[name]',
            `We sent you our quote “${title}” on ${formatDate(created_at)}. Have you had a chance to look at it? Let us know if you have any questions or want to make changes.`,
          ),
        })
      },
    },
    {
      pattern: /\b(?:send|e-?mail|forward) (?!me\b)/i,
      // Takes a recipient only from the end of the sentence, and only if it starts with a capital
      // letter. “Send it to Joan Milton” gives “Joan Milton”, while “send it to the customer”
      // gives undefined, so that the quote's own customer is used.
      answer: (turn, entry, { sentence }) =>
        draftQuoteEmail(turn, entry, / to (\p{Lu}[\p{L} .’'-]+)$/u.exec(sentence)?.[1]),
    },
  ],
}

/**
 * Drafts an email with a quote to the customer, or to another recipient that the user names. The
 * user has to attach the quote.
 */
export function draftQuoteEmail(turn: Turn, { title, link, facts }: Entry, to?: string): Answer {
  const body = `here is our quote “${title}”. Let us know if you have any questions`
  // Depends on the “For” fact that `createDocumentEntry` sets. If that fact were renamed, drafts
  // without a named recipient would fall back to “[name]”.
  const answer = draftEmail(turn, [to ?? String(facts?.['For'] ?? '[name]')], title, body)
  return { ...answer, text: `Attach [${title}](${link}) before you send this. ${answer.text}` }
}

/**
 * The mapping functions that these topics use are constants defined further down. That works
 * because they are only reached when `entries` is called, after the module has loaded.
 */
export const topics: readonly Topic[] = [
  QUOTES,
  {
    called: 'company documents',
    pattern: /\bcompany documents?\b|\bcontracts we\b/i,
    states: ['signed', 'sent', 'draft', 'void'],
    panel: 'companies',
    // This is the complement of the filter for quotes, so a document belongs to exactly one of the
    // two topics.
    entries: (world) =>
      world
        .use(companyDocuments)
        .documents.all()
        .filter((it) => !isQuote(it))
        .map(createDocumentEntry),
  },
  {
    called: 'company details',
    // In "our warranty" and similar phrases, only match "our". "Warranty" isn't part of the match,
    // so the answer is still filtered by it.
    pattern:
      /\b(?:company profile|our profile|company context|about (?:your|our) company|our(?= (?:\w+ )?(?:warranty|terms|hours|policy|mission|service area)\b))\b/i,
    states: ['missing'],
    panel: 'companies',
    example: 'What does our company profile say about us?',
    // Uses the first company that is marked as internal. With one and 3 FAQs, the result has 12
    // profile fields, the opening hours and the 3 FAQs, so 16 entries. Without an internal
    // company, only the FAQs remain.
    entries(world) {
      const { companies: all, faqs } = world.use(companies)
      const own = all.all().find(({ is_internal }) => is_internal)
      return [
        ...(own ? getProfileEntries(own) : []),
        ...faqs
          .all()
          .map(({ id, question, answer }) => ({ id, title: question, facts: { Answer: answer } })),
      ]
    },
  },
  {
    called: 'services',
    pattern: /\bservices\b|\b(?:our|the) prices\b|\bwe offer\b/i,
    panel: 'companies',
    example: 'Which services do we offer, and at what prices?',
    entries: (world) => world.use(companies).services.all().map(createCompanyServiceEntry),
  },
  {
    called: 'products',
    pattern: /\bproducts?\b|\bprice book\b/i,
    panel: 'companies',
    entries: (world) => world.use(companies).products.all().map(createProductEntry),
  },
  {
    called: 'companies',
    pattern: /\bcompanies\b/i,
    states: ['active', 'prospect', 'inactive', 'archived'],
    panel: 'companies',
    example: 'Which companies do we manage here?',
    entries: (world) => world.use(companies).companies.all().map(createCompanyEntry),
  },
]

/**
 * Compares names exactly, so a client name in another spelling or case finds no company and gives
 * undefined.
 */
const findCustomerCompany = (customerName?: string) =>
  CUSTOMERS.find(({ name }) => name === customerName)?.company

/**
 * Recognizes a quote by the prefix of its number. A document without a number isn't a quote, and
 * neither is an invoice, even if its number starts with “Q-”.
 */
const isQuote = ({ doc_type, doc_number }: GeneratedDocument) =>
  doc_type !== 'invoice' && Boolean(doc_number?.startsWith('Q-'))

/**
 * Translates stored statuses into the words that the quotes topic lists as states. Other statuses,
 * such as “draft”, have no translation, and the entry then carries just the stored word.
 */
const STATES: Record<string, string> = { sent: 'open', signed: 'accepted' }

/**
 * A quote that was sent 8 days ago is labelled “open”, “waiting” and “sent”, and its `needs` says
 * that no one has answered for 8 days. After exactly 5 days, `needs` is still null.
 */
function createDocumentEntry(document: GeneratedDocument): Entry {
  const { id, company_id, name, doc_type, doc_number, status, created_at, vars, blocks } = document
  const days = countDaysAgo(new Date(created_at))
  // A document without blocks is totalled as an empty list. It also gets no preview link below.
  const sum = getFirstItemListTotal(blocks ?? [])
  return {
    id,
    title: name,
    is: [
      STATES[status],
      status === 'sent' && 'waiting',
      status,
      getDocumentTypeLabel(doc_type).toLowerCase(),
    ],
    on: created_at,
    about: [doc_number, vars['client_email'], findCustomerCompany(vars['client_name'])],
    needs: status === 'sent' && days > 5 ? `Sent ${days} days ago, and no one has answered.` : null,
    money: sum === null ? null : { amount: sum },
    facts: { For: vars['client_name'], Amount: formatOptionalMoney(sum) },
    ...(blocks && { link: `/api/companies/${company_id}/generated-documents/${id}/preview` }),
    next: status === 'sent' ? 'Say “write a follow-up” to get a draft.' : null,
  }
}

/**
 * These are field names of `Company`, in the order in which their entries appear. `as const` keeps
 * the literal names, so that `company[name]` can be type-checked.
 */
export const PROFILE = [
  'elevator_pitch',
  'mission_statement',
  'service_area',
  'payment_terms',
  'cancellation_policy',
  'refund_policy',
  'booking_requirements',
  'certifications_licenses',
  'accepted_payments',
  'languages_spoken',
  'linkedin',
  'google_business',
] as const

/**
 * A field without a value still gets an entry, labelled “missing”, so that a question about gaps
 * in the profile can find it. Opening hours have no such label, and a day without hours is shown
 * as “closed”.
 */
const getProfileEntries = (company: Company): Entry[] => [
  ...PROFILE.map((name) => ({
    id: name,
    title: titleCaseKey(name),
    is: [!company[name] && 'missing'],
    facts: { Now: company[name] ?? 'not filled in yet' },
  })),
  {
    id: 'business_hours',
    title: 'Opening hours',
    facts: {
      Now: getBusinessHours({ business_hours: company.business_hours ?? '' })
        .map(({ day, hours }) => `${day} ${hours ?? 'closed'}`)
        .join(', '),
    },
  },
]

/**
 * Inactive services stay in the list and are labelled, rather than being left out.
 */
const createCompanyServiceEntry = (service: CompanyService) => ({
  id: service.id,
  title: service.name,
  is: [service.category, !service.is_active && 'not offered now'],
  facts: { Price: formatServicePrice(service) },
  text: service.description,
})

/**
 * The price joins whichever of the three amounts are set. A price of 40 without a range gives one
 * amount, and a range from 20 to 35 without a price gives both ends with “ to ” between them. If
 * none is set, the price is an empty text.
 */
const createProductEntry = ({ id, name, sku, category, unit, ...it }: CompanyProduct): Entry => ({
  id,
  title: name,
  is: [category, it.status],
  about: [sku],
  facts: {
    Price: [it.price, it.price_range_min, it.price_range_max]
      .map(formatOptionalMoney)
      .filter(Boolean)
      .join(' to '),
    Unit: `per ${unit}`,
  },
  text: it.description,
})

const createCompanyEntry = ({ id, company_name, status, ...company }: Company): Entry => ({
  id,
  title: company_name,
  is: [status, company.type],
  about: [company.email, company.address1, company.city],
  facts: { Industry: company.industry, Phone: company.phone, Email: company.email },
  text: company.description,
})

import { formatMoney } from '../../../lib/money.ts'
import type { Period } from '../../../lib/period.ts'
import {
  anyId,
  dateWithoutTime,
  dictionary,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import {
  getDateRange,
  isExpense,
  request,
  readExportedFile,
  type ExpenseEntry,
} from '../expenses.ts'

const readTotal = object({
  /** Currency code such as "USD", or "unspecified" if no currency was recorded. */
  currency: text,
  total_minor: number,
  count: optional(number),
  by_category: dictionary(number),
})

export type CurrencyTotal = Read<typeof readTotal>

const readSubmission = object({
  id: idAsIs,
  title: text,
  submitted_by_name: text,
  submitted_at: text,
  entry_count: number,
  /** "submitted" until the user withdraws the submission. */
  status: text,
  totals: list(readTotal),
})

export type Submission = Read<typeof readSubmission>
export type SubmissionId = Submission['id']

const readSubmittedEntry = object({
  id: anyId,
  transaction_date: dateWithoutTime,
  vendor: text,
  category: text,
  project_tag: text,
  description: text,
  amount: number,
  currency: text,
  needs_review: flag,
  receipt_ids: list(anyId),
})

export type SubmittedEntry = Read<typeof readSubmittedEntry>

const readDetail = object({
  submission: readSubmission,
  totals: list(readTotal),
  entries: list(readSubmittedEntry),
  receipt_notice: text,
  can_withdraw: flag,
})

/** Tells the assistant who can see which expenses. */
export const GUIDANCE =
  'Team data requires owner or Finance access. Personal submissions are private to the sender and Finance. Use budget reads with scope team or submissions and current period; never infer other staff private expenses.'

const PAGE_SIZE = 30
const FALLBACK_MESSAGE = 'Could not complete that request. Please try again.'

export const isStillSubmitted = ({ status }: Pick<Submission, 'status'>) => status === 'submitted'

export async function loadExpenseSubmissions(
  period: Period,
  isMine: boolean,
  page: number,
  signal: AbortSignal,
) {
  const response = await request('/team', {
    query: { ...getDateRange(period), mine: isMine ? 1 : 0, page },
    signal,
    read: object({
      submissions: list(readSubmission),
      total: optional(number),
      totals: list(readTotal),
    }),
    fallbackMessage: FALLBACK_MESSAGE,
  })
  const { submissions: items, totals } = response
  const submissionCount = response.total ?? items.length
  return {
    items,
    submissionCount,
    totals,
    pages: Math.max(1, Math.ceil(submissionCount / PAGE_SIZE)),
    hasMore: page * PAGE_SIZE < submissionCount,
  }
}

export const loadExpenseSubmission = (id: SubmissionId, signal: AbortSignal) =>
  request(path`/team/submissions/${id}`, {
    signal,
    read: readDetail,
    fallbackMessage: FALLBACK_MESSAGE,
  })

/**
 * Returns whether the selected entries can be submitted. All of them must be expenses, not income,
 * and still be in the list.
 */
export const canSubmitEntries = (entries: readonly ExpenseEntry[], ids: readonly number[]) =>
  ids.length > 0 && ids.every((id) => entries.some((entry) => entry.id === id && isExpense(entry)))

/**
 * Request ids for submitting expenses. The same selection always gets the same id, even after
 * errors or with another title, so that it is never submitted twice.
 */
const requestIds = createRetryIdStore({ neverExpires: true, shouldKeepId: () => true })

export async function submitExpenses(ids: readonly number[], title: string): Promise<string> {
  const selection = ids.toSorted((a, b) => a - b)
  const { message } = await requestIds.send('submission', selection, (request_key) =>
    request('/team/submissions', {
      method: 'POST',
      json: { ids, title, request_key },
      read: object({ message: text }),
      fallbackMessage: FALLBACK_MESSAGE,
    }),
  )
  return message || 'Your expenses were sent to Finance.'
}

export function withdrawExpenseSubmission(id: SubmissionId) {
  // Submitting the same expenses again must create a new submission, so forget the request id of
  // the old one.
  requestIds.release('submission')
  return request(path`/team/submissions/${id}/withdraw`, {
    method: 'POST',
    fallbackMessage: FALLBACK_MESSAGE,
  })
}

export const exportTeamExpenses = (format: string, period: Period, ids: readonly SubmissionId[]) =>
  request('/team/export', {
    method: 'POST',
    read: readExportedFile,
    json: { format, ...getDateRange(period), ...(ids.length > 0 && { submission_ids: ids }) },
    fallbackMessage: FALLBACK_MESSAGE,
  })

/**
 * Formats an amount in hundredths, for example as "$2.50" or "9.75 EUR". The service uses
 * hundredths for every currency.
 */
export function formatCentsWithCurrency(cents: number, currency: string): string {
  const amount = formatMoney(cents / 100, { symbol: '' })
  if (currency === 'USD') return `$${amount}`
  return `${amount} ${currency && currency !== 'unspecified' ? currency : '(currency needs review)'}`
}

export const formatSubmittedAmount = ({ amount, currency }: SubmittedEntry) =>
  formatCentsWithCurrency(Math.round(amount * 100), currency)

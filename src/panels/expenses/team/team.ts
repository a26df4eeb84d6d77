import type { Period } from '../../../lib/period.ts'
import { createRetryIds } from '../../../lib/retryIds.ts'
import { parseServiceTime } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { daysOf, isSpent, request, type ExpenseEntry, type MadeFile } from '../expenses.ts'

export interface CurrencyTotal {
  /** "unspecified" where nobody has said it. */
  currency: string
  total_minor: number
  count?: number
  by_category?: Record<string, number>
}

export interface Submission {
  id: number
  title: string
  submitted_by_name: string
  submitted_at: string
  entry_count: number
  /** "submitted" while it counts. */
  status: string
  totals?: CurrencyTotal[]
}

export interface SubmittedEntry {
  id: number
  transaction_date: string
  vendor: string | null
  category: string
  project_tag: string | null
  description: string | null
  amount: number | string
  currency: string | null
  needs_review?: number | null
  receipt_ids?: number[]
}

export interface SubmissionDetail {
  submission: Submission
  totals: CurrencyTotal[]
  entries: SubmittedEntry[]
  receipt_notice: string
  can_withdraw: boolean
}

const PAGE_SIZE = 30
const fallback = 'Could not complete that request. Please try again.'

export const isActive = ({ status }: Pick<Submission, 'status'>) => status === 'submitted'

export async function loadSubmissions(
  period: Period,
  mine: boolean,
  page: number,
  signal: AbortSignal,
) {
  const answer = await request<{
    submissions?: Submission[]
    total?: number
    totals?: CurrencyTotal[]
  }>('/team', { query: { ...daysOf(period), mine: mine ? 1 : 0, page }, signal, fallback })
  const { submissions: items = [], total = items.length, totals = [] } = answer
  return {
    items,
    total,
    totals,
    pages: Math.max(1, Math.ceil(total / PAGE_SIZE)),
    hasMore: page * PAGE_SIZE < total,
  }
}

export async function loadSubmission(id: number, signal: AbortSignal): Promise<SubmissionDetail> {
  const answer = await request<SubmissionDetail & Record<string, unknown>>(
    path`/team/submissions/${id}`,
    { signal, accept: (found) => found['submission'], fallback },
  )
  return { ...answer, totals: answer.totals ?? [], entries: answer.entries ?? [] }
}

/** Whether the chosen ones can be submitted: income can't, nor what isn't listed. */
export const canSubmit = (entries: readonly ExpenseEntry[], ids: readonly number[]) =>
  ids.length > 0 && ids.every((id) => entries.some((entry) => entry.id === id && isSpent(entry)))

/** Of one selection there is one submission, whatever it is called and however often it is tried. */
const submissionIds = createRetryIds({ keepAfter: () => true })

export async function submitExpenses(ids: readonly number[], title: string): Promise<string> {
  const selection = ids.toSorted((a, b) => a - b)
  const { message } = await submissionIds.send('submission', selection, (request_key) =>
    request<{ message?: string }>('/team/submissions', {
      method: 'POST',
      json: { ids, title, request_key },
      fallback,
    }),
  )
  return message ?? 'Your expenses were sent to Finance.'
}

export const withdrawSubmission = (id: number) =>
  request(path`/team/submissions/${id}/withdraw`, { method: 'POST', fallback })

export const exportTeam = (format: string, period: Period, ids: readonly number[]) =>
  request<MadeFile & Record<string, unknown>>('/team/export', {
    method: 'POST',
    json: { format, ...daysOf(period), ...(ids.length > 0 && { submission_ids: ids }) },
    fallback,
  })

/** Here every currency has hundredths: "$2.50", "9.75 EUR". */
export function formatMinor(units: number, currency: string): string {
  const amount = (units / 100).toLocaleString(undefined, {
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  })
  if (currency === 'USD') return `$${amount}`
  return `${amount} ${currency === 'unspecified' ? '(currency needs review)' : currency}`
}

export const formatSubmitted = ({ amount, currency }: SubmittedEntry) =>
  formatMinor(Math.round(Number(amount) * 100), currency || 'unspecified')

export const serverTime = (text: string) =>
  parseServiceTime(text)?.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' }) ??
  text

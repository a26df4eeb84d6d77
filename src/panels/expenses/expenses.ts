import { createClient, RequestError, errorText } from '../../lib/http.ts'
import { formatMoney, type Amount } from '../../lib/money.ts'
import type { Period } from '../../lib/period.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { formatDate, localDate } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

export interface ExpenseEntry {
  id: number
  type: EntryType
  /** In US dollars; some come as texts. */
  amount: Amount
  vendor: string | null
  category: string
  description: string | null
  project_tag: string | null
  transaction_date: string
  needs_review?: boolean | number | string | null
  source?: string | null
}

export type EntryType = 'expense' | 'income'

export interface ExpenseCategory {
  id: number | string
  name: string
  color?: string | null
  budget_limit?: Amount
  /** What the service counts against the limit. */
  spent?: Amount
}

export interface ExpenseSummary {
  total_expenses?: Amount
  total_income?: Amount
  net?: Amount
  /** In the order in which they are shown. */
  by_category?: Record<string, { total: Amount }>
  categories: ExpenseCategory[]
  weekly_trend: { week: string; total: Amount }[]
  has_records?: boolean
}

/** What the user may do with the account's Finance. */
export interface TeamAccess {
  enabled: boolean
  can_view_team: boolean
  can_submit: boolean
  is_owner: boolean
}

/** A list that is this long may leave out more. */
export const FULL_LIST = 200

export const request = createClient({
  base: '/api/budget',
  errors: ['message', 'error'],
  fallback: 'The expenses could not be reached. Please try again.',
})

const once = createOnce(request)

export const daysOf = ({ start, end }: Period) => ({ start, end })

/** How the assistant knows a period: `"all"`, or a month counted from 0. */
export function periodFact({ unit, start }: Period): string {
  if (unit === 'all') return JSON.stringify('all')
  const [year, month] = start.split('-').map(Number)
  return JSON.stringify({ year, month: Number(month) - 1 })
}

export async function loadAccess(signal: AbortSignal): Promise<TeamAccess> {
  const answer = await request<Partial<TeamAccess>>('/team/access', {
    signal,
    fallback: 'It could not be read whether you send expenses to Finance.',
  }).catch((failure: unknown): Partial<TeamAccess> => {
    // Accounts without a Finance of their own.
    if (failure instanceof RequestError && [403, 404].includes(failure.status)) return {}
    throw failure
  })
  const { enabled, can_view_team, can_submit, is_owner } = answer
  return {
    enabled: enabled === true,
    can_view_team: can_view_team === true,
    can_submit: can_submit === true,
    is_owner: is_owner === true,
  }
}

export async function loadSummary(period: Period, signal: AbortSignal): Promise<ExpenseSummary> {
  const answer = await request<Partial<ExpenseSummary>>('/summary', {
    query: daysOf(period),
    signal,
    fallback: 'The totals could not be loaded.',
  })
  return { ...answer, categories: answer.categories ?? [], weekly_trend: answer.weekly_trend ?? [] }
}

export async function loadEntries(period: Period, signal: AbortSignal): Promise<ExpenseEntry[]> {
  const { entries } = await request<{ entries?: ExpenseEntry[] }>('/entries', {
    query: daysOf(period),
    signal,
    fallback: 'The entries could not be loaded.',
  })
  return entries ?? []
}

/** An entry as its form holds it. */
export interface EntryDraft {
  type: EntryType
  amount: number | null
  vendor: string
  transaction_date: string
  category: string
  project_tag: string
  description: string
}

export const newEntry = (): EntryDraft => ({
  type: 'expense',
  amount: null,
  vendor: '',
  transaction_date: localDate(new Date()),
  category: 'Other',
  project_tag: '',
  description: '',
})

export const draftOf = (entry: ExpenseEntry): EntryDraft => ({
  type: entry.type,
  amount: Number(entry.amount ?? 0),
  vendor: entry.vendor ?? '',
  transaction_date: entry.transaction_date.slice(0, 10),
  category: entry.category,
  project_tag: entry.project_tag ?? '',
  description: entry.description ?? '',
})

export const addEntry = (draft: EntryDraft) => {
  const json = {
    ...draft,
    vendor: draft.vendor || null,
    project_tag: draft.project_tag || null,
    description: draft.description || null,
  }
  return once('/entries', { json, fallback: 'Could not save this entry. Please try again.' })
}

/** Whoever saves an entry has looked at it. */
export const changeEntry = (id: number, draft: EntryDraft) =>
  request(path`/entries/${id}`, {
    method: 'PATCH',
    json: { ...draft, needs_review: false },
    fallback: 'Could not update this entry. Please try again.',
  })

export const deleteEntry = (id: number) =>
  request(path`/entries/${id}`, {
    method: 'DELETE',
    fallback: 'Could not delete this entry. Please try again.',
  })

export const isSpent = ({ type }: Pick<ExpenseEntry, 'type'>) => type === 'expense'

export const needsReview = ({ needs_review }: ExpenseEntry) => Number(needs_review) === 1

export const titleOf = ({ vendor, description, category }: ExpenseEntry) =>
  vendor || description || category

export const nameOf = ({ vendor, category }: ExpenseEntry) => vendor || category

/** "$-50.00": the minus stands behind the sign. */
export const formatUsd = (amount: Amount) => formatMoney(amount).replace(/^-\$/, '$-')

/** "Mar 5" */
export function shortDay(text: string): string {
  const day = new Date(`${text}T00:00:00`)
  return Number.isNaN(day.getTime()) ? text : formatDate(day, { month: 'short', day: 'numeric' })
}

/** A file that the service has made. */
export interface MadeFile {
  download_url: string
  entries: number
  format?: string
}

export interface EntryExport extends MadeFile {
  /** In seconds. */
  expires_in: number
}

export const exportEntries = (period: Period, chosen?: readonly number[]) =>
  request<EntryExport & Record<string, unknown>>('/export', {
    method: 'POST',
    json: { ...daysOf(period), ...(chosen && { ids: chosen }) },
    accept: (answer) => answer['success'] === true,
    fallback: 'Could not export expenses. Please try again.',
  })

export const minutesLeft = ({ expires_in }: Pick<EntryExport, 'expires_in'>) =>
  Math.max(1, Math.ceil((expires_in || 0) / 60))

export interface StatementImport {
  imported: number
  skipped: number
  total: number
  already_imported: boolean
}

const SIGNED_OUT = 'Your session expired. Sign in again and choose the statement.'
const UNCONFIRMED = 'Quorvin could not confirm the import. Check your entries before trying again.'

export async function importStatement(statement: File): Promise<StatementImport> {
  const form = new FormData()
  form.append('statement', statement)
  let response: Response
  try {
    response = await request<Response>('/import-statement', {
      method: 'POST',
      form,
      read: 'response',
      fallback: '',
      unreachable:
        'The connection ended before Quorvin confirmed the import. Check your entries or retry the same file.',
    })
  } catch (failure) {
    if (!(failure instanceof RequestError) || failure.kind !== 'http') throw failure
    throw new Error(refusalOf(failure.status, failure.body))
  }
  const answer: unknown = await response.json().catch(() => null)
  // It leads to the page on which one signs in.
  if (response.redirected) throw new Error(SIGNED_OUT)
  const result = readImport(answer)
  if (!result) throw new Error(refusalOf(response.status, answer))
  return result
}

export function refusalOf(status: number, answer: unknown): string {
  const reason = errorText(answer, ['error'])
  if (status === 413)
    return reason ?? 'This statement exceeds the upload limit. Export a smaller date range.'
  if (status === 419 || status === 401) return SIGNED_OUT
  return reason ?? UNCONFIRMED
}

/** Null unless the service says plainly what it has recorded. */
export function readImport(answer: unknown): StatementImport | null {
  const { success, imported, skipped, total, already_imported } = (answer ?? {}) as Record<
    string,
    unknown
  >
  const isConfirmed =
    success === true && isCount(imported) && isCount(skipped) && Number.isFinite(total)
  if (!isConfirmed || Number(total) < 0) return null
  return {
    imported,
    skipped,
    total: Number(total),
    already_imported: already_imported === true,
  }
}

const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0

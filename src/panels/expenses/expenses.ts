import { createClient, RequestError, errorText } from '../../lib/http.ts'
import { formatMoney, type Amount } from '../../lib/money.ts'
import type { Period } from '../../lib/period.ts'
import {
  anyId,
  day,
  dictionary,
  fieldsOf,
  flag,
  id,
  list,
  maybe,
  number,
  oneOf,
  record,
  text,
  type Read,
} from '../../lib/read.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { formatDay, localDate } from '../../lib/time.ts'
import { linkAddress, path } from '../../lib/urls.ts'

const readEntry = record({
  id,
  type: oneOf('expense', 'income'),
  /** In US dollars. */
  amount: number,
  vendor: text,
  category: text,
  description: text,
  project_tag: text,
  transaction_date: day,
  needs_review: flag,
  source: text,
})

export type ExpenseEntry = Read<typeof readEntry>
export type EntryType = ExpenseEntry['type']

const readCategory = record({
  id: anyId,
  name: text,
  color: text,
  budget_limit: number,
  /** What the service counts against the limit. */
  spent: number,
})

export type ExpenseCategory = Read<typeof readCategory>

export const readSummary = record({
  total_expenses: number,
  total_income: number,
  net: number,
  /** In the order in which they are shown. */
  by_category: dictionary(record({ total: number })),
  categories: list(readCategory),
  weekly_trend: list(record({ week: text, total: number })),
  has_records: maybe(flag),
})

export type ExpenseSummary = Read<typeof readSummary>

/** What the user may do with the account's Finance. */
const readAccess = record({
  enabled: flag,
  can_view_team: flag,
  can_submit: flag,
  is_owner: flag,
})

export type TeamAccess = Read<typeof readAccess>

/** A list that is this long may leave out more. */
export const FULL_LIST = 200

/** So many show below the totals, the latest first. */
export const FIRST_SHOWN = 15

export const request = createClient({
  base: '/api/budget',
  errors: ['message', 'error'],
  fallback: 'The expenses could not be reached. Please try again.',
})

const once = createOnce(request)

export const daysOf = ({ start, end }: Period) => ({ start, end })

/** How the assistant knows the panel's period: `"all"`, or a month counted from 0. */
export function periodFact({ unit, start }: Period): string {
  if (unit === 'all') return JSON.stringify('all')
  const [year, month] = start.split('-').map(Number)
  return JSON.stringify({ year, month: Number(month) - 1 })
}

/** How the assistant asks for what was paid then: "?start=2026-12-01&end=2026-12-31". */
export const periodQuery = ({ start, end }: Period): string => `?start=${start}&end=${end}`

export const loadAccess = (signal: AbortSignal): Promise<TeamAccess> =>
  request('/team/access', {
    signal,
    read: readAccess,
    fallback: 'Your Finance setting could not be loaded.',
  }).catch((failure: unknown) => {
    // Accounts without a Finance of their own.
    if (failure instanceof RequestError && [403, 404].includes(failure.status))
      return readAccess({})
    throw failure
  })

export const loadSummary = (period: Period, signal: AbortSignal) =>
  request('/summary', {
    query: daysOf(period),
    signal,
    read: readSummary,
    fallback: 'The totals could not be loaded.',
  })

export async function loadEntries(period: Period, signal: AbortSignal): Promise<ExpenseEntry[]> {
  const { entries } = await request('/entries', {
    query: daysOf(period),
    signal,
    read: record({ entries: list(readEntry) }),
    fallback: 'The entries could not be loaded.',
  })
  return entries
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
  amount: entry.amount,
  vendor: entry.vendor,
  transaction_date: entry.transaction_date,
  category: entry.category,
  project_tag: entry.project_tag,
  description: entry.description,
})

export const addEntry = (draft: EntryDraft) => {
  const json = {
    ...draft,
    vendor: draft.vendor || null,
    project_tag: draft.project_tag || null,
    description: draft.description || null,
  }
  const fallback = 'Could not save this entry. Please try again.'
  return once.add('/entries', { json, fallback })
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

/** For those who don't see its row go. */
export const ENTRY_DELETED = 'Entry deleted.'

export const titleOf = ({ vendor, description, category }: ExpenseEntry) =>
  vendor || description || category

export const nameOf = ({ vendor, category }: ExpenseEntry) => vendor || category

/** "$-50.00": the minus stands behind the sign. */
export const formatUsd = (amount: Amount) => formatMoney(amount).replace(/^-\$/, '$-')

/** "Mar 5" */
export const shortDay = (day: string) => formatDay(day, { year: false })

/** A file that the service has made. */
export const madeFileFields = { download_url: linkAddress, entries: number, format: text }

export const readMadeFile = record(madeFileFields)

export type MadeFile = Read<typeof readMadeFile>

const readExport = record({
  ...madeFileFields,
  /** In seconds. */
  expires_in: number,
})

export type EntryExport = Read<typeof readExport>

export const exportEntries = (period: Period, chosen?: readonly number[]) =>
  request('/export', {
    method: 'POST',
    json: { ...daysOf(period), ...(chosen && { ids: chosen }) },
    accept: (answer) => answer['success'] === true,
    read: readExport,
    fallback: 'Could not export expenses. Please try again.',
  })

export const minutesLeft = ({ expires_in }: Pick<EntryExport, 'expires_in'>) =>
  Math.max(1, Math.ceil(expires_in / 60))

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
    response = await request('/import-statement', {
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
  const { success, imported, skipped, total, already_imported } = fieldsOf(answer)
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

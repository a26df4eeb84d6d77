import { createHttpClient, RequestError } from '../../lib/http.ts'
import { formatMoney, type Amount } from '../../lib/money.ts'
import type { Period } from '../../lib/period.ts'
import {
  anyId,
  dateWithoutTime,
  dictionary,
  flag,
  id,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { formatDate, formatLocalIsoDate } from '../../lib/time.ts'
import { getLinkIfSafe, path } from '../../lib/urls.ts'

const readEntry = object({
  id,
  type: oneOf('expense', 'income'),
  /** In US dollars. */
  amount: number,
  vendor: text,
  category: text,
  description: text,
  project_tag: text,
  transaction_date: dateWithoutTime,
  needs_review: flag,
  source: text,
})

export type ExpenseEntry = Read<typeof readEntry>
export type EntryType = ExpenseEntry['type']

const readCategory = object({
  id: anyId,
  name: text,
  color: text,
  budget_limit: number,
  /** Amount spent in this category that counts against `budget_limit`. */
  spent: number,
})

export type ExpenseCategory = Read<typeof readCategory>

export const readSummary = object({
  total_expenses: number,
  total_income: number,
  net: number,
  /** Spending by category name. */
  by_category: dictionary(object({ total: number })),
  categories: list(readCategory),
  weekly_trend: list(object({ week: text, total: number })),
  has_records: optional(flag),
})

export type ExpenseSummary = Read<typeof readSummary>

/** What the user is allowed to do with team expenses. */
const readAccess = object({
  enabled: flag,
  can_view_team: flag,
  can_submit: flag,
  is_owner: flag,
})

export type TeamAccess = Read<typeof readAccess>

/**
 * The service returns at most this many expense entries, so a list of this length may be
 * incomplete.
 */
export const MAX_ENTRIES = 200

/** Number of entries that the expense dashboard shows below the totals, newest first. */
export const DASHBOARD_ENTRIES = 15

export const request = createHttpClient({
  base: '/api/budget',
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Expense Tracker could not be reached. Please try again.',
})

const idempotentRequest = createIdempotentClient(request)

export const getDateRange = ({ start, end }: Period) => ({ start, end })

/** Returns the period in the assistant's format: `"all"`, or a year and a zero-based month. */
export function getPeriodJsonForAssistant({ unit, start }: Period): string {
  if (unit === 'all') return JSON.stringify('all')
  const [year, month] = start.split('-').map(Number)
  return JSON.stringify({ year, month: Number(month) - 1 })
}

/** Returns the period as query parameters for the assistant: "?start=2026-12-01&end=2026-12-31". */
export const periodQuery = ({ start, end }: Period): string => `?start=${start}&end=${end}`

export const loadTeamExpenseAccess = (signal: AbortSignal): Promise<TeamAccess> =>
  request('/team/access', {
    signal,
    read: readAccess,
    fallbackMessage: 'Your Finance settings could not be loaded.',
  }).catch((failure: unknown) => {
    // The account doesn't use team expenses, so the user has no permissions.
    if (failure instanceof RequestError && [403, 404].includes(failure.status))
      return readAccess({})
    throw failure
  })

export const loadSummary = (period: Period, signal: AbortSignal) =>
  request('/summary', {
    query: getDateRange(period),
    signal,
    read: readSummary,
    fallbackMessage: 'The totals could not be loaded.',
  })

export async function loadEntries(period: Period, signal: AbortSignal): Promise<ExpenseEntry[]> {
  const { entries } = await request('/entries', {
    query: getDateRange(period),
    signal,
    read: object({ entries: list(readEntry) }),
    fallbackMessage: 'The entries could not be loaded.',
  })
  return entries
}

/** Values of the form for an expense or income. */
export interface EntryDraft {
  type: EntryType
  amount: number | null
  vendor: string
  transaction_date: string
  category: string
  project_tag: string
  description: string
}

export const getBlankExpenseDraft = (): EntryDraft => ({
  type: 'expense',
  amount: null,
  vendor: '',
  transaction_date: formatLocalIsoDate(new Date()),
  category: 'Other',
  project_tag: '',
  description: '',
})

export const toEntryDraft = (entry: ExpenseEntry): EntryDraft => ({
  type: entry.type,
  amount: entry.amount,
  vendor: entry.vendor,
  transaction_date: entry.transaction_date,
  category: entry.category,
  project_tag: entry.project_tag,
  description: entry.description,
})

/** Returns a name for an entry in messages, for example "Amazon, $12.50". */
export const describeExpenseEntry = ({ vendor, description, amount }: EntryDraft) =>
  [vendor || description, formatUsd(amount ?? 0)].filter(Boolean).join(', ')

export const addExpenseEntry = (draft: EntryDraft) => {
  const json = {
    ...draft,
    vendor: draft.vendor || null,
    project_tag: draft.project_tag || null,
    description: draft.description || null,
  }
  const fallback = 'Could not save this entry. Please try again.'
  return idempotentRequest.create('/entries', { json, fallbackMessage: fallback })
}

/**
 * Saves changes to an expense or income. Also marks it as reviewed, because the user has just
 * checked it.
 */
export const changeExpenseEntry = (id: number, draft: EntryDraft) =>
  request(path`/entries/${id}`, {
    method: 'PATCH',
    json: { ...draft, needs_review: false },
    fallbackMessage: 'Could not update this entry. Please try again.',
  })

export const deleteEntry = (id: number) =>
  request(path`/entries/${id}`, {
    method: 'DELETE',
    fallbackMessage: 'Could not delete this entry. Please try again.',
  })

export const isExpense = ({ type }: Pick<ExpenseEntry, 'type'>) => type === 'expense'

/**
 * Message after an entry was deleted. Only screen readers announce it, because other users see the
 * row disappear.
 */
export const ENTRY_DELETED = 'Entry deleted.'

export const getEntryTitle = ({ vendor, description, category }: ExpenseEntry) =>
  vendor || description || category

export const getVendorOrCategory = ({ vendor, category }: ExpenseEntry) => vendor || category

/**
 * Formats an amount in dollars. In negative amounts, the minus follows the dollar sign: "$-50.00".
 */
export const formatUsd = (amount: Amount) => formatMoney(amount).replace(/^-\$/, '$-')

/** Formats a date as "Mar 5". */
export const formatShortDate = (day: string) => formatDate(day, { year: false })

/** Fields of the response after the service has exported expenses to a file. */
export const exportedFileFields = { download_url: getLinkIfSafe, entries: number, format: text }

export const readExportedFile = object(exportedFileFields)

export type ExportedFile = Read<typeof readExportedFile>

const readExport = object({
  ...exportedFileFields,
  /** Seconds until the download link expires. */
  expires_in: number,
})

export type EntryExport = Read<typeof readExport>

export const exportExpenseEntries = (period: Period, selectedIds?: readonly number[]) =>
  request('/export', {
    method: 'POST',
    json: { ...getDateRange(period), ...(selectedIds && { ids: selectedIds }) },
    isSuccess: (body) => body['success'] === true,
    read: readExport,
    fallbackMessage: 'Could not export expenses. Please try again.',
  })

export const getMinutesUntilExpiry = ({ expires_in }: Pick<EntryExport, 'expires_in'>) =>
  Math.max(1, Math.ceil(expires_in / 60))

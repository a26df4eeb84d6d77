import { parseServiceTime } from '../../../lib/time.ts'

export interface SalesMonth {
  /** "2026-12" */
  month: string
  actual: number
  target: number | null
  /** Won deals without a value. */
  missing_value: number
}

export interface SalesSummary {
  months: SalesMonth[]
  /** The user may see what the company has sold. */
  team?: boolean
  currencies?: string[]
  closed_missing_date?: number
  other_currency_count?: number
}

/** The six months that end with this one, from the oldest on. */
export function lastSixMonths(month: string): string[] {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return Array.from({ length: 6 }, (_, place) =>
    new Date(Date.UTC(year, number - 6 + place)).toISOString().slice(0, 7),
  )
}

/** How much of a target is reached; nothing for one that is missing or zero. */
export function targetProgress(value: number, target: number | null) {
  if (!target || target < 0) return null
  const percent = (100 * value) / target
  return { percent: Math.round(percent), width: Math.min(100, Math.max(0, percent)) }
}

/** "Dec", or "December 2026" */
export const monthLabel = (month: string, length: 'short' | 'long' = 'short'): string =>
  parseServiceTime(`${month}-01T12:00:00Z`)?.toLocaleDateString(undefined, {
    month: length,
    timeZone: 'UTC',
    ...(length === 'long' && { year: 'numeric' }),
  }) ?? month

/** The service may leave out figures that are nothing. */
export const readMonth = (sent: SalesMonth): SalesMonth => ({
  month: sent.month,
  actual: Number(sent.actual) || 0,
  target: sent.target == null ? null : Number(sent.target),
  missing_value: Number(sent.missing_value) || 0,
})

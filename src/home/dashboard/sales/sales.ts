import { flag, list, optional, number, type Read, object, text, textId } from '../../../lib/read.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'

const readMonth = object({
  /** The month of these sales, for example "2026-12". */
  month: textId,
  actual: number,
  target: optional(number),
  /** Number of won deals without a value. */
  missing_value: number,
})

export type SalesMonth = Read<typeof readMonth>

export const readSales = object({
  /**
   * Sales by month, including months in which nothing was sold. Null if the response is invalid.
   */
  months: optional(list(readMonth)),
  /** Whether the user can see the sales of the whole company, not only their own. */
  team: flag,
  currencies: list(text),
  closed_missing_date: number,
  other_currency_count: number,
})

export type SalesSummary = Read<typeof readSales>

/** Returns the last six months including the given one, oldest first. */
export function lastSixMonths(month: string): string[] {
  const [year = 0, monthNumber = 1] = month.split('-').map(Number)
  // `Date.UTC` counts months from 0, and accepts negative ones for the year before.
  const firstMonthIndex = monthNumber - 1 - 5
  return Array.from({ length: 6 }, (_, index) =>
    new Date(Date.UTC(year, firstMonthIndex + index)).toISOString().slice(0, 7),
  )
}

/** Returns how much of a target has been reached, or null if the target is missing or zero. */
export function targetProgress(value: number, target: number | null) {
  if (!target || target < 0) return null
  const percentOfTarget = (100 * value) / target
  return {
    percent: Math.round(percentOfTarget),
    /** Width of the progress bar, in percent. */
    width: Math.min(100, Math.max(0, percentOfTarget)),
  }
}

/** Formats a month such as "2026-12" as "Dec" or "December 2026". */
export function monthLabel(month: string, length: 'short' | 'long' = 'short'): string {
  const day = parseTimeFromService(`${month}-01`)
  if (!day) return month
  return formatDateWithOptions(day, {
    month: length,
    ...(length === 'long' && { year: 'numeric' }),
  })
}

import {
  readAnyValue,
  flag,
  list,
  optional,
  number,
  object,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'
import type { LeadScope } from '../requests.ts'

const readMonth = object({
  /** The month, such as "2026-03". */
  month: textId,
  actual: number,
  /** Sales target of the month, or null if there is none. */
  target: optional(number),
  /** Revision number of the month's sales target. Can be missing if there is no target. */
  target_revision: readAnyValue,
  won: number,
  lost: number,
  missing_value: number,
})

export type SalesMonth = Read<typeof readMonth>

export const readSales = object({
  months: list(readMonth),
  currencies: list(textId),
  can_set_target: flag,
  won_value: number,
  pipeline_value: number,
  win_rate: optional(number),
  average_deal: optional(number),
  open_missing_value: number,
  won_missing_value: number,
  closed_missing_date: number,
  other_currency_count: number,
})

export type SalesSummary = Read<typeof readSales>

export interface SalesQuery {
  scope: LeadScope
  year: number
  currency: string
}

export interface SeriesMonth extends SalesMonth {
  /** Total amount of the won deals, in this month or in the year so far. */
  sold: number
  /** Sales target for the same period, or null if there is none. */
  goal: number | null
}

/** Formats a month: "2026-03" becomes "March 2026". */
export function formatMonth(
  month: string,
  style: Intl.DateTimeFormatOptions = MONTH_AND_YEAR,
): string {
  const first = parseTimeFromService(`${month}-01`)
  return first ? formatDateWithOptions(first, style) : month
}

const MONTH_AND_YEAR = { month: 'long', year: 'numeric' } as const

/**
 * Returns the sales and targets of each month for the chart and the table. If they are added up
 * over the year, the targets end at the first month without a target.
 */
export function getMonthlySalesAndGoals(
  months: readonly SalesMonth[],
  isCumulative: boolean,
): SeriesMonth[] {
  let sold = 0
  let goal: number | null = 0
  return months.map((month) => {
    const target = month.target
    if (!isCumulative) return { ...month, sold: month.actual, goal: target }
    sold += month.actual
    goal = goal === null || target === null ? null : goal + target
    return { ...month, sold, goal }
  })
}

/**
 * Returns the highest amount among the sales and targets. The chart is scaled so that this amount
 * fills its whole height.
 */
export const getHighestSalesOrTarget = (series: readonly SeriesMonth[]): number =>
  Math.max(1, ...series.flatMap(({ sold, goal }) => [sold, goal ?? 0]))

/** Returns the progress of a single month toward its target. */
export function getTargetProgress(month: SalesMonth) {
  const sold = month.actual
  const goal = month.target
  const percent = goal !== null && goal > 0 ? Math.round((sold / goal) * 100) : null
  return { sold, goal, percent, left: goal === null ? null : Math.abs(goal - sold) }
}

/**
 * Returns whether the text is a plain amount such as "1200.50", without a sign, separators or an
 * exponent.
 */
export const isValidAmount = (text: string) => /^\d{1,13}(\.\d{1,2})?$/.test(text)

/**
 * Converts the input of a year field to a number. Returns null if the year is incomplete or not
 * between 2000 and 2100.
 */
export function parseYear(text: string): number | null {
  const year = Number(text)
  return Number.isInteger(year) && year >= 2000 && year <= 2100 ? year : null
}

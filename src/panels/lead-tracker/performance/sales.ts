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
  /** Total amount of the deals that were won in this month. */
  actual: number,
  /** Sales target of the month, or null if there is none. */
  target: optional(number),
  /** Revision number of the month's sales target. Can be missing if there is no target. */
  target_revision: readAnyValue,
  won: number,
  lost: number,
  /** Number of won deals without a value. `actual` doesn't include them. */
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
  /** Number of open leads without a value. */
  open_missing_value: number,
  /** Number of won leads without a value. */
  won_missing_value: number,
  /** Number of closed leads without a close date. */
  closed_missing_date: number,
  other_currency_count: number,
})

export type SalesSummary = Read<typeof readSales>

export interface SalesQuery {
  scope: LeadScope
  year: number
  currency: string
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
export function getMonthlySalesAndTargets(
  months: readonly SalesMonth[],
  isCumulative: boolean,
): readonly SalesMonth[] {
  if (!isCumulative) return months
  let actual = 0
  let target: number | null = 0
  return months.map((month) => {
    actual += month.actual
    target = target === null || month.target === null ? null : target + month.target
    return { ...month, actual, target }
  })
}

/**
 * Returns the highest amount among the sales and targets. The chart is scaled so that this amount
 * fills its whole height.
 */
export const getHighestSalesOrTarget = (months: readonly SalesMonth[]): number =>
  Math.max(1, ...months.flatMap(({ actual, target }) => [actual, target ?? 0]))

/** Returns the progress of a single month toward its target. */
export function getTargetProgress({ actual, target }: SalesMonth) {
  return {
    actual,
    target,
    percent: target !== null && target > 0 ? Math.round((actual / target) * 100) : null,
    differenceToTarget: target === null ? null : Math.abs(target - actual),
  }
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

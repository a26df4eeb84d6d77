import { asIs, flag, list, maybe, number, record, textId, type Read } from '../../../lib/read.ts'
import { formatDate, parseServiceTime } from '../../../lib/time.ts'
import type { LeadScope } from '../requests.ts'

const readMonth = record({
  /** "2026-03" */
  month: textId,
  actual: number,
  /** None where nobody has set one. */
  target: maybe(number),
  /** A month without a target may have none. */
  target_revision: asIs,
  won: number,
  lost: number,
  missing_value: number,
})

export type SalesMonth = Read<typeof readMonth>

export const readSales = record({
  months: list(readMonth),
  currencies: list(textId),
  can_set_target: flag,
  won_value: number,
  pipeline_value: number,
  win_rate: maybe(number),
  average_deal: maybe(number),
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
  sold: number
  /** None where nobody has set one. */
  goal: number | null
}

/** "2026-03" reads "March 2026". */
export function monthName(month: string, style: Intl.DateTimeFormatOptions = IN_FULL): string {
  const first = parseServiceTime(`${month}-01`)
  return first ? formatDate(first, style) : month
}

const IN_FULL = { month: 'long', year: 'numeric' } as const

/** What the chart and the table show; sums of targets end at the first month without one. */
export function seriesOf(months: readonly SalesMonth[], isCumulative: boolean): SeriesMonth[] {
  let sold = 0
  let goal: number | null = 0
  return months.map((month) => {
    const own = month.target
    if (!isCumulative) return { ...month, sold: month.actual, goal: own }
    sold += month.actual
    goal = goal === null || own === null ? null : goal + own
    return { ...month, sold, goal }
  })
}

/** The amount that fills the chart's height. */
export const scaleOf = (series: readonly SeriesMonth[]): number =>
  Math.max(1, ...series.flatMap(({ sold, goal }) => [sold, goal ?? 0]))

/** How far a single month has come. */
export function progressOf(month: SalesMonth) {
  const sold = month.actual
  const goal = month.target
  const percent = goal !== null && goal > 0 ? Math.round((sold / goal) * 100) : null
  return { sold, goal, percent, left: goal === null ? null : Math.abs(goal - sold) }
}

/** A plain amount: no sign, no grouping, no exponent. */
export const isAmount = (text: string) => /^\d{1,13}(\.\d{1,2})?$/.test(text)

/** A year that there can be sales of; null while it is still being typed. */
export function readYear(text: string): number | null {
  const year = Number(text)
  return Number.isInteger(year) && year >= 2000 && year <= 2100 ? year : null
}

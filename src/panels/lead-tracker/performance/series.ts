import type { LeadScope } from '../requests.ts'

type Amount = number | string | null | undefined

export interface SalesMonth {
  /** "2026-03" */
  month: string
  actual?: Amount
  target?: Amount
  target_revision?: number
  won?: number
  lost?: number
  missing_value?: number
}

export interface SalesSummary {
  months: SalesMonth[]
  currencies?: string[]
  can_set_target?: boolean
  won_value?: Amount
  pipeline_value?: Amount
  win_rate?: Amount
  average_deal?: Amount
  open_missing_value?: number
  won_missing_value?: number
  closed_missing_date?: number
  other_currency_count?: number
}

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

const read = (amount: Amount): number => Number(amount ?? 0) || 0
const readGoal = (amount: Amount): number | null =>
  amount === null || amount === undefined || amount === '' ? null : read(amount)

/** What the chart and the table show; sums of targets end at the first month without one. */
export function seriesOf(months: readonly SalesMonth[], isCumulative: boolean): SeriesMonth[] {
  let sold = 0
  let goal: number | null = 0
  return months.map((month) => {
    const own = readGoal(month.target)
    if (!isCumulative) return { ...month, sold: read(month.actual), goal: own }
    sold += read(month.actual)
    goal = goal === null || own === null ? null : goal + own
    return { ...month, sold, goal }
  })
}

/** The amount that fills the chart's height. */
export const scaleOf = (series: readonly SeriesMonth[]): number =>
  Math.max(1, ...series.flatMap(({ sold, goal }) => [sold, goal ?? 0]))

/** How far a single month has come. */
export function progressOf(month: SalesMonth) {
  const sold = read(month.actual)
  const goal = readGoal(month.target)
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

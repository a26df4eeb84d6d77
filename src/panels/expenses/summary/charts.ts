import type { ExpenseCategory, ExpenseSummary } from '../expenses.ts'

/** Chart colors for expense categories that don't have their own. */
const FALLBACK_COLORS = [
  '#ef4444',
  '#f59e0b',
  '#3b82f6',
  '#8b5cf6',
  '#06b6d4',
  '#10b981',
  '#f97316',
  '#ec4899',
  '#22c55e',
  '#6b7280',
]

const MAX_SLICES = 6
/**
 * The dashboard shows an alert for a category once this share of its budget limit has been spent.
 */
const ALERT_SHARE = 0.85

export interface CategorySlice {
  name: string
  value: number
  color: string
  /** Share of all spending, in whole percent. */
  percent: number
  isOverLimit: boolean
}

export function getCategoryChartSlices(summary: ExpenseSummary): CategorySlice[] {
  const total = summary.total_expenses
  return Object.entries(summary.by_category)
    .toSorted(([, one], [, other]) => other.total - one.total)
    .slice(0, MAX_SLICES)
    .map(([name, spent], index) => {
      const category = summary.categories.find((entry) => entry.name === name)
      const value = spent.total
      const limit = category?.budget_limit ?? 0
      return {
        name,
        value,
        color: category?.color || (FALLBACK_COLORS[index % FALLBACK_COLORS.length] ?? ''),
        percent: total > 0 ? Math.round((value / total) * 100) : 0,
        isOverLimit: limit > 0 && value > limit,
      }
    })
}

export interface BudgetAlert {
  id: ExpenseCategory['id']
  name: string
  spent: number
  limit: number
  percent: number
}

/** Returns the categories that are near or over their budget limit. */
export const getBudgetAlerts = (categories: readonly ExpenseCategory[]): BudgetAlert[] =>
  categories
    .filter(
      ({ budget_limit: limit, spent }) => limit > 0 && spent > 0 && spent / limit >= ALERT_SHARE,
    )
    .map(({ id, name, budget_limit: limit, spent }) => ({
      id,
      name,
      spent,
      limit,
      percent: Math.round((spent / limit) * 100),
    }))

export const TREND_SIZE = { width: 280, height: 60, margin: 4 }

/** Returns the coordinates of the weekly totals in a line chart of the size `TREND_SIZE`. */
export function getWeeklyTrendPoints(weeks: ExpenseSummary['weekly_trend']) {
  const { width, height, margin } = TREND_SIZE
  const totals = weeks.map(({ total }) => total)
  const highestTotal = Math.max(1, ...totals)
  return totals.map((total, index) => ({
    x: margin + (index / Math.max(totals.length - 1, 1)) * (width - 2 * margin),
    y: height - margin - (total / highestTotal) * (height - 2 * margin),
  }))
}

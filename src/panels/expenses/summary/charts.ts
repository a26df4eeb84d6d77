import type { ExpenseCategory, ExpenseSummary } from '../expenses.ts'

/** For categories without a colour of their own. */
const COLOURS = [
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
/** From this share of its limit on, a category is worth a word. */
const NEARLY = 0.85

export interface CategorySlice {
  name: string
  value: number
  colour: string
  /** In whole percent of all that was spent. */
  percent: number
  isOverLimit: boolean
}

export function slicesOf(summary: ExpenseSummary): CategorySlice[] {
  const total = summary.total_expenses
  return Object.entries(summary.by_category)
    .toSorted(([, one], [, other]) => other.total - one.total)
    .slice(0, MAX_SLICES)
    .map(([name, spent], index) => {
      const category = summary.categories.find((known) => known.name === name)
      const value = spent.total
      const limit = category?.budget_limit ?? 0
      return {
        name,
        value,
        colour: category?.color || (COLOURS[index % COLOURS.length] ?? ''),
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

/** The categories that are near their limit or over it. */
export const alertsOf = (categories: readonly ExpenseCategory[]): BudgetAlert[] =>
  categories
    .filter(({ budget_limit: limit, spent }) => limit > 0 && spent > 0 && spent / limit >= NEARLY)
    .map(({ id, name, budget_limit: limit, spent }) => ({
      id,
      name,
      spent,
      limit,
      percent: Math.round((spent / limit) * 100),
    }))

export const TREND = { width: 280, height: 60, margin: 4 }

/** Where the weeks stand in a drawing of this size. */
export function trendPoints(weeks: ExpenseSummary['weekly_trend']) {
  const { width, height, margin } = TREND
  const totals = weeks.map(({ total }) => total)
  const most = Math.max(1, ...totals)
  return totals.map((total, index) => ({
    x: margin + (index / Math.max(totals.length - 1, 1)) * (width - 2 * margin),
    y: height - margin - (total / most) * (height - 2 * margin),
  }))
}

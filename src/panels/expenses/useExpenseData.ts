import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import type { Period } from '../../lib/period.ts'
import { loadEntries, loadSummary, loadTeamExpenseAccess } from './expenses.ts'

/** Loads the entries and totals of a period, and what the user may do with team expenses. */
export function useExpenseData(period: Period) {
  const reloadOptions = { reloadOn: ['budget'] } as const
  const access = useLoad(['expense access'], loadTeamExpenseAccess, reloadOptions)
  const periodKey = [period.start, period.end]
  const summary = useLoad(
    ['expense summary', ...periodKey],
    (signal) => loadSummary(period, signal),
    reloadOptions,
  )
  const entries = useLoad(
    ['expenses', ...periodKey],
    (signal) => loadEntries(period, signal),
    reloadOptions,
  )
  // The totals contain the categories, which don't depend on the month. Keep them while the totals of
  // another month load or fail. React applies state that is set during render immediately, so
  // outdated ones are never displayed.
  const [categories, setCategories] = useState(summary.data?.categories ?? [])
  if (summary.data && summary.data.categories !== categories) setCategories(summary.data.categories)
  return {
    access,
    summary,
    entries,
    categories,
    reloadTotalsAndEntries: async () => {
      await Promise.all([summary.reload(), entries.reload()])
    },
    /** Reloads the entries, and also the totals and permissions if they have failed to load. */
    reloadEntriesAndFailedData() {
      for (const load of [access, summary]) if (load.error) void load.reload()
      return entries.reload()
    },
  }
}

export type ExpenseData = ReturnType<typeof useExpenseData>

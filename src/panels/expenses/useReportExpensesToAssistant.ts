import { usePanelAdapter } from '../../kit/context/index.ts'
import type { Period } from '../../lib/period.ts'
import { getPeriodJsonForAssistant, type ExpenseEntry } from './expenses.ts'
import { TAB_SCOPES, TAB_VIEWS, type ExpenseTab } from './tabs.ts'
import type { View } from './views.ts'

interface ReportedExpenses {
  view: View
  tab: ExpenseTab
  period: Period
  selectedIds: readonly ExpenseEntry['id'][]
  isLoading: boolean
  isActionRunning: boolean
}

/** Tells the assistant what Expense Tracker shows, and which entries are selected. */
export function useReportExpensesToAssistant(panel: ReportedExpenses) {
  const { view, tab, period, selectedIds, isLoading, isActionRunning } = panel
  const isEntryFormOpen = view.at === 'add' || view.at === 'edit'
  usePanelAdapter({
    view: view.at === 'dashboard' ? TAB_VIEWS[tab] : view.at,
    selected: {
      entry_id: view.at === 'edit' ? view.entry.id : undefined,
      selected_entry_ids: selectedIds.join(','),
      selected_count: selectedIds.length,
    },
    filters: {
      period: getPeriodJsonForAssistant(period),
      expense_scope: TAB_SCOPES[tab],
      expense_tab: tab,
    },
    loading: isLoading,
    // The panel's data isn't refreshed while this is true.
    dirty: isEntryFormOpen || isActionRunning,
  })
}

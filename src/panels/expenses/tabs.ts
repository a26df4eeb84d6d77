import type { TabOption } from '../../kit/ui/index.ts'
import type { TeamAccess } from './expenses.ts'

export type ExpenseTab = 'all' | 'receipts' | 'sent' | 'team'

/** The scope of each tab, as the assistant knows it. */
export const TAB_SCOPES: Record<ExpenseTab, string> = {
  all: 'personal',
  receipts: 'personal',
  sent: 'submissions',
  team: 'team',
}

/** Names by which the assistant knows the tabs. "All Expenses" is the dashboard itself. */
export const TAB_VIEWS: Record<ExpenseTab, string> = {
  all: 'dashboard',
  receipts: 'receipt_archive',
  sent: 'my_expense_submissions',
  team: 'team_expenses',
}

/** Returns the tabs that the user has access to. */
export function getExpenseTabs(access: TeamAccess | undefined): TabOption<ExpenseTab>[] {
  const tabs: TabOption<ExpenseTab>[] = [
    { value: 'all', label: 'All Expenses' },
    { value: 'receipts', label: 'Receipts' },
  ]
  if (access?.enabled) tabs.push({ value: 'sent', label: 'Sent to Finance' })
  if (access?.can_view_team) tabs.push({ value: 'team', label: 'Team Expenses' })
  return tabs
}

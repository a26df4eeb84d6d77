import { formatPeriodName, type Period } from '../../lib/period.ts'
import type { ExpenseEntry } from './expenses.ts'
import type { ExpenseTab } from './tabs.ts'
import type { SubmissionId } from './team/team.ts'

/** What the panel shows. Only the dashboard has tabs. */
export type View =
  | { at: 'dashboard' | 'entries' | 'add' | 'upload' }
  | { at: 'edit'; entry: ExpenseEntry }
  | { at: 'submission'; id: SubmissionId }

export const DASHBOARD: View = { at: 'dashboard' }

/** Whether the view is the form for a new or existing expense or income. */
export const isEntryFormView = ({ at }: View): boolean => at === 'add' || at === 'edit'

export function getTitle(view: View, period: Period): string {
  switch (view.at) {
    case 'entries':
      return `Entries — ${formatPeriodName(period)}`
    case 'add':
      return 'Add Entry'
    case 'edit':
      return 'Edit Entry'
    case 'upload':
      return 'Import Statement'
    default:
      return 'Expense Tracker'
  }
}

export type ExpenseList = 'entries' | 'receipts' | 'submissions'

/**
 * Returns the list that the view shows, or to which the open submission belongs. Null for forms,
 * and for a submission that the user is no longer allowed to see.
 */
export function getVisibleList(view: View, tab: ExpenseTab): ExpenseList | null {
  const tabList = LIST_BY_TAB[tab]
  switch (view.at) {
    case 'dashboard':
      return tabList
    case 'entries':
      return 'entries'
    case 'submission':
      // If the user loses access to team expenses, another tab is selected while the submission is
      // open.
      return tabList === 'submissions' ? tabList : null
    default:
      return null
  }
}

const LIST_BY_TAB: Record<ExpenseTab, ExpenseList> = {
  all: 'entries',
  receipts: 'receipts',
  sent: 'submissions',
  team: 'submissions',
}

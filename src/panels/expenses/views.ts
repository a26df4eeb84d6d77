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

export const isFormView = ({ at }: View): boolean =>
  at === 'add' || at === 'edit' || at === 'upload'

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

/** Returns which list the view shows, or null if it shows a form. */
export function getVisibleList(
  view: View,
  tab: ExpenseTab,
): 'entries' | 'receipts' | 'submissions' | null {
  const isSubmissionTab = tab === 'sent' || tab === 'team'
  switch (view.at) {
    case 'entries':
      return 'entries'
    case 'submission':
      // If the user loses access to team expenses, the tab changes while a submission is open.
      return isSubmissionTab ? 'submissions' : null
    case 'dashboard':
      if (isSubmissionTab) return 'submissions'
      return tab === 'receipts' ? 'receipts' : 'entries'
    default:
      return null
  }
}

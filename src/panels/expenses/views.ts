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

/** What the panel displays: one of its lists, or a form that replaces them. */
export type PanelContent = ExpenseList | 'entry form' | 'statement import'
type ExpenseList = 'entries' | 'receipts' | 'submissions'

/** An open submission is displayed as a part of the list to which it belongs. */
export function getPanelContent(view: View, tab: ExpenseTab): PanelContent | null {
  switch (view.at) {
    case 'dashboard':
      return LIST_BY_TAB[tab]
    case 'entries':
      return 'entries'
    case 'submission':
      // If the user loses access to team expenses while the submission is open, another tab is
      // selected. Its list doesn't contain the submission, so display nothing.
      return LIST_BY_TAB[tab] === 'submissions' ? 'submissions' : null
    case 'add':
    case 'edit':
      return 'entry form'
    case 'upload':
      return 'statement import'
  }
}

const LIST_BY_TAB: Record<ExpenseTab, ExpenseList> = {
  all: 'entries',
  receipts: 'receipts',
  sent: 'submissions',
  team: 'submissions',
}

import { definePanel } from '../../kit/panels/index.ts'

export const expenses = definePanel({
  id: 'budget',
  load: () => import('./ExpenseTrackerPanel.tsx'),
  names: { assistant: 'expenses', dashboard: 'budget', address: 'openBudget' },
  props: (host) => ({
    onOpenEmailSettings: () => host.open('profile', { initialSection: 'email_accounts' }),
  }),
  leaveQuestion: 'Discard unsaved Expense Tracker changes?',
})

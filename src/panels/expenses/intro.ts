import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './expense-tracker-hero.png'

export const HINT: HintContent = {
  tool: 'budgeting',
  what: 'Your expenses and receipts, organized by category, project, and month.',
  how: 'Take a photo of a receipt, forward it by email, or enter it yourself. Check the details, then export the month or submit it.',
  ask: '“What did we spend on fuel in November?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'expenses',
  picture,
  label: 'Expense Tracker',
  title: 'Receipts in, totals out',
  description:
    'Take a photo of a receipt, forward one by email, or enter an expense yourself. Quorvin reads the amounts and keeps track of the totals.',
  steps: [
    ['Add an expense', 'Just take a photo, then check the details.'],
    ['Sort it', 'By category, project, and month.'],
    ['Wrap it up', 'Export the month or submit it to Finance.'],
  ],
  note: 'Each currency has its own total.',
}

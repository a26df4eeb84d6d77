import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './expense-tracker-hero.png'

export const HINT: HintContent = {
  tool: 'budgeting',
  what: 'Your expenses with their receipts, sorted by category, project and month.',
  how: 'Photograph a receipt, forward it by email or type it in. Check what was read, then export the month or submit it.',
  ask: '“What did we spend on fuel in November?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'expenses',
  picture,
  label: 'Expense Tracker',
  title: 'Receipts in, totals out',
  description:
    'Photograph a receipt, forward one by email or type an expense. Quorvin reads the amounts and keeps the totals.',
  steps: [
    ['Add an expense', 'A photo is enough; check what was read from it.'],
    ['Sort it', 'By category, project and month.'],
    ['Hand it over', 'Export the month, or submit it to Finance.'],
  ],
  note: 'Each currency has its own total.',
}

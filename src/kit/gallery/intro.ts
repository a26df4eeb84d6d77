import type { HintContent, WelcomeContent } from '../ui/index.ts'
import picture from '../ui/intro/heroes/plans-hero.png'

export const HINT: HintContent = {
  tool: 'budgeting',
  what: 'Your expenses with their receipts, sorted by month.',
  how: 'Photograph a receipt or type it in. Check what was read, then mark it once it is paid.',
  ask: '“What did we spend on fuel in November?”',
  setup: [
    {
      vendor: 'Company card',
      steps: ['Sign in to your bank.', 'Let it send you each receipt by email.'],
    },
  ],
}

export const WELCOME: WelcomeContent = {
  tool: 'expenses',
  picture,
  label: 'Expense Tracker',
  title: 'Receipts in, totals out',
  description: 'Photograph a receipt or type an expense. Quorvin keeps the totals.',
  steps: [
    ['Add an expense', 'A photo is enough; check what was read from it.'],
    ['Sort it', 'By kind and month.'],
    ['Hand it over', 'Export the month for whoever does the books.'],
  ],
  examples: ['Two pallets of shingles for $1,240', 'Diesel for the small van'],
  note: 'Totals are kept for each currency by itself.',
}

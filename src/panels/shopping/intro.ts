import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './purchasing-shopping-hero.png'

export const HINT: HintContent = {
  tool: 'purchasing',
  what: 'What your team needs to buy, what’s on the way, and what’s arrived.',
  how: 'Add an item and quantity. Mark it as ordered with the price you paid, then as received when it arrives.',
  ask: '“Add two pallets of shingles to the list for next week.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'purchasing',
  picture,
  label: 'Purchasing',
  title: 'Order before you run out',
  description:
    'List what your team needs, see what it’ll cost, and track what’s been ordered and what’s arrived.',
  steps: [
    ['Add an item', 'Say how many, by when, and for which project.'],
    ['Order it', 'Mark it as ordered and add the price you paid.'],
    ['Receive it', 'It moves from your list to your totals.'],
  ],
  note: 'Received items count toward the month’s totals.',
}

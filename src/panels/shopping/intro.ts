import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './purchasing-shopping-hero.png'

export const HINT: HintContent = {
  tool: 'purchasing',
  what: 'What your team needs to buy, what’s on its way and what has arrived.',
  how: 'Add an item with its amount, mark it as ordered with the price, and mark it as received when it arrives.',
  ask: '“Put two pallets of shingles on the list for next week.”',
}

export const WELCOME: WelcomeContent = {
  tool: 'purchasing',
  picture,
  label: 'Purchasing',
  title: 'Order before it runs out',
  description:
    'Collect what the team needs, see what it will cost, and keep track of what is ordered and what has arrived.',
  steps: [
    ['Add an item', 'Say how many, by when and for which project.'],
    ['Order it', 'Mark it, with the price you paid.'],
    ['Receive it', 'Then it moves from the list to your totals.'],
  ],
  note: 'What has arrived counts toward the month’s totals.',
}

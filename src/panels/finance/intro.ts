import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './finance-desk-hero.png'

export const HINT: HintContent = {
  tool: 'finance-desk',
  what: 'News and approvals from the accounting and payment services that you connect.',
  how: 'Go through what needs attention first. Approve, dismiss, or ask for details before you decide.',
  ask: '“Which invoices are more than 30 days late?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'finance',
  picture,
  label: 'Finance',
  title: 'Money matters, without the digging',
  description:
    'Connect your accounting or payment service. What needs your attention comes here by itself.',
  steps: [
    ['Connect a service', 'Choose the one that your books are in.'],
    ['Look at what is waiting', 'Overdue invoices, failed payments, approvals.'],
    ['Decide', 'Approve, or ask Quorvin to prepare the next step.'],
  ],
  note: 'Approvals that wait for you stand at the top.',
}

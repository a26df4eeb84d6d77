import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './finance-desk-hero.png'

export const HINT: HintContent = {
  tool: 'finance-desk',
  what: 'Updates and approvals from the accounting and payment services you connect.',
  how: 'Go through what needs attention first. Approve, dismiss, or ask for details before you decide.',
  ask: '“Which invoices are more than 30 days late?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'finance',
  picture,
  label: 'Finance',
  title: 'Money matters, without the digging',
  description:
    'Connect your accounting or payment service. Anything that needs your attention shows up here.',
  steps: [
    ['Connect a service', 'Choose the one you keep your books in.'],
    ['See what’s waiting', 'Overdue invoices, failed payments, approvals.'],
    ['Decide', 'Approve, or ask Quorvin to prepare the next step.'],
  ],
  note: 'Approvals waiting for you are at the top.',
}

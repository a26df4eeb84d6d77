/*
 * Static texts for the finance panel: a short hint about what it covers and how to use it, and a
 * welcome whose steps lead from connecting a service to deciding on items. Both are plain data,
 * typed by the UI kit, and need no loaded finance data.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import picture from './finance-desk-hero.png'

export const HINT: HintContent = {
  tool: 'finance-desk',
  what: 'Updates and approvals from the accounting and payment services you connect.',
  how: 'Start with what needs your attention. Approve, dismiss, or ask for details before you decide.',
  ask: '“Which invoices are more than 30 days overdue?”',
}

export const WELCOME: WelcomeContent = {
  tool: 'finance',
  picture,
  label: 'Finance',
  title: 'Stay on top of your finances',
  description:
    'Connect your accounting or payment service. Anything that needs your attention shows up here.',
  steps: [
    ['Connect a service', 'Choose the accounting or payment service you use.'],
    ['See what’s waiting', 'Overdue invoices, failed payments, and approvals.'],
    ['Decide', 'Approve, or ask Quorvin to prepare the next step.'],
  ],
  note: 'Items awaiting your approval are at the top.',
}

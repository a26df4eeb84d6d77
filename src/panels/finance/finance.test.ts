import { expect, test } from 'vitest'
import { financeProviderOverview } from './financeProviderOverview.ts'
import { financeItemPrompts } from './prompts.ts'
import { financeProviderStatuses, readIntegrationStatuses } from './providers.ts'
import { formatFinanceTime, getProposalSubject, getFinanceItemDetails } from './format.ts'
import { pickMinorAmount } from './amounts.ts'
import { readItem } from './finance.ts'

const item = (item_kind: string, summary: object = {}, more: object = {}) =>
  readItem({
    item_uuid: 'u-1',
    item_kind,
    provider: 'stripe',
    resource_type: 'invoice',
    resource_id: '7',
    summary,
    ...more,
  })!

test('the provider overview adds up receivables separately for each currency', () => {
  const overview = financeProviderOverview('stripe', [
    item('invoice_overdue', { currency: ' eur ', amount_due_minor: 1000 }),
    item('invoice_overdue', { currency: 'USD', amount_remaining_minor: '250' }),
    item('invoice_due_soon', { currency: 'EUR', amount_due_minor: 5.9 }),
    // The due amount of 0 has priority over the remaining amount.
    item('invoice_overdue', { currency: 'USD', amount_due_minor: 0, amount_remaining_minor: 9 }),
    item('invoice_overdue', { currency: '', amount_due_minor: 9 }),
    item('payment_received', { currency: 'USD', amount_due_minor: 9 }),
    item('payment_failed', {}, { observed_at: '2026-03-02 10:00:00' }),
    item('other', {}, { observed_at: '2026-03-02T09:00:00-05:00' }),
    item('other', {}, { observed_at: 'soon' }),
    item('invoice_overdue', { currency: 'USD', amount_due_minor: 9 }, { provider: 'paypal' }),
  ])
  expect(overview).toEqual({
    overdueInvoices: 4,
    failedPayments: 1,
    receivables: [
      { currency: 'EUR', minor: 1005 },
      { currency: 'USD', minor: 250 },
    ],
    lastObservedAt: '2026-03-02T09:00:00-05:00',
  })
})

test('a proposed reminder for an invoice shows the amount that is still due', () => {
  const invoice = { currency: 'USD', amount_minor: 90_000, amount_due_minor: 25_000 }
  const items = [item('invoice_overdue', invoice, { title: 'Invoice 2032' })]
  const proposal = { pending_uuid: 'p', thread_id: null, provider: 'stripe', resource_id: '7' }
  const subject = getProposalSubject(
    { ...proposal, capability: 'send_reminder', can_approve_in_panel: true },
    items,
  )
  expect(subject).toBe('Invoice 2032 · $250.00')
})

test.each([
  [{ a: '', b: '12.7' }, 12],
  [{ a: 0, b: 5 }, 0],
  [{ a: null, b: true }, null],
  [{}, null],
])('the amount of a finance item with the fields %o is %s', (summary, amount) => {
  expect(pickMinorAmount(summary, ['a', 'b'])).toBe(amount)
})

test('the company’s connection to a finance provider has priority over the user’s own', () => {
  const statuses = financeProviderStatuses(
    readIntegrationStatuses({
      company_integrations: {
        quickbooks: { connection_status: 'connected' },
        square: { status: 'not_configured' },
        paypal: { coming_soon: true },
      },
      user_integrations: {
        quickbooks: { connection_status: 'disconnected' },
        stripe: { connected: true },
      },
    }),
  )
  expect(statuses.map(({ statusLabel, state }) => [statusLabel, state])).toEqual([
    ['connected', 'connected'],
    ['not configured', 'disconnected'],
    ['coming soon', 'comingSoon'],
    ['connected', 'connected'],
  ])
})

test.each([
  ['2026-03-14', 'Mar 14, 2026'],
  ['2026-03-14 18:30:00', 'Mar 14, 2026, 11:30 AM'],
  ['2026-03-14T18:30:00-05:00', 'Mar 14, 2026, 4:30 PM'],
  ['soon', ''],
  ['', ''],
])('the finance time %s is displayed as “%s”', (text, shown) => {
  expect(formatFinanceTime(text, 'America/Los_Angeles')).toBe(shown)
})

test.each([
  ['invoice_due_soon', undefined, ['Review invoice', 'Draft reminder', 'Resend invoice']],
  ['payment_failed', 'uncertain', ['Review failure', 'Draft follow-up', 'Safe next step']],
  ['partial_refund_update', undefined, ['Review adjustment']],
  ['toString', undefined, ['Ask Quorvin']],
])(
  'a finance item of the kind %s with the state %s offers the questions %o',
  (kind, item_state, labels) => {
    const asked = financeItemPrompts(item(kind, {}, { item_state }))
    expect(asked.map(({ label }) => label)).toEqual(labels)
  },
)

test('finance items hide empty details, and format amounts if the currency is known', () => {
  expect(getFinanceItemDetails({ a_b: 1, none: null, empty: '', list: [1, 2] })).toEqual([
    ['A B', '1'],
    ['List', '[1,2]'],
  ])
  expect(getFinanceItemDetails({ currency: 'jpy', fee_minor: '250', tax_minor: 'none' })).toEqual([
    ['Currency', 'jpy'],
    ['Fee', '¥250'],
    ['Tax Minor', 'none'],
  ])
  expect(getFinanceItemDetails({ fee_minor: 250 })).toEqual([['Fee Minor', '250']])
})

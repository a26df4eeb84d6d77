import { formatMoney } from '../../../src/lib/money.ts'
import { changed } from '../../assistant/events.ts'
import { drafted, offer } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { ACCOUNT } from '../../company/company.ts'
import finance, { type FinanceItem } from './attention.ts'

const SERVICES = ['QuickBooks', 'Square', 'PayPal', 'Stripe']

export const topics: readonly Topic[] = [
  {
    called: 'invoices and payments',
    hears: /\b(?:invoices?|payments?|payouts?|owes?|receivables|finance)\b/i,
    from: SERVICES,
    states: ['overdue', 'failed'],
    panel: 'finance_desk',
    example: 'Which invoices are overdue?',
    entries: (world) => world.use(finance).all().map(entryOf),
    acts: [
      {
        hears: /\b(?:draft|write|send|prepare)\b.*\b(?:reminder|follow-up)\b|\bresend\b/i,
        answer(_turn, { id, title, facts = {} }) {
          const { Customer: customer, Open: sum } = facts
          const text = `Dear ${customer},\n\n${sum} for “${title}” is still open. Could you tell us when we can expect it?\n\nKind regards\n${ACCOUNT.name}`
          const answer = drafted(`This would go to ${customer}:`, text)
          return offer(answer, 'Shall I send it like this?', ({ world }) => {
            world.use(finance).change(Number(id), { reason: 'A reminder went out today.' })
            return {
              text: `The reminder is on its way to ${customer}.`,
              events: [changed('finance', Number(id))],
            }
          })
        },
      },
    ],
  },
]

function entryOf(item: FinanceItem): Entry {
  const { summary, due_at, provider, resource_type, item_state } = item
  const isOverdue = due_at !== null && Date.parse(due_at) < Date.now()
  const cents = Number(summary['amount_due_minor'] ?? summary['amount_minor'])
  return {
    id: item.id,
    title: item.title,
    is: [
      isOverdue && 'overdue',
      SERVICES.find((name) => name.toLowerCase() === provider),
      item_state,
      resource_type,
    ],
    on: due_at,
    about: [item.resource_id, item.item_uuid],
    needs: item.reason,
    facts: { Customer: String(summary['customer']), Open: formatMoney(cents / 100) },
    next:
      item.remediation ?? (isOverdue ? 'A reminder comes first: say “draft a reminder”.' : null),
  }
}

/*
 * Lets the assistant answer questions about invoices, fee approvals, finance operations and
 * payment services. Each topic turns the current records into entries, and its `acts` take one
 * entry and write a reply. For invoices and approvals, the entry id leads back to the record, so
 * it must stay the id that the finance data uses. Writing an answer changes no finance record: the
 * reminder and the approval take effect in the callbacks given to `addYesNoQuestion`, which also
 * report the changed resources as events.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import { titleCaseKey } from '../../../src/lib/text.ts'
import { formatDateTime } from '../../../src/lib/time.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { createLetter } from '../../assistant/letter.ts'
import { createDraftAnswer, addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { containsWords } from '../../assistant/words.ts'
import { CUSTOMERS } from '../../company/company.ts'
import expenses from '../expenses/expenses.ts'
import integrations from '../integrations/integrations.ts'
import finance, { ACTIVITY, CARD_FEE, type FinanceItem } from './attention.ts'

/**
 * The lower-case form of each name is its provider key, for example “QuickBooks” and `quickbooks`.
 * `getServiceName` and the integration lookups rely on this, so a key that differs in more than
 * case wouldn’t be found.
 */
const SERVICES = ['QuickBooks', 'Square', 'PayPal', 'Stripe']

export const INVOICES: Topic = {
  called: 'invoices and payments',
  pattern:
    /\b(?:invoices?|payments?|payouts?|owes?|paid|(?<=\bdid .*)pay|receivables|subscriptions?|finance)\b/i,
  from: SERVICES,
  states: ['overdue', 'failed', 'open'],
  panel: 'finance_desk',
  example: 'Which invoices are overdue?',
  missing(world, question = '') {
    // Only the first match in the order of `SERVICES` is checked. If a question names both Stripe
    // and QuickBooks, the result depends on QuickBooks alone. A question without a service name
    // has nothing missing.
    const service = SERVICES.find((name) => containsWords(question, name))
    const isThere = !service || world.use(integrations).isConnected(service.toLowerCase())
    return isThere ? null : `${service} isn’t connected.`
  },
  // Finance items come first, then the data that couldn’t be read. Entries of the second kind have
  // no `facts`, so the reminder action below finds no customer in them and drafts nothing.
  entries(world) {
    const desk = world.use(finance)
    return [
      // Skip fees that are waiting for approval, because no customer owes them.
      ...desk
        .all()
        .filter(
          (it) => !desk.getApprovals().some(({ resource_id }) => resource_id === it.resource_id),
        )
        .map(toFinanceEntry),
      ...desk.getUnavailableData().map(({ group_id, title, provider, reason, remediation }) => ({
        id: group_id,
        title,
        is: [getServiceName(provider), 'failed'],
        needs: reason,
        next: remediation,
      })),
    ]
  },
  acts: [
    {
      pattern: /\b(?:proposal|adjustment|expense tracker)\b/i,
      // Proposals that still wait are searched before recorded expenses, so a waiting one leads to
      // the approval question instead of the reply that nothing is waiting. The first value in
      // `about` is the resource ID, as `toFinanceEntry` puts it there.
      answer(turn, { about = [] }) {
        const resource = about[0] ?? ''
        const waiting = turn.world.use(finance).getApprovals()
        const proposal = waiting.find(({ resource_id }) => containsWords(resource_id, resource))
        if (proposal) return askForFeeApproval(turn, proposal)
        const { entries } = turn.world.use(expenses)
        const existing = entries
          .all()
          .find(({ description }) => containsWords(description ?? '', resource))
        return {
          text: existing
            ? `It’s already in the Expense Tracker: “${existing.description}”, ${formatMoney(existing.amount)}.`
            : 'It isn’t in the Expense Tracker, and nothing is waiting for approval.',
          events: [createOpenPanelEvent(turn, 'expenses')],
        }
      },
    },
    {
      pattern:
        /\b(?:draft|write|send|prepare)\b.*\b(?:reminder|follow-up)\b|\bresend\b|^remind (?!me\b)/i,
      // “Remind” at the start of a request counts as a letter to a customer, except in “remind
      // me”. The customer and the sum come from the facts that `toFinanceEntry` has already
      // formatted.
      answer(_turn, { id, title, facts = {} }) {
        const { Customer: customer, Open: sum } = facts
        if (!customer) return { text: `No one owes you anything for “${title}”.` }
        const text = createLetter(
          String(customer),
          `We haven’t received your payment of ${sum} for “${title}” yet. Could you tell us when we can expect it?`,
        )
        const answer = createDraftAnswer(`Here’s a draft to ${customer}:`, text)
        return addYesNoQuestion(answer, 'Should I send it?', ({ world }) => {
          // `toFinanceEntry` shows the `reason` of an item as what it needs, so this text replaces
          // the earlier reason there.
          world.use(finance).change(Number(id), { reason: 'A reminder was sent today.' })
          return {
            text: `I’ve sent the reminder to ${customer}.`,
            events: [createResourceChangedEvent('finance', Number(id))],
          }
        })
      },
    },
  ],
}

export const topics: readonly Topic[] = [
  {
    called: 'approvals',
    pattern: /\b(?:finance )?approvals?\b(?! before)/i,
    panel: 'finance_desk',
    example: 'Which finance approvals wait for me?',
    entries: (world) =>
      world
        .use(finance)
        .getApprovals()
        .map(({ pending_uuid, provider, resource_id }) => ({
          id: pending_uuid,
          title: CARD_FEE.description,
          is: ['waiting', getServiceName(provider)],
          about: [resource_id],
          facts: { Amount: formatMoney(CARD_FEE.amount), 'Would go to': 'the Expense Tracker' },
        })),
    acts: [
      {
        pattern: /\b(?:approve|preview|decide)\b/i,
        // Mark this action as read-only, so that questions can trigger it, too. This is safe,
        // because it asks the user before anything is approved.
        isReadOnly: true,
        // Looks the proposal up again by its ID, because it may no longer be waiting when the user
        // asks. The answer is null in that case.
        answer(turn, { id }) {
          const proposal = turn.world
            .use(finance)
            .getApprovals()
            .find((it) => it.pending_uuid === id)
          return proposal ? askForFeeApproval(turn, proposal) : null
        },
      },
    ],
  },
  {
    called: 'finance operations',
    pattern: /\bfinance operations?\b|\bop-\d+\b/i,
    panel: 'finance_desk',
    entries: () =>
      ACTIVITY.map((it) => ({
        id: it.operation_uuid,
        title: titleCaseKey(it.action.replaceAll('.', '_')),
        is: [it.status],
        on: it.created_at,
        facts: { Proof: titleCaseKey(it.verification_level) },
        next: 'It’s complete, so there’s nothing to retry.',
      })),
  },
  {
    called: 'finance services',
    pattern:
      /\b(?:finance connections?|connection status|payment services)\b|\bfinance and payment\b/i,
    panel: 'finance_desk',
    // The connection error and the read time are only filled in for connected services. All of
    // them show the same read time, because it belongs to the finance data as a whole.
    entries(world) {
      const { isConnected, getService } = world.use(integrations)
      const readAt = formatDateTime(world.use(finance).getRefreshTime())
      return SERVICES.map((name) => {
        const key = name.toLowerCase()
        return {
          id: key,
          title: name,
          is: [isConnected(key) ? 'connected' : 'not connected'],
          needs: isConnected(key) ? getService(key).connection_error : null,
          facts: { Read: isConnected(key) ? `last read ${readAt}` : null },
        }
      })
    },
  },
  INVOICES,
]

/** Shows a proposed expense, and asks the user to approve it. */
function askForFeeApproval(
  turn: Turn,
  { pending_uuid, resource_id }: { pending_uuid: string; resource_id: string },
) {
  // The amount and description come from the same constant as the entries in “approvals”, so the
  // list and this question can’t show different values.
  const { amount, description } = CARD_FEE
  return addYesNoQuestion(
    {
      text: `Here’s the expense I’d add to the Expense Tracker for ${resource_id}:\n\n- ${description}\n- ${formatMoney(amount)}\n- From QuickBooks`,
      events: [createOpenPanelEvent(turn, 'finance_desk')],
    },
    'Should I add it?',
    ({ world }) => {
      // Uses the world that the callback receives, and only keeps the ID of the proposal. Both
      // events are needed, because the new expense affects the budget as well as the finance desk.
      const { message } = world.use(finance).approveExpense(pending_uuid)
      return {
        text: message,
        events: [createResourceChangedEvent('finance', 0), createResourceChangedEvent('budget', 0)],
      }
    },
  )
}

/**
 * Gives undefined for a provider that isn’t in `SERVICES`. The comparison expects `provider` in
 * lower case.
 */
const getServiceName = (provider: string) =>
  SERVICES.find((name) => name.toLowerCase() === provider)

const findCustomerContactName = (customerCompany: unknown) =>
  CUSTOMERS.find(({ company }) => company === customerCompany)?.name

/**
 * Turns a finance item into an entry. The overdue state is worked out from the current time on
 * each call, and an item without a due date is never overdue.
 */
function toFinanceEntry(item: FinanceItem): Entry {
  const { summary, due_at, provider, resource_type, item_state } = item
  const isOverdue = due_at !== null && Date.parse(due_at) < Date.now()
  // Amounts are stored in cents: 12550 becomes 125.5 below. The fallback only applies if the
  // amount due is null or absent, so an amount due of 0 stays 0 and doesn’t turn into the full
  // amount.
  const cents = Number(summary['amount_due_minor'] ?? summary['amount_minor'])
  return {
    id: item.id,
    title: item.title,
    is: [isOverdue && 'overdue', getServiceName(provider), item_state, resource_type],
    on: due_at,
    changed: item.observed_at,
    about: [item.resource_id, item.item_uuid, findCustomerContactName(summary['customer'])],
    needs: item.reason,
    money: { amount: cents / 100 },
    facts: {
      Customer: typeof summary['customer'] === 'string' ? summary['customer'] : null,
      Open: formatMoney(cents / 100),
    },
    next:
      item.remediation ?? (isOverdue ? 'Say “draft a reminder” to see it before it’s sent.' : null),
  }
}

/*
 * Tells the assistant how to find and describe expenses and budgets, and how to change an expense
 * from a sentence. `entries` turns stored rows into the common form of a topic. The `acts` match a
 * request, take the new value out of it and hand it to `changeExpenseAndAnswer`, which saves it
 * and words the reply.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { parsePastDateRange, getNewTimePhrase } from '../../assistant/spans.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { parseAmount } from '../../company/numbers.ts'
import expenses, { ALL, isExpense, type Expense } from './expenses.ts'

export const EXPENSES: Topic = {
  called: 'expenses',
  pattern: /\b(?:expenses?|expense tracker|receipts?|incomes?|spent|spend)\b/i,
  states: ['income', 'to check'],
  panel: 'expenses',
  example: 'What did we spend on fuel this month?',
  // The title skips empty texts as well as null, because it uses `||`. `is` holds false where a
  // state doesn't apply, and income has no `money`.
  entries: (world) =>
    world
      .use(expenses)
      .getOwnExpenses(ALL)
      .map((entry) => ({
        id: entry.id,
        title: entry.description || entry.vendor || entry.category,
        is: [!isExpense(entry) && 'income', entry.needs_review === 1 && 'to check'],
        on: entry.transaction_date,
        money: isExpense(entry) ? entry : null,
        needs: entry.needs_review === 1 ? 'This was added automatically. Please check it.' : null,
        facts: {
          Amount: formatMoney(entry.amount, { currency: entry.currency ?? 'USD' }),
          At: entry.vendor,
          Category: entry.category,
          For: entry.project_tag,
        },
      })),
  acts: [
    {
      pattern: /\b(?:change|correct|set|update)\b.* to \$?\d[\d.,]*(?: ?\$| dollars?)?$/i,
      // Takes the number after the last “ to ”: “Set lunch to $12.50” gives 12.50. The pattern of
      // the next act matches such sentences too, so this narrower one comes first.
      answer: (turn, entry, { sentence }) =>
        changeExpenseAndAnswer(turn, entry, {
          amount: parseAmount(/.* to \$?([\d.,]*\d)/i.exec(sentence)?.[1] ?? ''),
        }),
    },
    {
      pattern: /\b(?:change|correct|move|set|update)\b.* to /i,
      answer(turn, entry, { sentence }) {
        // Uses the first day if the phrase covers several. Without a date the result is null and
        // the expense stays unchanged.
        const day = parsePastDateRange(getNewTimePhrase(sentence))?.from
        return day ? changeExpenseAndAnswer(turn, entry, { transaction_date: day }) : null
      },
    },
  ],
}

function changeExpenseAndAnswer(
  { world }: Turn,
  { id, title }: Entry,
  input: Partial<Expense>,
): Answer {
  // Saves first, so the amount and day in the reply are the stored ones.
  const { amount, currency, transaction_date: day } = world.use(expenses).entries.change(id, input)
  const sum = formatMoney(amount, { currency: currency ?? 'USD' })
  return {
    text: `“${title}” is now ${sum} on ${formatDate(day)}.`,
    events: [createResourceChangedEvent('budget', Number(id))],
  }
}

export const topics: readonly Topic[] = [
  {
    called: 'budgets',
    pattern: /\bbudgets?\b/i,
    states: ['over'],
    panel: 'expenses',
    example: 'How much is left of my Tools budget?',
    // Budgets without a limit are left out. With a limit of 50, spending 62 is over by 12, while
    // spending exactly 50 is not over and leaves 0.
    entries: (world) =>
      world
        .use(expenses)
        .getBudgets()
        .flatMap(({ id, name, budget_limit: limit, spent }) =>
          limit === null
            ? []
            : {
                id,
                title: name,
                is: [spent > limit && 'over'],
                needs:
                  spent > limit
                    ? `You’re ${formatMoney(spent - limit)} over budget.`
                    : `You have ${formatMoney(limit - spent)} left this month.`,
                facts: { Spent: `${formatMoney(spent)} of ${formatMoney(limit)}` },
              },
        ),
  },
  EXPENSES,
]

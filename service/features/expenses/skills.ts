/*
 * Lets the assistant add expenses and income from chat messages and answer questions about
 * spending, profit and missing receipts. A skill pairs a pattern with a function that receives the
 * turn and the pattern's captured groups. Messages that add something end in `saveExpense`,
 * directly or after `addExpensesFromText` has found the amount and the vendor. Questions read the
 * user's expenses for the period mentioned in the text, or for the current month if there is none.
 */
import { formatMoney, sumMoney } from '../../../src/lib/money.ts'
import { getWeekOrMonthPeriod } from '../../../src/lib/period.ts'
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import {
  createResourceChangedEvent,
  createOpenPanelEvent,
  combineAnswers,
} from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parsePastDateRange, removeTimePhrases } from '../../assistant/spans.ts'
import { answerWithEntryList } from '../../assistant/answerAboutEntries.ts'
import { capitalize, createWordMatcher, findNamesAndQuotedTexts } from '../../assistant/words.ts'
import { parseAmount } from '../../company/numbers.ts'
import expenses, { isExpense, sumAmounts, sumExpensesByCategory, type Expense } from './expenses.ts'
import receipts from './receipts.ts'
import { VANS } from './sample.ts'
import { EXPENSES } from './topics.ts'

/**
 * A string rather than a pattern, because it is built into several larger patterns. That is why
 * its backslashes are doubled.
 */
const SUM = '[$€]?\\d[\\d.,]*(?: ?[$€]| dollars?| euros?)?'
/**
 * Matches a reply that is nothing but an amount, such as “it was $35”, and captures “$35”.
 */
const SUM_ALONE = new RegExp(`^(?:(?:it|that) was |about )?(${SUM})$`, 'i')
/**
 * Splits only where an amount with “on” or “for” follows, so “$84 on nuts and bolts” stays whole.
 * The lookahead leaves that amount in the next part.
 */
const NEXT_SUM = new RegExp(`(?:, and|,| and) (?=${SUM} (?:on|for) )`, 'i')

const skills: Skill[] = [
  {
    example: 'I spent $84 on diesel',
    pattern: new RegExp(
      `^(?:i(?: have|[’']ve)?(?: just)? )?(?:spen[dt]|paid) (${SUM} (?:on|for) .+)$`,
      'i',
    ),
    // Add several expenses separately, as in "$84 on diesel, $12 on coffee".
    answer: (turn, spent = '') =>
      combineAnswers(
        spent.split(NEXT_SUM).map((each) => {
          // The captured group keeps the rest of the text in the result: “$84 on diesel for the
          // van” splits at the first “on” into “$84” and “diesel for the van”.
          const [sum = '', about = ''] = each.split(/ (?:on|for) (.+)/)
          return saveExpense(turn, sum, about)
        }),
      ),
  },
  {
    example: 'Log $4,280 in income from Joan Milton',
    pattern:
      /^(?:(?:record|log|add|enter)(?: an?)?|new)(?: new)?( \$\S+)?(?: in)? (expense|income)(?:[:,]? (?!categor|report|track)(.+))?$/i,
    // The amount can stand before or after the type. “Log $4,280 in income from Joan Milton” is
    // put together as “$4,280 from Joan Milton”, which makes Joan Milton both vendor and
    // description.
    answer: (turn, sum = '', type = '', words = '') =>
      addExpensesFromText(turn, type, `${sum} ${words}`.trim()),
  },
  {
    pattern:
      /^(?:add|put|log|scan|save|upload|file) (?:(?:this|that|these|the|an?|my) )?(?:\w+ )?receipts?\b/i,
    answer: (turn) => ({
      text: 'I can’t read receipts here, but your Expense Tracker can. Go to Receipts and choose “Upload receipt.”',
      events: [createOpenPanelEvent(turn, 'expenses')],
    }),
  },
  {
    pattern:
      /^(?:add|put|log|record|enter) (?=.*\d)(.+) (?:to|in|into|as) (?:(?:my|our|the|an?) )?(expense|income)(?:s| tracker)?$/i,
    answer: (turn, words = '', type = '') => addExpensesFromText(turn, type, words),
  },
  {
    example: 'How much did we spend this month, and on what?',
    pattern: /^(?:how much|what)\b.*?\b(?:spend|spent)\b(?: (?:on|at) (.+)|.*)$/i,
    answer: answerSpendingQuestion,
  },
  {
    example: 'How is our profit this month, compared with last month?',
    pattern:
      /^(?:how much\b.*\b(?:earn(?:ed)?|make|made)|(?:how|what|did|is|are)\b.*\b(?:income|profits?|revenues?|turnover))\b/i,
    answer(turn) {
      // These totals can't be narrowed to a person or a project, so a question that names one gets
      // no answer from this skill.
      if (findNamesAndQuotedTexts(turn.text).length > 0) return null
      // Each side of a comparison becomes a row with its own period. A question without a
      // comparison gives a single row.
      const times = turn.text.split(/\b(?:compared|than|against|versus)\b/i)
      const rows = times.map((text) => {
        const spent = sumAmounts(getSpendingEntriesInPeriod(turn, text))
        const earned = sumAmounts(
          getOwnExpensesInMentionedPeriod(turn, text).filter((it) => !isExpense(it)),
        )
        const sums = [earned, spent, sumMoney([earned, -spent])].map((sum) => formatMoney(sum))
        return `| ${capitalize(describeRequestedPeriod(text))} | ${sums.join(' | ')} |`
      })
      return {
        steps: ['Adding up your income…'],
        text: `Here’s what your Expense Tracker shows:\n\n| | Income | Expenses | Profit |\n| --- | ---: | ---: | ---: |\n${rows.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'expenses')],
      }
    },
  },
  {
    pattern:
      /^which (?:receipts are missing|expenses\b.*\b(?:no|without|missing)(?: an?| any| their)? receipts?)$/i,
    answer(turn) {
      const { getReceiptIds } = turn.world.use(receipts)
      // This is the topic from `topics.ts`, not the sample list of the same name. Its ids are
      // converted because `getReceiptIds` compares them strictly with numbers.
      const without = EXPENSES.entries(turn.world).filter(
        ({ id, is = [] }) => getReceiptIds(Number(id)).length === 0 && !is.includes('income'),
      )
      // Copies the topic and replaces its entries, so the usual list answer shows the filtered
      // ones and the shared topic stays unchanged.
      const missing = { ...EXPENSES, called: 'expenses without a receipt', entries: () => without }
      return answerWithEntryList(turn, missing, parseUserRequest('expenses'))
    },
  },
  {
    pattern: /^compare this month with last month$/i,
    answer(turn) {
      const [now = [], before = []] = ['this month', 'last month'].map((it) =>
        sumExpensesByCategory(getSpendingEntriesInPeriod(turn, it)),
      )
      // Takes the categories of both months, so one that was used in a single month still gets a
      // row, with zero for the other month.
      const rows = [...new Map([...before, ...now]).keys()].map((name) => {
        const [currentSum, previousSum] = [now, before].map((all) => new Map(all).get(name) ?? 0)
        return `| ${name} | ${formatMoney(currentSum)} | ${formatMoney(previousSum)} |`
      })
      return {
        steps: ['Adding up your expenses…'],
        text: `| Category | This month | Last month |\n| --- | ---: | ---: |\n${rows.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'expenses')],
      }
    },
  },
]
export default skills

/**
 * Adds an expense from a text such as "35 for gloves" or "lunch at the harbor, $12.50". If it is
 * unclear which number is the amount, the assistant asks.
 */
function addExpensesFromText(turn: Turn, type: string, phrase: string): Answer {
  // Time phrases go first, so that a number in a date isn't taken for an amount. `saveExpense`
  // still finds the day in `turn.text`.
  const words = removeTimePhrases(phrase)
  // Add several expenses separately, as in "35 for gloves and 20 for tape".
  const parts = words.split(/, and |, | and /i)
  // Splits only if every part has exactly one amount. In “nuts and bolts for $12” the first part
  // has none, so the text stays one expense.
  if (parts.length > 1 && parts.every((part) => findAmounts(part).length === 1))
    return combineAnswers(parts.map((part) => addExpensesFromText(turn, type, part)))
  const [sum, ...otherAmounts] = findAmounts(words)
  if (!sum || otherAmounts.length > 0)
    return askForDetails(
      [phrase ? 'how much was it' : 'what was it, and how much'],
      (nextTurn, reply) => {
        // For the phrase “gloves”, the reply “it was 35” gives “35”, then “$35 for gloves”, which
        // is read again from the start. If there was no phrase, the reply itself is the whole
        // text.
        const [, cost] = SUM_ALONE.exec(reply) ?? []
        // Add a dollar sign to a number without a currency: "35" means 35 dollars.
        const both = phrase ? cost && `${cost.replace(/^[\d.,]+$/, '$$$&')} for ${phrase}` : reply
        // Keeps the text of the first message, so a “yesterday” in it still sets the date. A reply
        // without any digit gives null.
        return both && /\d/.test(both)
          ? addExpensesFromText({ ...nextTurn, text: turn.text }, type, both)
          : null
      },
    )
  const about = words.replace(sum, ' ')
  // In “lunch at the harbor, $12.50”, the place is “at the harbor” and the vendor “the harbor”.
  // Removing the place and the loose comma leaves “lunch” as the description.
  const [place = '', vendor = ''] = /\b(?:at|from) (.+?)(?= (?:for|on) |,|$)/i.exec(about) ?? []
  const what = about.replace(place, '').replaceAll(EDGES, '')
  return saveExpense(turn, sum, what || vendor, {
    type: type.toLowerCase() as Expense['type'],
    vendor: vendor.trim(),
  })
}

/**
 * Plain numbers count only if no amount has a currency, so “2 boxes for $35” yields just “$35”.
 */
const findAmounts = (words: string): string[] =>
  words.match(AMOUNT_WITH_CURRENCY) ?? words.match(AMOUNT_WITHOUT_CURRENCY) ?? []
const AMOUNT_WITH_CURRENCY = /[$€] ?\d[\d.,]*|\d[\d.,]*(?: ?[$€]| (?:dollar|euro)s?\b)/gi
/** Matches an amount without a currency, such as the last number in "2 boxes for 35". */
const AMOUNT_WITHOUT_CURRENCY =
  /^\d[\d.,]*(?= (?:for|on|at|from) |$)|(?<= )\d[\d.,]*$|(?<![\w.,])\d+[.,]\d\d(?![\w.,])/g
/**
 * Strips what is left at both ends once the amount is gone, so “ for gloves” becomes “gloves”.
 */
const EDGES = /^(?:[\s,:]|(?:for|of|on)\b)+|(?:[\s,:]|\b(?:for|of))+$/gi

/**
 * Expects the amount as text, because its currency sign or word decides between euros and null,
 * which the reply shows as dollars. `extraFields` overrides the values worked out here.
 */
function saveExpense(
  turn: Turn,
  amount: string,
  expenseText: string,
  extraFields?: Partial<Expense>,
): Answer {
  // Reads the day from the whole message, so several expenses in one message share it. If no day
  // is mentioned, the date is left out.
  const day = parsePastDateRange(turn.text)
  const description = capitalize(removeTimePhrases(expenseText).replace(/^the /i, ''))
  const entry = turn.world.use(expenses).entries.add({
    amount: parseAmount(/\d[\d.,]*/.exec(amount)?.[0] ?? ''),
    description,
    category: /diesel|fuel|gas|petrol|van/i.test(expenseText) ? VANS : 'Other',
    source: 'chat',
    currency: /€|\beuros?\b/i.test(amount) ? 'EUR' : null,
    ...(day && { transaction_date: day.from }),
    ...extraFields,
  })
  return {
    steps: ['Adding it to your expenses…'],
    text: `${formatMoney(entry.amount, { currency: entry.currency ?? 'USD' })} for “${description}” is in your Expense Tracker.`,
    events: [
      createOpenPanelEvent(turn, 'expenses'),
      createResourceChangedEvent('budget', entry.id),
    ],
  }
}

/**
 * Returns income as well as expenses, so callers have to filter for what they need.
 */
function getOwnExpensesInMentionedPeriod({ world }: Turn, text: string) {
  const span = parsePastDateRange(text)
  return world
    .use(expenses)
    .getOwnExpenses(span ? { start: span.from, end: span.to } : getWeekOrMonthPeriod('month'))
}
const getSpendingEntriesInPeriod = (turn: Turn, text: string) =>
  getOwnExpensesInMentionedPeriod(turn, text).filter(isExpense)

/**
 * Answers questions such as "What did we spend on fuel in November?". Searches for a matching
 * vendor or description first, then for a category, then for a project.
 */
function answerSpendingQuestion(turn: Turn, words = ''): Answer | null {
  const about = removeTimePhrases(words.replace(PERIOD_PATTERN, ''))
    .replace(/ ?\bsince$/i, '')
    .replace(/^the /i, '')
  // The period comes from the full message, since the captured words may not include it.
  const spent = getSpendingEntriesInPeriod(turn, turn.text)
  const searchExpensesInFields = (...fields: (keyof Expense)[]) =>
    spent.filter((it) => createWordMatcher(fields.map((name) => it[name]).join(' '))(about))
  // The first group of fields with a match wins, and later groups are not mixed in. Without a
  // subject, all spending of the period counts.
  const found = about
    ? (SEARCH_FIELDS.map((fields) => searchExpensesInFields(...fields)).find(
        ({ length }) => length > 0,
      ) ?? [])
    : spent
  if (about && found.length === 0) return { text: `I couldn’t find any expenses for “${about}”.` }
  // A question about something lists the single expenses, while a general one lists a sum for each
  // category.
  const rows = about
    ? found.map(
        (it) =>
          `- ${formatDate(it.transaction_date, { year: false })}: ${[it.description, it.vendor, formatMoney(it.amount)].filter(Boolean).join(', ')}`,
      )
    : sumExpensesByCategory(found).map(([name, sum]) => `- ${name}: ${formatMoney(sum)}`)
  return {
    steps: ['Adding up your expenses…'],
    text: `You’ve spent **${formatMoney(sumAmounts(found))}**${about && ` on ${about}`} ${describeRequestedPeriod(turn.text)}.\n\n${rows.join('\n')}`.trim(),
    events: [createOpenPanelEvent(turn, 'expenses')],
  }
}

const SEARCH_FIELDS: (keyof Expense)[][] = [
  ['vendor', 'description'],
  ['category'],
  ['project_tag'],
]
/**
 * Needs a space in front and also matches everything after the period, so replacing it turns “fuel
 * in November” into “fuel”.
 */
const PERIOD_PATTERN =
  / ((?:this|last) (?:month|week)|today|yesterday|in (?:january|february|march|april|may|june|july|august|september|october|november|december))\b.*$/i

/**
 * Prefers the user's own wording. The fallback “this month” has to agree with the default period
 * in `getOwnExpensesInMentionedPeriod`, or the answer would name the wrong period.
 */
function describeRequestedPeriod(text: string): string {
  const named = PERIOD_PATTERN.exec(text)?.[1]
  const { from, to } = parsePastDateRange(text) ?? {}
  if (named || !from) return named ?? 'this month'
  return from === to ? `on ${formatDate(from)}` : `from ${formatDate(from)} to ${formatDate(to)}`
}

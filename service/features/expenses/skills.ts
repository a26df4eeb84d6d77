import { formatMoney, sumMoney } from '../../../src/lib/money.ts'
import { periodOf } from '../../../src/lib/period.ts'
import { formatDay } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel, together } from '../../assistant/events.ts'
import { askFirst } from '../../assistant/next.ts'
import { readRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { pastOf, withoutTimes } from '../../assistant/spans.ts'
import { list } from '../../assistant/tell.ts'
import { capitalized, wordMatcher, namesIn } from '../../assistant/words.ts'
import { sumIn } from '../../company/numbers.ts'
import expenses, { isSpent, sumOf, totalsBy, type Expense } from './expenses.ts'
import receipts from './receipts.ts'
import { VANS } from './sample.ts'
import { EXPENSES } from './topics.ts'

const SUM = '[$€]?\\d[\\d.,]*(?: ?[$€]| dollars?| euros?)?'
const SUM_ALONE = new RegExp(`^(?:(?:it|that) was |about )?(${SUM})$`, 'i')
const NEXT_SUM = new RegExp(`(?:, and|,| and) (?=${SUM} (?:on|for) )`, 'i')

const skills: Skill[] = [
  {
    example: 'I spent $84 on diesel',
    pattern: new RegExp(
      `^(?:i(?: have|[’']ve)?(?: just)? )?(?:spen[dt]|paid) (${SUM} (?:on|for) .+)$`,
      'i',
    ),
    // "$84 on diesel, $12 on coffee" are two expenses.
    answer: (turn, spent = '') =>
      together(
        spent.split(NEXT_SUM).map((each) => {
          const [sum = '', about = ''] = each.split(/ (?:on|for) (.+)/)
          return add(turn, sum, about)
        }),
      ),
  },
  {
    example: 'Log an income of $4,280 from Joan Milton',
    pattern:
      /^(?:(?:record|log|add|enter)(?: an?)?|new)(?: new)?( \$\S+)? (expense|income)(?:[:,]? (?!categor|report|track)(.+))?$/i,
    answer: (turn, sum = '', type = '', words = '') => addOne(turn, type, `${sum} ${words}`.trim()),
  },
  {
    pattern:
      /^(?:add|put|log|scan|save|upload|file) (?:(?:this|that|these|the|an?|my) )?(?:\w+ )?receipts?\b/i,
    answer: (turn) => ({
      text: 'I can’t read receipts here, but your Expense Tracker can: press “Upload receipt” there, under Receipts.',
      events: [openPanel(turn, 'expenses')],
    }),
  },
  {
    pattern:
      /^(?:add|put|log|record|enter) (?=.*\d)(.+) (?:to|in|into|as) (?:(?:my|our|the|an?) )?(expense|income)(?:s| tracker)?$/i,
    answer: (turn, words = '', type = '') => addOne(turn, type, words),
  },
  {
    example: 'How much did we spend this month, and on what?',
    pattern: /^(?:how much|what)\b.*?\b(?:spend|spent)\b(?: (?:on|at) (.+)|.*)$/i,
    answer: tellSpent,
  },
  {
    example: 'How is our profit this month, compared with last month?',
    pattern:
      /^(?:how much\b.*\b(?:earn(?:ed)?|make|made)|(?:how|what|did|is|are)\b.*\b(?:income|profits?|revenues?|turnover))\b/i,
    answer(turn) {
      if (namesIn(turn.text).length > 0) return null
      const times = turn.text.split(/\b(?:compared|than|against|versus)\b/i)
      const rows = times.map((text) => {
        const spent = sumOf(spentIn(turn, text))
        const earned = sumOf(entriesIn(turn, text).filter((it) => !isSpent(it)))
        const sums = [earned, spent, sumMoney([earned, -spent])].map((sum) => formatMoney(sum))
        return `| ${capitalized(timeIn(text))} | ${sums.join(' | ')} |`
      })
      return {
        steps: ['Adding up your income…'],
        text: `According to your Expense Tracker:\n\n| | Came in | Went out | Left |\n| --- | ---: | ---: | ---: |\n${rows.join('\n')}`,
        events: [openPanel(turn, 'expenses')],
      }
    },
  },
  {
    pattern:
      /^which (?:receipts are missing|expenses\b.*\b(?:no|without|missing)(?: an?| any| their)? receipts?)$/i,
    answer(turn) {
      const { receiptsOf } = turn.world.use(receipts)
      const without = EXPENSES.entries(turn.world).filter(
        ({ id, is = [] }) => receiptsOf(Number(id)).length === 0 && !is.includes('income'),
      )
      const missing = { ...EXPENSES, called: 'expenses without a receipt', entries: () => without }
      return list(turn, missing, readRequest('expenses'))
    },
  },
  {
    pattern: /^compare this month with last month$/i,
    answer(turn) {
      const [now = [], before = []] = ['this month', 'last month'].map((it) =>
        totalsBy(spentIn(turn, it)),
      )
      const rows = [...new Map([...before, ...now]).keys()].map((name) => {
        const [one, other] = [now, before].map((all) => new Map(all).get(name) ?? 0)
        return `| ${name} | ${formatMoney(one)} | ${formatMoney(other)} |`
      })
      return {
        steps: ['Adding up your expenses…'],
        text: `| Spent on | This month | Last month |\n| --- | ---: | ---: |\n${rows.join('\n')}`,
        events: [openPanel(turn, 'expenses')],
      }
    },
  },
]
export default skills

/**
 * Reads "35 for gloves" and "lunch at the harbor, $12.50". With two amounts, it is unclear which
 * one is meant.
 */
function addOne(turn: Turn, type: string, said: string): Answer {
  const words = withoutTimes(said)
  // "35 for gloves and 20 for tape" are two expenses.
  const parts = words.split(/, and |, | and /i)
  if (parts.length > 1 && parts.every((part) => sumsIn(part).length === 1))
    return together(parts.map((part) => addOne(turn, type, part)))
  const [sum, ...others] = sumsIn(words)
  if (!sum || others.length > 0)
    return askFirst([said ? 'how much was it' : 'what was it, and how much'], (later, told) => {
      const [, cost] = SUM_ALONE.exec(told) ?? []
      // A number without a currency means dollars.
      const both = said ? cost && `${cost.replace(/^[\d.,]+$/, '$$$&')} for ${said}` : told
      return both && /\d/.test(both) ? addOne({ ...later, text: turn.text }, type, both) : null
    })
  const about = words.replace(sum, ' ')
  const [place = '', vendor = ''] = /\b(?:at|from) (.+?)(?= (?:for|on) |,|$)/i.exec(about) ?? []
  const what = about.replace(place, '').replaceAll(EDGES, '')
  return add(turn, sum, what || vendor, {
    type: type.toLowerCase() as Expense['type'],
    vendor: vendor.trim(),
  })
}

const sumsIn = (words: string): string[] => words.match(MARKED) ?? words.match(PLAIN) ?? []
const MARKED = /[$€] ?\d[\d.,]*|\d[\d.,]*(?: ?[$€]| (?:dollar|euro)s?\b)/gi
/** Of "2 boxes for 35", the last number is the amount. */
const PLAIN =
  /^\d[\d.,]*(?= (?:for|on|at|from) |$)|(?<= )\d[\d.,]*$|(?<![\w.,])\d+[.,]\d\d(?![\w.,])/g
const EDGES = /^(?:[\s,:]|(?:for|of|on)\b)+|(?:[\s,:]|\b(?:for|of))+$/gi

function add(turn: Turn, amount: string, what: string, more?: Partial<Expense>): Answer {
  const day = pastOf(turn.text)
  const description = capitalized(withoutTimes(what).replace(/^the /i, ''))
  const entry = turn.world.use(expenses).entries.add({
    amount: sumIn(/\d[\d.,]*/.exec(amount)?.[0] ?? ''),
    description,
    category: /diesel|fuel|gas|petrol|van/i.test(what) ? VANS : 'Other',
    source: 'chat',
    currency: /€|\beuros?\b/i.test(amount) ? 'EUR' : null,
    ...(day && { transaction_date: day.from }),
    ...more,
  })
  return {
    steps: ['Writing it down…'],
    text: `${formatMoney(entry.amount, { currency: entry.currency ?? 'USD' })} for “${description}” is in your Expense Tracker.`,
    events: [openPanel(turn, 'expenses'), changed('budget', entry.id)],
  }
}

function entriesIn({ world }: Turn, text: string) {
  const span = pastOf(text)
  return world.use(expenses).own(span ? { start: span.from, end: span.to } : periodOf('month'))
}
const spentIn = (turn: Turn, text: string) => entriesIn(turn, text).filter(isSpent)

/**
 * Answers "on fuel in November". Searches for the item and the vendor first, then for the category
 * or job.
 */
function tellSpent(turn: Turn, words = ''): Answer | null {
  const about = withoutTimes(words.replace(TIME, ''))
    .replace(/ ?\bsince$/i, '')
    .replace(/^the /i, '')
  const spent = spentIn(turn, turn.text)
  const fits = (...fields: (keyof Expense)[]) =>
    spent.filter((it) => wordMatcher(fields.map((name) => it[name]).join(' '))(about))
  const found = about
    ? (WAYS.map((fields) => fits(...fields)).find(({ length }) => length > 0) ?? [])
    : spent
  if (about && found.length === 0) return { text: `I can’t find an expense for “${about}”.` }
  const rows = about
    ? found.map(
        (it) =>
          `- ${formatDay(it.transaction_date, { year: false })}: ${[it.description, it.vendor, formatMoney(it.amount)].filter(Boolean).join(', ')}`,
      )
    : totalsBy(found).map(([name, sum]) => `- ${name}: ${formatMoney(sum)}`)
  return {
    steps: ['Adding up your expenses…'],
    text: `You have spent **${formatMoney(sumOf(found))}**${about && ` on ${about}`} ${timeIn(turn.text)}.\n\n${rows.join('\n')}`.trim(),
    events: [openPanel(turn, 'expenses')],
  }
}

const WAYS: (keyof Expense)[][] = [['vendor', 'description'], ['category'], ['project_tag']]
const TIME =
  / ((?:this|last) (?:month|week)|today|yesterday|in (?:january|february|march|april|may|june|july|august|september|october|november|december))\b.*$/i

function timeIn(text: string): string {
  const named = TIME.exec(text)?.[1]
  const { from, to } = pastOf(text) ?? {}
  if (named || !from) return named ?? 'this month'
  return from === to ? `on ${formatDay(from)}` : `from ${formatDay(from)} to ${formatDay(to)}`
}

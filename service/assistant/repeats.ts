import type { ReminderSchedule } from '../../src/panels/reminders/schedule.ts'
import type { Answer, Turn } from './answer.ts'
import { addYesNoQuestion } from './next.ts'
import {
  DAY,
  findDateException,
  NUMBER,
  parseNumberWord,
  parseTimeOfDay,
  WEEKDAYS,
  removeDateException,
} from './spans.ts'

/**
 * How often and when something repeats, for example "every Friday at four" or "every two weeks".
 */
export interface Repeats {
  frequency: 'days' | 'weeks' | 'months' | 'years'
  interval: number
  /**
   * Days of the week, such as [5] for "every Friday". 0 is Sunday. Empty if the schedule doesn't
   * depend on them.
   */
  weekdays: number[]
  /**
   * Set for schedules that depend on the day of the month, such as the first Monday or the 15th.
   */
  month?: Pick<ReminderSchedule, 'month_mode'> & Partial<ReminderSchedule>
  time: string
}

const PART = '(morning|afternoon|evening)'
const EVERY = new RegExp(
  `\\b(?:every|each) (?:(other|second)|${NUMBER})? ?(?:(day|workday|weekday|week|month|quarter|year)s?|(${DAY})s?)?(?: ?${PART})?\\b`,
  'i',
)

const NTH_DAY = new RegExp(
  `\\b(every |each )?(first|second|third|fourth|last) (${DAY})( of (?:the|every|each) month)?\\b`,
  'i',
)
const ORDINALS: Record<string, number> = { first: 1, second: 2, third: 3, fourth: 4, last: -1 }
const DATE =
  /\b(?:the|every) (?:(\d\d?)(?:st|nd|rd|th)|first)(?: day)? of (?:the|every|each) month\b/i

/**
 * Parses monthly rules such as "every first Monday" and "the 15th of each month". "Every second
 * Monday" isn't one, because it means every two weeks.
 */
function parseMonthlyRule(text: string): Repeats['month'] {
  const [, every, nth = '', day = '', ofMonth] = NTH_DAY.exec(text) ?? []
  const place = nth.toLowerCase()
  if (ofMonth ? /\b(?:every|each)\b/i.test(text) : every && place !== 'second')
    return {
      month_mode: 'nth',
      ordinal: ORDINALS[place] ?? 1,
      weekday: WEEKDAYS.indexOf(day.toLowerCase()),
    }
  const date = /\b(?:every|each)\b/i.test(text) && DATE.exec(text)
  return date ? { month_mode: 'day', month_day: Number(date[1] ?? 1) } : undefined
}

export function parseRepeatSchedule(text: string): Repeats | null {
  const time = parseTimeOfDay(text) ?? '09:00'
  const month = parseMonthlyRule(text)
  if (month) return { frequency: 'months', interval: 1, weekdays: [], month, time }
  const [, other, count, said = '', day, part] = EVERY.exec(text) ?? []
  if (!said && !day && !part) return null
  const isQuarter = /^quarter$/i.test(said)
  const unit = isQuarter ? 'month' : said
  const every = other ? 2 : count ? parseNumberWord(count) : 1
  const isWorkday = /^(?:workday|weekday)$/i.test(unit)
  const weekdays = isWorkday ? [1, 2, 3, 4, 5] : day ? [WEEKDAYS.indexOf(day.toLowerCase())] : []
  return {
    frequency:
      weekdays.length > 0 || /^week$/i.test(unit)
        ? 'weeks'
        : /^(?:month|year)$/i.test(unit)
          ? (`${unit.toLowerCase()}s` as 'months' | 'years')
          : 'days',
    interval: isQuarter ? 3 * every : every,
    weekdays,
    time,
  }
}

/**
 * If a repeating date has an exception, asks whether to ignore it, because exceptions aren't
 * supported: for "every day except on weekends", the assistant suggests every day. Returns null if
 * there is no exception.
 */
export function askToIgnoreDateException(
  words: string,
  act: (turn: Turn, words: string) => Answer,
): Answer | null {
  const exception = findDateException(words)
  return exception
    ? addYesNoQuestion(
        { text: `I can’t set up exceptions such as “${exception}”.` },
        'Should I go ahead without the exception?',
        (nextTurn) => act(nextTurn, removeDateException(words).trim()),
      )
    : null
}

import { DAY, NUMBER, numberOf, timeOf, WEEKDAYS } from './spans.ts'

/** "Every Friday at four", "each morning", "every two weeks". */
export interface Repeats {
  frequency: 'days' | 'weeks' | 'months' | 'years'
  interval: number
  /** 0 is Sunday. Empty, where the day doesn't matter. */
  weekdays: number[]
  time: string
}

const PART = '(morning|afternoon|evening)'
const EVERY = new RegExp(
  `\\b(?:every|each) (?:(other|second)|${NUMBER})? ?(?:(day|workday|weekday|week|month|year)s?|(${DAY})s?)?(?: ?${PART})?\\b`,
  'i',
)

export function repeatsOf(text: string): Repeats | null {
  const [, other, count, unit = '', day, part] = EVERY.exec(text) ?? []
  if (!unit && !day && !part) return null
  const isWorkday = /^(?:workday|weekday)$/i.test(unit)
  const weekdays = isWorkday ? [1, 2, 3, 4, 5] : day ? [WEEKDAYS.indexOf(day.toLowerCase())] : []
  return {
    frequency:
      weekdays.length > 0 || /^week$/i.test(unit)
        ? 'weeks'
        : /^(?:month|year)$/i.test(unit)
          ? (`${unit.toLowerCase()}s` as 'months' | 'years')
          : 'days',
    interval: other ? 2 : count ? numberOf(count) : 1,
    weekdays,
    time: timeOf(text) ?? '09:00',
  }
}

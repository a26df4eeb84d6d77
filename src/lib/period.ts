import { formatDate, localDate } from './time.ts'
import { addDaysToIsoDate, noonOf } from './zones.ts'

/** The days that a list covers, first and last included, as "2026-12-22". */
export interface Period {
  unit: 'week' | 'month' | 'all'
  start: string
  end: string
}

export const ALL_TIME: Period = { unit: 'all', start: '1000-01-01', end: '9999-12-31' }

/** The month that a day is in, or its week from Monday to Sunday. */
export function periodOf(unit: 'week' | 'month', day = new Date()): Period {
  const [year, month, date] = [day.getFullYear(), day.getMonth(), day.getDate()]
  const monday = date - ((day.getDay() + 6) % 7)
  const [first, last] =
    unit === 'month'
      ? [new Date(year, month, 1), new Date(year, month + 1, 0)]
      : [new Date(year, month, monday), new Date(year, month, monday + 6)]
  return { unit, start: localDate(first), end: localDate(last) }
}

/**
 * What a month field says, "2026-12"; null while it says no month. On the way to 2025 the browser
 * tells of the years 2, 20 and 202.
 */
export const monthPeriod = (text: string): Period | null =>
  /^[1-9]\d{3}-(0[1-9]|1[0-2])$/.test(text) ? periodOfDay('month', `${text}-01`) : null

/** The month or week of a day such as "2026-12-22". */
export const periodOfDay = (unit: 'week' | 'month', day: string): Period =>
  periodOf(unit, startOf(day))

export const isWithin = ({ start, end }: Pick<Period, 'start' | 'end'>, day: string): boolean =>
  start <= day && day <= end

export const isCurrentPeriod = ({ unit, start }: Period, now = new Date()): boolean =>
  unit !== 'all' && periodOf(unit, now).start === start

/** The one before (-1) or after (1). From all dates every way leads to this month. */
export function stepPeriod({ unit, start }: Period, by: number, now = new Date()): Period {
  if (unit === 'all') return periodOf('month', now)
  const day = startOf(start)
  if (unit === 'month') day.setMonth(day.getMonth() + by)
  else day.setDate(day.getDate() + 7 * by)
  return periodOf(unit, day)
}

/** The days of a month's page in a calendar, whole weeks from Sunday on, around any day of it. */
export function monthDays(day: string): string[] {
  const { start, end } = periodOfDay('month', day)
  const before = noonOf(start).getUTCDay()
  const after = 6 - noonOf(end).getUTCDay()
  const length = before + Number(end.slice(8)) + after
  return Array.from({ length }, (_, index) => addDaysToIsoDate(start, index - before))
}

/** "December 2026", "Week 52, 2026" or "All Time". */
export function periodName({ unit, start }: Period): string {
  if (unit === 'all') return 'All Time'
  const day = startOf(start)
  if (unit === 'month') return formatDate(day, { month: 'long', year: 'numeric' })
  // Weeks are counted from the one that 1 January is in; a week belongs to the year of its Monday.
  const year = day.getFullYear()
  const days = (Date.UTC(year, day.getMonth(), day.getDate()) - Date.UTC(year, 0, 1)) / 86_400_000
  return `Week ${Math.ceil((days + new Date(year, 0, 1).getDay() + 1) / 7)}, ${year}`
}

/** Its first and last day, as the device writes dates. */
export const periodDays = ({ start, end }: Period): string =>
  `${startOf(start).toLocaleDateString()} – ${startOf(end).toLocaleDateString()}`

const startOf = (day: string) => new Date(`${day}T00:00:00`)

import { formatDate, localDate } from './time.ts'
import { addDaysToIsoDate, noonOf } from './zones.ts'

/** A range of days, such as "2026-12-22". The first and last day are included. */
export interface Period {
  unit: 'week' | 'month' | 'all'
  start: string
  end: string
}

export const ALL_TIME: Period = { unit: 'all', start: '1000-01-01', end: '9999-12-31' }

/** Returns the month of a day, or its week from Monday to Sunday. */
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
 * Returns the period of a month field, such as "2026-12", or null while it is incomplete. While the
 * user types 2025, browsers report the years 2, 20 and 202.
 */
export const monthPeriod = (text: string): Period | null =>
  /^[1-9]\d{3}-(0[1-9]|1[0-2])$/.test(text) ? periodOfDay('month', `${text}-01`) : null

/** Returns the month or week of a day, such as "2026-12-22". */
export const periodOfDay = (unit: 'week' | 'month', day: string): Period =>
  periodOf(unit, startOf(day))

export const isWithin = ({ start, end }: Pick<Period, 'start' | 'end'>, day: string): boolean =>
  start <= day && day <= end

export const isCurrentPeriod = ({ unit, start }: Period, now = new Date()): boolean =>
  unit !== 'all' && periodOf(unit, now).start === start

/**
 * Returns the previous (-1) or next (1) period. From "All Time", both lead to the current month.
 */
export function stepPeriod({ unit, start }: Period, by: number, now = new Date()): Period {
  if (unit === 'all') return periodOf('month', now)
  const day = startOf(start)
  if (unit === 'month') day.setMonth(day.getMonth() + by)
  else day.setDate(day.getDate() + 7 * by)
  return periodOf(unit, day)
}

/**
 * Returns the days of a month's page in a calendar: whole weeks that begin on Sunday. `day` is any
 * day of the month.
 */
export function monthDays(day: string): string[] {
  const { start, end } = periodOfDay('month', day)
  const before = noonOf(start).getUTCDay()
  const after = 6 - noonOf(end).getUTCDay()
  const length = before + Number(end.slice(8)) + after
  return Array.from({ length }, (_, index) => addDaysToIsoDate(start, index - before))
}

/** Returns "December 2026", "Week 52, 2026" or "All Time". */
export function periodName({ unit, start }: Period): string {
  if (unit === 'all') return 'All Time'
  const day = startOf(start)
  if (unit === 'month') return formatDate(day, { month: 'long', year: 'numeric' })
  // The first week is the one with January 1. A week belongs to the year of its Monday.
  const year = day.getFullYear()
  const days = (Date.UTC(year, day.getMonth(), day.getDate()) - Date.UTC(year, 0, 1)) / 86_400_000
  return `Week ${Math.ceil((days + new Date(year, 0, 1).getDay() + 1) / 7)}, ${year}`
}

/** Returns the first and last day, in the device's date format. */
export const periodDays = ({ start, end }: Period): string =>
  `${startOf(start).toLocaleDateString()} – ${startOf(end).toLocaleDateString()}`

const startOf = (day: string) => new Date(`${day}T00:00:00`)

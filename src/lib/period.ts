import { formatDateWithOptions, formatLocalIsoDate } from './time.ts'
import { addDaysToIsoDate, getNoonInUtc } from './timeZones.ts'

/** A range of days, for example from "2026-12-21" to "2026-12-27". Both days are included. */
export interface Period {
  unit: 'week' | 'month' | 'all'
  start: string
  end: string
}

export const ALL_TIME: Period = { unit: 'all', start: '1000-01-01', end: '9999-12-31' }

/** Returns the month that contains `day`, or its week from Monday to Sunday. */
export function getWeekOrMonthPeriod(unit: 'week' | 'month', day = new Date()): Period {
  const [year, month, date] = [day.getFullYear(), day.getMonth(), day.getDate()]
  const monday = date - ((day.getDay() + 6) % 7)
  const [first, last] =
    unit === 'month'
      ? [new Date(year, month, 1), new Date(year, month + 1, 0)]
      : [new Date(year, month, monday), new Date(year, month, monday + 6)]
  return { unit, start: formatLocalIsoDate(first), end: formatLocalIsoDate(last) }
}

/**
 * Converts the value of a month field, such as "2026-12", to a period. Returns null while the year
 * is incomplete: if the user types 2025, browsers first report the years 2, 20 and 202.
 */
export const parseMonthPeriod = (text: string): Period | null =>
  /^[1-9]\d{3}-(0[1-9]|1[0-2])$/.test(text) ? getWeekOrMonthOfDay('month', `${text}-01`) : null

/** Returns the month or week that contains a day such as "2026-12-22". */
export const getWeekOrMonthOfDay = (unit: 'week' | 'month', day: string): Period =>
  getWeekOrMonthPeriod(unit, getDayStart(day))

export const isDayInPeriod = (
  { start, end }: Pick<Period, 'start' | 'end'>,
  day: string,
): boolean => start <= day && day <= end

export const isCurrentPeriod = ({ unit, start }: Period, now = new Date()): boolean =>
  unit !== 'all' && getWeekOrMonthPeriod(unit, now).start === start

/**
 * Returns the period before (-1) or after (1) the given one. From "All Time", both lead to the
 * current month.
 */
export function shiftPeriod({ unit, start }: Period, stepCount: number, now = new Date()): Period {
  if (unit === 'all') return getWeekOrMonthPeriod('month', now)
  const day = getDayStart(start)
  if (unit === 'month') day.setMonth(day.getMonth() + stepCount)
  else day.setDate(day.getDate() + 7 * stepCount)
  return getWeekOrMonthPeriod(unit, day)
}

/**
 * Returns all days that a calendar displays for a month: whole weeks that begin on Sunday,
 * including days of the previous and next month. `day` is any day of the month.
 */
export function getMonthGridDays(day: string): string[] {
  const { start, end } = getWeekOrMonthOfDay('month', day)
  const daysBefore = getNoonInUtc(start).getUTCDay()
  const daysAfter = 6 - getNoonInUtc(end).getUTCDay()
  const length = daysBefore + Number(end.slice(8)) + daysAfter
  return Array.from({ length }, (_, index) => addDaysToIsoDate(start, index - daysBefore))
}

/** Returns the name of a period, such as "December 2026", "Week 52, 2026" or "All Time". */
export function formatPeriodName({ unit, start }: Period): string {
  if (unit === 'all') return 'All Time'
  const day = getDayStart(start)
  if (unit === 'month') return formatDateWithOptions(day, { month: 'long', year: 'numeric' })
  // Week 1 is the calendar week, from Sunday to Saturday, that contains January 1. The number and
  // year of a period are those of its first day, a Monday.
  const year = day.getFullYear()
  const daysSinceNewYear =
    (Date.UTC(year, day.getMonth(), day.getDate()) - Date.UTC(year, 0, 1)) / 86_400_000
  return `Week ${Math.ceil((daysSinceNewYear + new Date(year, 0, 1).getDay() + 1) / 7)}, ${year}`
}

/** Returns the first and last day of a period as text, in the device's date format. */
export const formatPeriodDateRange = ({ start, end }: Period): string =>
  `${getDayStart(start).toLocaleDateString()} – ${getDayStart(end).toLocaleDateString()}`

const getDayStart = (day: string) => new Date(`${day}T00:00:00`)

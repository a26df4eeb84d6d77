import { getMonthGridDays } from '../../lib/period.ts'
import { addDaysToIsoDate, formatIsoDate, getNoonUtc } from '../../lib/timeZones.ts'

export type CalendarView = 'agenda' | 'week' | 'month'

/** Returns the first day of the week that contains the date. Weeks begin on Sunday. */
const weekStartIsoDate = (date: string) => addDaysToIsoDate(date, -getNoonUtc(date).getUTCDay())

/** Returns the days that a calendar view displays for the date `anchor`. */
export function calendarViewDays(anchor: string, view: CalendarView): string[] {
  if (view === 'agenda') return getDaysFrom(anchor, 14)
  if (view === 'week') return getDaysFrom(weekStartIsoDate(anchor), 7)
  return getMonthGridDays(anchor)
}

/**
 * Moves a date by `steps` months, weeks or, in the agenda, periods of 14 days. Negative numbers go
 * back.
 */
export function shiftCalendarRange(anchor: string, view: CalendarView, steps: number): string {
  if (view === 'month') return getMonthStart(anchor, steps)
  return addDaysToIsoDate(anchor, (view === 'week' ? 7 : 14) * steps)
}

const getDaysFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, day) => addDaysToIsoDate(first, day))

/**
 * Returns the first day of the month that is `monthOffset` months after the date. Negative numbers
 * go back.
 */
function getMonthStart(date: string, monthOffset: number): string {
  const noon = getNoonUtc(`${date.slice(0, 7)}-01`)
  noon.setUTCMonth(noon.getUTCMonth() + monthOffset)
  return formatIsoDate(noon)
}

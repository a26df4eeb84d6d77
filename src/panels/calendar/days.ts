import { getMonthGridDays } from '../../lib/period.ts'
import { addDaysToIsoDate, formatUtcIsoDate, getNoonInUtc } from '../../lib/timeZones.ts'

export type CalendarView = 'agenda' | 'week' | 'month'

/** Returns the first day of the week that contains the date. Weeks begin on Sunday. */
const weekStartIsoDate = (date: string) => addDaysToIsoDate(date, -getNoonInUtc(date).getUTCDay())

/** Returns the days that a calendar view displays for the date `selectedDate`. */
export function calendarViewDays(selectedDate: string, view: CalendarView): string[] {
  if (view === 'agenda') return getConsecutiveDates(selectedDate, 14)
  if (view === 'week') return getConsecutiveDates(weekStartIsoDate(selectedDate), 7)
  return getMonthGridDays(selectedDate)
}

/**
 * Moves a date by `steps` months, weeks or, in the agenda, periods of 14 days. Negative numbers go
 * back.
 */
export function shiftCalendarRange(
  selectedDate: string,
  view: CalendarView,
  steps: number,
): string {
  if (view === 'month') return getMonthStart(selectedDate, steps)
  return addDaysToIsoDate(selectedDate, (view === 'week' ? 7 : 14) * steps)
}

const getConsecutiveDates = (firstDate: string, count: number) =>
  Array.from({ length: count }, (_, day) => addDaysToIsoDate(firstDate, day))

/**
 * Returns the first day of the month that is `monthOffset` months after the date. Negative numbers
 * go back.
 */
function getMonthStart(date: string, monthOffset: number): string {
  const noon = getNoonInUtc(`${date.slice(0, 7)}-01`)
  noon.setUTCMonth(noon.getUTCMonth() + monthOffset)
  return formatUtcIsoDate(noon)
}

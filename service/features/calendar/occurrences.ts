import { addDaysToIsoDate, toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import { convertLocalTimeToDate } from '../../company/localTimes.ts'
import type { StoredEvent } from './calendar.ts'

type Timed = Pick<StoredEvent, 'start' | 'end' | 'isAllDay' | 'timezone' | 'recurrence'> & {
  cancelled?: string[]
}

export interface Occurrence {
  /** The first day of the occurrence, which identifies it within its series. */
  day: string
  start: string
  end: string
  /**
   * Start and end of the occurrence, in milliseconds since 1970. All-day events use the time zone
   * of the calendar.
   */
  from: number
  to: number
}

/**
 * Returns the occurrences of an event within a time span. A series keeps its local time when
 * daylight saving time begins or ends.
 */
export function getEventOccurrences(
  event: Timed,
  calendarTimeZone: string,
  { from, to }: Pick<Occurrence, 'from' | 'to'>,
): Occurrence[] {
  const { isAllDay, timezone, recurrence, cancelled = [] } = event
  const toEventLocalTime = (time: string) =>
    isAllDay ? time : toZonedDateTimeLocal(time, timezone)
  const [start, end] = [toEventLocalTime(event.start), toEventLocalTime(event.end)]
  const step = recurrence?.frequency === 'daily' ? 1 : 7
  const found: Occurrence[] = []
  for (let days = 0; days < 4000; days += step) {
    const day = addDaysToIsoDate(start.slice(0, 10), days)
    if (recurrence && day > recurrence.until) break
    const getOccurrenceTime = (localTime: string) => {
      const moved = addDaysToIsoDate(localTime.slice(0, 10), days) + localTime.slice(10)
      const instant = isAllDay
        ? convertLocalTimeToDate(`${moved}T00:00`, calendarTimeZone)
        : convertLocalTimeToDate(moved, timezone)
      return { text: isAllDay ? moved : instant.toISOString(), ms: instant.getTime() }
    }
    const [first, last] = [getOccurrenceTime(start), getOccurrenceTime(end)]
    if (first.ms >= to) break
    const takesPlace = Math.max(last.ms, first.ms + 1) > from && !cancelled.includes(day)
    if (takesPlace)
      found.push({ day, start: first.text, end: last.text, from: first.ms, to: last.ms })
    if (!recurrence) break
  }
  return found
}

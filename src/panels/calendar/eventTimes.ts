import { addDaysToIsoDate } from '../../lib/timeZones.ts'
import type { CalendarEventDraft } from './calendarRecords.ts'

/** The start and end of an event as `datetime-local` values, such as `2026-01-31T15:00`. */
type Times = Pick<CalendarEventDraft, 'start' | 'end'>
export type TimesAndRecurrence = Times & Pick<CalendarEventDraft, 'recurrence'>

const HALF_AN_HOUR = 30 * 60_000
const MIDNIGHT = 'T00:00'
/**
 * Times that are used when "All day" is turned off for an event that never had any. Their day is
 * ignored.
 */
const DEFAULT_TIMES: Times = { start: '2000-01-01T09:00', end: '2000-01-01T09:30' }

const getDay = (dateTime: string) => dateTime.slice(0, 10)
/** Returns the time with its "T", for example "T09:00". */
const getTime = (dateTime: string) => dateTime.slice(-6)

/** Returns the default last day of a series that starts at this time. */
export const getDefaultSeriesEnd = (start: string) => addDaysToIsoDate(getDay(start), 30)

/**
 * Changes the start of an event, and moves its end by the same time. If its series would then end
 * before it starts, the series gets the default last day.
 */
export function getDraftChangesForNewStart(
  draft: TimesAndRecurrence,
  newStart: string,
): Partial<TimesAndRecurrence> {
  const isStartCleared = newStart === ''
  if (isStartCleared) return { start: newStart }
  const newTimes = moveStartAndEnd(draft, newStart)
  const { frequency, until } = draft.recurrence
  const isValidSeries = frequency !== 'none' && until >= getDay(newStart)
  if (isValidSeries) return newTimes
  // An event that doesn't repeat gets the default last day, too, in case the user makes it repeat
  // later.
  return { ...newTimes, recurrence: { frequency, until: getDefaultSeriesEnd(newStart) } }
}

/** For example, if an event from 9:00 to 9:30 now starts at 14:00, it ends at 14:30. */
function moveStartAndEnd({ start, end }: Times, newStart: string): Partial<Times> {
  const wasStartMissing = start === ''
  // Without a start, the event had no length to keep. Keep its end instead, if that is possible.
  if (wasStartMissing && newStart < end) return { start: newStart }
  const length = wasStartMissing ? HALF_AN_HOUR : toTimestamp(end) - toTimestamp(start)
  const newEnd = toTimestamp(newStart) + length
  const isEndValid = length > 0 && !Number.isNaN(newEnd)
  if (!isEndValid) return { start: newStart }
  return { start: newStart, end: new Date(newEnd).toISOString().slice(0, 16) }
}

/** Returns NaN if the time is missing, or if its year has more than four digits. */
const toTimestamp = (dateTime: string) => Date.parse(`${dateTime}Z`)

/**
 * Changes the times of an event after "All day" was turned on. All-day events end at midnight after
 * their last day.
 */
export function getAllDayEventTimes({ start, end }: Times): Partial<CalendarEventDraft> {
  const firstDay = getDay(start)
  if (!firstDay) return { all_day: true }
  const lastDay = end > start ? getLastDayFromEnd(end) : firstDay
  return {
    all_day: true,
    start: firstDay + MIDNIGHT,
    end: addDaysToIsoDate(lastDay, 1) + MIDNIGHT,
  }
}

/** Sets the time of a `datetime-local` value to midnight. An empty value stays empty. */
export const replaceTimeWithMidnight = (dateTime: string) => dateTime && getDay(dateTime) + MIDNIGHT

/**
 * Changes the times of an event after "All day" was turned off: combines the current days with the
 * times from before it was turned on. For example, if an event lasted from 9:00 to 9:30 and now
 * takes up March 2 and 3, the result is March 2 at 9:00 to March 3 at 9:30.
 */
export function restoreTimesAfterAllDay(
  { start, end }: Times,
  previousTimes = DEFAULT_TIMES,
): Partial<CalendarEventDraft> {
  const canRestoreTimes = end > start && previousTimes.start && previousTimes.end
  if (!canRestoreTimes) return { all_day: false }
  const newStart = getDay(start) + getTime(previousTimes.start)
  return {
    all_day: false,
    start: newStart,
    end: getEndAfterAllDay(end, getTime(previousTimes.end), newStart),
  }
}

/** `allDayEnd` is midnight after the last day of the event. */
function getEndAfterAllDay(allDayEnd: string, endTime: string, newStart: string): string {
  if (endTime === MIDNIGHT) return allDayEnd
  const endOnLastDay = getLastDayFromEnd(allDayEnd) + endTime
  if (endOnLastDay > newStart) return endOnLastDay
  // An event of one day that lasts past midnight, such as from 10 PM to 2 AM, ends on the next day.
  return getDay(allDayEnd) + endTime
}

/**
 * Returns the last day of an event. For a repeating event, this is the day on which the series
 * ends.
 */
export const getLastDayOfEvent = ({
  end,
  recurrence,
}: Pick<CalendarEventDraft, 'end' | 'recurrence'>): string =>
  recurrence.frequency === 'none' ? getLastDayFromEnd(end) : recurrence.until

/** An event that ends at midnight doesn't last into the next day. */
function getLastDayFromEnd(end: string): string {
  const day = getDay(end)
  return end.endsWith(MIDNIGHT) ? addDaysToIsoDate(day, -1) : day
}

import { list, number, jsonText, text } from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { addDaysToIsoDate, toZonedDateTimeLocal } from '../../lib/timeZones.ts'
import {
  getEditableCalendars,
  type CalendarEventDraft,
  type CalendarWorkspace,
  type StoredSettings,
} from './calendar.ts'
import type { CalendarEvent } from './events.ts'

/**
 * Returns the initial values of a new event that lasts half an hour. It is in the default calendar
 * or, for a project, in its first calendar. Returns null if the user can't edit any calendar.
 */
export function createEventDraft(
  workspace: CalendarWorkspace,
  projectId: number | null,
  day: string,
  hour: number,
): CalendarEventDraft | null {
  const calendars = getEditableCalendars(workspace, projectId)
  const defaultCalendar = calendars.find(({ id }) => id === workspace.settings.default_calendar_id)
  const calendarForNewEvent = (projectId === null ? defaultCalendar : undefined) ?? calendars[0]
  if (!calendarForNewEvent) return null
  const at = `${day}T${String(hour).padStart(2, '0')}`
  return {
    calendar_id: calendarForNewEvent.id,
    title: '',
    start: `${at}:00`,
    end: `${at}:30`,
    timezone: workspace.timezone,
    all_day: false,
    busy: true,
    description: '',
    location: '',
    recurrence: { frequency: 'none', until: getDefaultSeriesEnd(day) },
    link_kind: projectId === null ? null : 'project',
    link_id: projectId === null ? null : String(projectId),
    allow_conflicts: false,
  }
}

/**
 * Returns the values for editing an existing event. Repeating events are edited as a whole series,
 * starting with the first occurrence.
 */
export function createDraftFromEvent(
  event: CalendarEvent,
  selectedDate: string,
): CalendarEventDraft {
  const { timezone } = event
  return {
    calendar_id: Number(event.calendar_id),
    title: event.summary,
    start: toZonedDateTimeLocal(event.series_start ?? event.start, timezone),
    end: toZonedDateTimeLocal(event.series_end ?? event.end, timezone),
    timezone,
    all_day: event.isAllDay,
    busy: event.busy,
    description: event.description,
    location: event.location,
    recurrence: event.recurrence ?? { frequency: 'none', until: getDefaultSeriesEnd(selectedDate) },
    link_kind: event.link_kind,
    link_id: event.link_id,
    allow_conflicts: false,
  }
}

/**
 * Returns the fields that tell the service which version of an event the user has edited. Null for a
 * new event.
 */
export const getEventIdAndRevision = (event: CalendarEvent | null) =>
  event && { id: event.id, revision: event.revision }

const HALF_AN_HOUR = 30 * 60_000

const getDefaultSeriesEnd = (start: string) => addDaysToIsoDate(start.slice(0, 10), 30)

type Times = Pick<CalendarEventDraft, 'start' | 'end'>
type TimesAndRecurrence = Times & Pick<CalendarEventDraft, 'recurrence'>

/**
 * Returns a function that calculates an event's new times while the user edits its start. The date
 * field reports every keystroke, so the date can temporarily be empty or in the year 0020. Each
 * change is therefore based on the values before the first keystroke.
 */
export function createEventStartUpdater() {
  let valuesBeforeTyping: TimesAndRecurrence | undefined
  let lastResult: TimesAndRecurrence | undefined
  return (
    { start, end, recurrence }: TimesAndRecurrence,
    newStartTime: string,
  ): TimesAndRecurrence => {
    const currentValues = { start, end, recurrence }
    const isStillTyping = sameJsonContent(lastResult, currentValues)
    if (!valuesBeforeTyping || !isStillTyping) valuesBeforeTyping = currentValues
    const changes = getDraftChangesForNewStart(valuesBeforeTyping, newStartTime)
    lastResult = { ...valuesBeforeTyping, ...changes }
    return lastResult
  }
}

/**
 * Changes the start of an event, and moves its end by the same time. Also moves the last day of a
 * series, unless the user has chosen one that is still valid.
 */
export function getDraftChangesForNewStart(
  draft: TimesAndRecurrence,
  newStart: string,
): Partial<TimesAndRecurrence> {
  const { frequency, until } = draft.recurrence
  const isSeriesEndValid = !newStart || (frequency !== 'none' && until >= newStart.slice(0, 10))
  return {
    ...moveStartAndEnd(draft, newStart),
    ...(!isSeriesEndValid && { recurrence: { frequency, until: getDefaultSeriesEnd(newStart) } }),
  }
}

function moveStartAndEnd({ start, end }: Times, newStart: string): Partial<Times> {
  // If the event's start was cleared, its original length is unknown. Keep its end if that is
  // possible. Otherwise, let it last half an hour.
  if (!start && newStart < end) return { start: newStart }
  const toTimestamp = (dateTime: string) => Date.parse(`${dateTime}Z`)
  const length = start ? toTimestamp(end) - toTimestamp(start) : HALF_AN_HOUR
  const newEnd = new Date(toTimestamp(newStart) + length)
  const canMoveEnd = length > 0 && !Number.isNaN(newEnd.getTime())
  return canMoveEnd
    ? { start: newStart, end: newEnd.toISOString().slice(0, 16) }
    : { start: newStart }
}

/**
 * Changes the times of an event after "All day" was turned on. All-day events end at midnight after
 * their last day.
 */
export function getAllDayEventTimes({ start, end }: Times): Partial<CalendarEventDraft> {
  const day = start.slice(0, 10)
  if (!day) return { all_day: true }
  const last = end > start ? getLastDayFromEndTime(end) : day
  return { all_day: true, start: day + MIDNIGHT, end: addDaysToIsoDate(last, 1) + MIDNIGHT }
}

/** Sets the time of a `datetime-local` value to midnight. An empty value stays empty. */
export const replaceTimeWithMidnight = (dateTime: string) =>
  dateTime && dateTime.slice(0, 10) + MIDNIGHT

/**
 * Changes the times of an event after "All day" was turned off: combines the current days with the
 * times from before it was turned on.
 */
export function restoreTimesAfterAllDay(
  { start, end }: Times,
  previousTimes = DEFAULT_TIMES,
): Partial<CalendarEventDraft> {
  const canRestoreTimes = end > start && previousTimes.start && previousTimes.end
  if (!canRestoreTimes) return { all_day: false }
  const newStart = start.slice(0, 10) + getTimePart(previousTimes.start)
  const endTime = getTimePart(previousTimes.end)
  // The `end` of an all-day event is already midnight after its last day.
  const endOnLastDay = endTime === MIDNIGHT ? end : getLastDayFromEndTime(end) + endTime
  if (endOnLastDay > newStart) return { all_day: false, start: newStart, end: endOnLastDay }
  // The previous times may be those of an event past midnight, such as 10 PM to 2 AM. If the event
  // now has only one day, its end would be before its start, so let it end on the next day.
  return { all_day: false, start: newStart, end: end.slice(0, 10) + endTime }
}

/** Times that are used when "All day" is turned off for an event that never had any. */
const DEFAULT_TIMES: Times = { start: 'T09:00', end: 'T09:30' }
const getTimePart = (localDateTime: string) => localDateTime.slice(-6)

const MIDNIGHT = 'T00:00'

/**
 * Returns the last day of an event. For a repeating event, this is the day on which the series
 * ends.
 */
export function getLastDayOfEvent({
  end,
  recurrence,
}: Pick<CalendarEventDraft, 'end' | 'recurrence'>): string {
  if (recurrence.frequency !== 'none') return recurrence.until
  return getLastDayFromEndTime(end)
}

function getLastDayFromEndTime(end: string): string {
  const day = end.slice(0, 10)
  return end.endsWith(MIDNIGHT) ? addDaysToIsoDate(day, -1) : day
}

/**
 * Returns the default time of a reminder: 15 minutes before the event starts, in the calendar's
 * time zone.
 */
export function getDefaultReminderTime({ start, isAllDay }: CalendarEvent, zone: string): string {
  if (isAllDay) return `${addDaysToIsoDate(start, -1)}T23:45`
  return toZonedDateTimeLocal(new Date(Date.parse(start) - 15 * 60_000), zone)
}

export interface SettingsDraft extends Pick<
  StoredSettings,
  | 'default_calendar_id'
  | 'booking_calendar_id'
  | 'sync_source_key'
  | 'duration_minutes'
  | 'buffer_minutes'
  | 'min_notice_minutes'
> {
  booking_enabled: boolean
  /** The weekdays on which guests can book meetings. 0 is Sunday. */
  weekdays: number[]
  times: string[]
}

/**
 * Returns the editable values of the saved calendar settings. If the saved days or times can't be
 * parsed, they are left empty, so that the user can choose them again.
 */
export const buildCalendarSettingsDraft = (settings: StoredSettings): SettingsDraft => ({
  default_calendar_id: settings.default_calendar_id,
  booking_calendar_id: settings.booking_calendar_id,
  sync_source_key: settings.sync_source_key,
  duration_minutes: settings.duration_minutes,
  buffer_minutes: settings.buffer_minutes,
  min_notice_minutes: settings.min_notice_minutes,
  booking_enabled: settings.booking_enabled,
  weekdays: jsonText(list(number))(settings.weekdays_json),
  times: jsonText(list(text))(settings.times_json),
})

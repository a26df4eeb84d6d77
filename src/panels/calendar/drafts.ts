import { addDaysToIsoDate, toZonedDateTimeLocal } from '../../lib/timeZones.ts'
import {
  getEditableCalendars,
  type CalendarEventDraft,
  type CalendarWorkspace,
} from './calendarRecords.ts'
import type { CalendarEvent } from './events.ts'
import { getDefaultSeriesEnd } from './eventTimes.ts'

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
  const defaultCalendar =
    projectId === null
      ? calendars.find(({ id }) => id === workspace.settings.default_calendar_id)
      : undefined
  const calendarForNewEvent = defaultCalendar ?? calendars[0]
  if (!calendarForNewEvent) return null
  const dayAndHour = `${day}T${String(hour).padStart(2, '0')}`
  return {
    calendar_id: calendarForNewEvent.id,
    title: '',
    start: `${dayAndHour}:00`,
    end: `${dayAndHour}:30`,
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

/**
 * Returns the default time of a reminder: 15 minutes before the event starts, in the calendar's
 * time zone.
 */
export function getDefaultReminderTime({ start, isAllDay }: CalendarEvent, zone: string): string {
  if (isAllDay) return `${addDaysToIsoDate(start, -1)}T23:45`
  return toZonedDateTimeLocal(new Date(Date.parse(start) - 15 * 60_000), zone)
}

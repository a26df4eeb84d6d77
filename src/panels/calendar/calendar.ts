import { createHttpClient, type Query } from '../../lib/http.ts'
import { flag, id, list, object, text, toObjectOrEmpty } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import {
  readBooking,
  readCoverage,
  readReport,
  readSource,
  readWorkspace,
  type CalendarData,
  type CalendarEventDraft,
  type CalendarSource,
  type CalendarWindow,
  type DraftIdentity,
  type MeetingBooking,
  type NewCalendar,
} from './calendarRecords.ts'
import { readEvents, type CalendarEvent } from './events.ts'

/**
 * Sends requests to the calendar's endpoints. Exported for requests that are defined in other
 * files.
 */
export const calendarRequest = createHttpClient({
  base: '/api/calendar-workspace',
  errorMessageSources: ['message'],
  fallbackMessage: 'Calendar could not complete this request.',
  sendsXhrHeader: true,
})

export const loadCalendarsAndSettings = (signal?: AbortSignal) =>
  calendarRequest('', { signal, read: readWorkspace })

export async function loadCalendarEvents(
  { from, to, projectId }: CalendarWindow,
  shouldSkipCache: boolean,
  signal: AbortSignal,
): Promise<CalendarData> {
  const query: Query = {
    from: `${from}T00:00:00`,
    to: `${to}T00:00:00`,
    fresh: shouldSkipCache ? 1 : 0,
    project_id: projectId,
  }
  const [workspace, answer] = await Promise.all([
    loadCalendarsAndSettings(signal),
    calendarRequest('/events', {
      query,
      signal,
      // Don't parse the events yet: their days depend on the time zone, which is in the other
      // response.
      read: object({ events: list(toObjectOrEmpty), coverage: list(readCoverage), complete: flag }),
    }),
  ])
  return {
    workspace,
    events: readEvents(workspace.timezone)(answer.events),
    coverage: answer.coverage,
    complete: answer.complete,
  }
}

/**
 * Creates an event, or changes an existing one. The draft's `request_key` prevents a repeated
 * request from creating a second event.
 */
export const saveCalendarEvent = (draft: CalendarEventDraft & DraftIdentity) =>
  draft.id === undefined
    ? calendarRequest('/events', { method: 'POST', json: draft })
    : calendarRequest(path`/events/${draft.id}`, { method: 'PUT', json: draft })

/**
 * Cancels an event. For a repeating event, cancels one occurrence, or the whole series if
 * `occurrenceId` is omitted.
 */
export const cancelCalendarEvent = (
  { id, revision }: Pick<CalendarEvent, 'id' | 'revision'>,
  occurrenceId?: string,
) =>
  calendarRequest(path`/events/${id}`, {
    method: 'DELETE',
    json: { revision, ...(occurrenceId !== undefined && { occurrence: occurrenceId }) },
  })

export const checkCalendarConflicts = (draft: CalendarEventDraft & DraftIdentity) =>
  calendarRequest('/conflicts', { method: 'POST', json: draft, read: readReport })

const readSources = object({
  sources: list(readSource),
  errors: list(object({ name: text, message: text })),
})

export const loadCalendarSources = (shouldSkipCache: boolean, signal?: AbortSignal) =>
  calendarRequest('/sources', {
    query: shouldSkipCache ? { fresh: 1 } : {},
    signal,
    read: readSources,
  })

export const saveCalendarSources = (sources: CalendarSource[]) =>
  calendarRequest('/sources', {
    method: 'PUT',
    json: {
      choices: sources.map(({ source_key, visible, conflicts }) => ({
        source_key,
        visible,
        conflicts,
      })),
    },
  })

/**
 * Creates a calendar with the caller's `request_key`, which prevents a repeated request from
 * creating a second one. `createCalendar` generates this key itself, but discards it once the
 * calendar exists. Use this function if a later step, such as selecting the calendar, can fail and
 * is then retried together with this one.
 */
export const createCalendarWithRequestKey = (
  calendar: Partial<NewCalendar> & { request_key: string },
) =>
  calendarRequest('/calendars', {
    read: object({ id }),
    method: 'POST',
    json: calendar,
    errorMessageSources: ['message', 'error'],
  })

const idempotentRequest = createIdempotentClient(calendarRequest, 'request_key')

export const createCalendar = (json: Partial<NewCalendar>) =>
  idempotentRequest.create('/calendars', {
    json,
    errorMessageSources: ['message', 'error'],
    // Only read the id of Quorvin's own calendars, because the ids of other providers aren't
    // numbers.
    read: json.provider === 'qv' ? object({ id }) : toObjectOrEmpty,
  })

export const saveCalendarSettings = (settings: object) =>
  calendarRequest('/settings', { method: 'PUT', json: settings })

export async function loadMeetingBookings(signal: AbortSignal) {
  const { bookings } = await calendarRequest('/bookings', {
    signal,
    read: object({ bookings: list(readBooking) }),
  })
  return bookings
}

export const retryOrCancelBooking = (
  { id, revision }: Pick<MeetingBooking, 'id' | 'revision'>,
  action: 'retry' | 'cancel',
) =>
  calendarRequest(path`/bookings/${id}`, {
    method: 'POST',
    json: { action, revision },
    treats404AsSuccess: action === 'cancel',
  })

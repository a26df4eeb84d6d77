import { createHttpClient, type Query } from '../../lib/http.ts'
import {
  anyId,
  readAnyValue,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { readEvents, type CalendarEvent } from './events.ts'
import { getValidTimeZone } from '../../lib/timeZones.ts'

export type CalendarKind = 'personal' | 'work' | 'company' | 'goal' | 'plan' | 'project'

const readCalendar = object({
  id,
  name: text,
  /** Whether the user can add events to this calendar. */
  can_edit: flag,
  project_id: optional(id),
})

/**
 * The fields of a project, goal or plan to which an event can be linked. Some of these records have
 * a title, others a name.
 */
const LINKABLE = { id: anyId, name: text, title: text }
const readLinkable = object(LINKABLE)
export type Linkable = Read<typeof readLinkable>

const readConnection = object({ uuid: textId, provider: text, label: text, email_address: text })
export type CalendarConnection = Read<typeof readConnection>

/**
 * Reads the user's calendar settings. They are saved as a whole, including fields that the app
 * doesn't know.
 */
const readSettings = object({
  default_calendar_id: optional(id),
  booking_enabled: flag,
  booking_calendar_id: optional(id),
  sync_source_key: optional(textId),
  duration_minutes: withDefault(number, 30),
  buffer_minutes: number,
  min_notice_minutes: number,
  weekdays_json: readAnyValue,
  times_json: readAnyValue,
})
export type StoredSettings = Read<typeof readSettings>

export const readWorkspace = object({
  timezone: (zone: unknown) => getValidTimeZone(text(zone)),
  calendars: list(readCalendar),
  settings: readSettings,
  projects: list(object({ ...LINKABLE, can_edit: flag })),
  goals: list(readLinkable),
  plans: list(readLinkable),
  connections: list(readConnection),
  can_manage_company: flag,
  booking_url: text,
})
export type CalendarWorkspace = Read<typeof readWorkspace>

/** Reads whether the events of a calendar are complete and current for the displayed days. */
const readCoverage = object({
  source_key: text,
  name: text,
  complete: flag,
  stale: flag,
  synced_at: optional(text),
  refresh_pending: flag,
  message: text,
  reference: text,
  http_status: text,
})
export type CalendarCoverage = Read<typeof readCoverage>

const readSource = object({
  source_key: textId,
  name: text,
  /**
   * The service that provides the calendar. `local` is a calendar with the dates of other records,
   * such as deadlines.
   */
  provider: text,
  calendar_type: text,
  scope: text,
  visible: flag,
  conflicts: flag,
  can_edit: flag,
  available: flag,
  color: text,
})
export type CalendarSource = Read<typeof readSource>

export interface CalendarEventDraft {
  calendar_id: number
  title: string
  start: string
  end: string
  timezone: string
  all_day: boolean
  busy: boolean
  description: string
  location: string
  /** How often the event repeats. The frequency is `none`, `daily` or `weekly`. */
  recurrence: { frequency: string; until: string }
  link_kind: LinkKind | null
  link_id: string | null
  allow_conflicts: boolean
}

export type LinkKind = 'project' | 'goal' | 'plan'

/**
 * Sent together with the draft of an event: the event to change, if it exists already, and a key
 * that identifies the draft.
 */
export interface DraftIdentity {
  id?: CalendarEvent['id']
  revision?: number
  request_key: string
}

const readReport = object({
  complete: flag,
  conflicts: list(object({ summary: text, calendar: text })),
})
export type ConflictReport = Read<typeof readReport>

export interface NewCalendar {
  name: string
  provider: 'qv' | 'outlook' | 'gmail'
  calendar_type: CalendarKind
  project_id: number | null
  link_id: string | null
  connection_uuid: string
  color: string
  timezone: string
}

const readBooking = object({
  id: anyId,
  title: text,
  /** Start of the meeting in UTC, but without a time zone suffix. */
  starts_at: text,
  status: text,
  sync_state: text,
  notification_state: text,
  manage_url: text,
  revision: number,
})
export type MeetingBooking = Read<typeof readBooking>

/** The range of days whose events are requested. `to` is the day after the last one. */
export interface CalendarWindow {
  from: string
  to: string
  projectId: number | null
}

export interface Calendar {
  workspace: CalendarWorkspace
  events: CalendarEvent[]
  coverage: CalendarCoverage[]
  complete: boolean
}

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
): Promise<Calendar> {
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
 * creating a second one. `createCalendar` generates this key itself.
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

export const getLinkedRecordName = ({ name, title }: Linkable) => name || title

/**
 * Returns the calendars in which the user can save new events. For a project, only its own
 * calendars.
 */
export const getEditableCalendars = ({ calendars }: CalendarWorkspace, projectId: number | null) =>
  calendars.filter(
    ({ can_edit, project_id }) => can_edit && (projectId === null || project_id === projectId),
  )

import {
  anyId,
  flag,
  id,
  list,
  number,
  object,
  optional,
  readAnyValue,
  text,
  textId,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { getValidTimeZone } from '../../lib/timeZones.ts'
import type { CalendarEvent } from './events.ts'

export type CalendarKind = 'personal' | 'work' | 'company' | 'goal' | 'plan' | 'project'

/** Reads a Quorvin calendar. `readSource` also reads calendars of other services. */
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
export const readCoverage = object({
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

/** Reads a calendar whose events can be displayed, such as one of a connected Google account. */
export const readSource = object({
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

export const readReport = object({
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

export const readBooking = object({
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

/** The data that the calendar panel displays. */
export interface CalendarData {
  workspace: CalendarWorkspace
  events: CalendarEvent[]
  coverage: CalendarCoverage[]
  complete: boolean
}

export const getLinkedRecordName = ({ name, title }: Linkable) => name || title

/**
 * Returns the calendars in which the user can save new events. For a project, only its own
 * calendars.
 */
export const getEditableCalendars = ({ calendars }: CalendarWorkspace, projectId: number | null) =>
  calendars.filter(
    ({ can_edit, project_id }) => can_edit && (projectId === null || project_id === projectId),
  )

import { createClient, type Query } from '../../lib/http.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { readEvents, type CalendarEvent } from './events.ts'
import { knownZone } from '../../lib/zones.ts'

export type CalendarKind = 'personal' | 'work' | 'company' | 'goal' | 'plan' | 'project'

export interface WorkspaceCalendar {
  id: number
  name: string
  /** New events may be saved there. */
  can_edit: boolean
  project_id: number | null
}

/** A goal or plan: some have a title, some a name. */
export interface Linkable {
  id: number | string
  name?: string
  title?: string
}

export interface CalendarConnection {
  uuid: string
  provider: 'outlook' | 'gmail'
  label?: string | null
  email_address?: string | null
}

export interface CalendarWorkspace {
  timezone: string
  calendars: WorkspaceCalendar[]
  settings: StoredSettings
  projects: (Linkable & { can_edit: boolean })[]
  goals: Linkable[]
  plans: Linkable[]
  connections: CalendarConnection[]
  can_manage_company: boolean
  booking_url: string
}

/** How the service keeps them, along with fields that only it knows. */
export interface StoredSettings {
  default_calendar_id: number | null
  booking_enabled: unknown
  booking_calendar_id: number | null
  sync_source_key: string | null
  duration_minutes: number
  buffer_minutes: number
  min_notice_minutes: number
  weekdays_json: string
  times_json: string
}

/** How much is known of one source in the days that are shown. */
export interface CalendarCoverage {
  source_key: string
  name: string
  complete: boolean
  stale: boolean
  synced_at: string | null
  refresh_pending: boolean
  message: string
  reference: string
  http_status: number | string | null
}

export interface CalendarSource {
  source_key: string
  name: string
  /** `local` are the dates of other records. */
  provider: string
  calendar_type?: string
  scope?: string
  visible: boolean
  conflicts: boolean
  can_edit: boolean
  available: boolean
  color: string
}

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
  recurrence: { frequency: 'none' | 'daily' | 'weekly'; until: string }
  link_kind: LinkKind | null
  link_id: string | null
  allow_conflicts: boolean
}

export type LinkKind = 'project' | 'goal' | 'plan'

/** What an editor sends beside the draft: the event that it changes, and its own identity. */
export interface DraftIdentity {
  id?: CalendarEvent['id']
  revision?: number
  request_key: string
}

export interface ConflictReport {
  complete: boolean
  conflicts: { summary: string; calendar: string }[]
}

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

export interface MeetingBooking {
  id: number | string
  title: string
  /** UTC, without saying so. */
  starts_at: string
  status: string
  sync_state: string
  notification_state: string
  manage_url: string | null
  revision: number
}

/** The days that are asked for: up to, but without, `to`. */
export interface CalendarWindow {
  from: string
  to: string
  projectId: number | null
}

export interface Calendar {
  workspace: CalendarWorkspace
  zone: string
  events: CalendarEvent[]
  coverage: CalendarCoverage[]
  complete: boolean
}

const request = createClient({
  base: '/api/calendar-workspace',
  errors: ['message'],
  fallback: 'Calendar could not complete this request.',
  xhr: true,
})

/** The calendar's requests for those who also read `error`. */
export const calendarRequest = request

export async function loadWorkspace(signal?: AbortSignal): Promise<CalendarWorkspace> {
  const answer = await request<Partial<CalendarWorkspace>>('', { signal })
  return {
    calendars: [],
    projects: [],
    goals: [],
    plans: [],
    connections: [],
    can_manage_company: false,
    booking_url: '',
    ...answer,
    settings: { ...NO_SETTINGS, ...answer.settings },
    timezone: knownZone(answer.timezone),
  }
}

export async function loadCalendar(
  { from, to, projectId }: CalendarWindow,
  isFresh: boolean,
  signal: AbortSignal,
): Promise<Calendar> {
  const query: Query = {
    from: `${from}T00:00:00`,
    to: `${to}T00:00:00`,
    fresh: isFresh ? 1 : 0,
    project_id: projectId,
  }
  const [workspace, answer] = await Promise.all([
    loadWorkspace(signal),
    request<Partial<Omit<Calendar, 'events'>> & { events?: unknown }>('/events', { query, signal }),
  ])
  return {
    workspace,
    zone: workspace.timezone,
    events: readEvents(answer.events, workspace.timezone),
    coverage: answer.coverage ?? [],
    complete: answer.complete === true,
  }
}

/** Under the key of its editor, a save that is repeated makes no second event. */
export const saveEvent = (draft: CalendarEventDraft & DraftIdentity) =>
  draft.id === undefined
    ? request('/events', { method: 'POST', json: draft })
    : request(path`/events/${draft.id}`, { method: 'PUT', json: draft })

/** One occurrence of a series, or all there is. */
export const cancelEvent = (
  { id, revision }: Pick<CalendarEvent, 'id' | 'revision'>,
  occurrence?: string,
) =>
  request(path`/events/${id}`, {
    method: 'DELETE',
    json: { revision, ...(occurrence !== undefined && { occurrence }) },
  })

export async function checkConflicts(
  draft: CalendarEventDraft & DraftIdentity,
): Promise<ConflictReport> {
  const { complete, conflicts = [] } = await request<Partial<ConflictReport>>('/conflicts', {
    method: 'POST',
    json: draft,
  })
  return { complete: complete === true, conflicts }
}

export interface SourceList {
  sources: CalendarSource[]
  errors: { name: string; message: string }[]
}

export async function loadSources(isFresh: boolean, signal?: AbortSignal): Promise<SourceList> {
  const query = isFresh ? { fresh: 1 } : {}
  const answer = await request<Partial<SourceList>>('/sources', { query, signal })
  return { sources: answer.sources ?? [], errors: answer.errors ?? [] }
}

export const saveSources = (sources: CalendarSource[]) =>
  request('/sources', {
    method: 'PUT',
    json: {
      choices: sources.map(({ source_key, visible, conflicts }) => ({
        source_key,
        visible: Boolean(visible),
        conflicts: Boolean(conflicts),
      })),
    },
  })

/** With a key of its own it is the same calendar, whatever became of the last request. */
export const createCalendar = (calendar: Partial<NewCalendar> & { request_key: string }) =>
  request<{ id: number }>('/calendars', {
    method: 'POST',
    json: calendar,
    errors: ['message', 'error'],
  })

const once = createOnce(request, 'request_key')

export const addCalendar = (json: Partial<NewCalendar>) =>
  once('/calendars', { json, errors: ['message', 'error'] })

export const saveSettings = (settings: object) =>
  request('/settings', { method: 'PUT', json: settings })

export async function loadBookings(signal: AbortSignal): Promise<MeetingBooking[]> {
  const { bookings } = await request<{ bookings?: MeetingBooking[] }>('/bookings', { signal })
  return bookings ?? []
}

export const changeBooking = (
  { id, revision }: Pick<MeetingBooking, 'id' | 'revision'>,
  action: 'retry' | 'cancel',
) =>
  request(path`/bookings/${id}`, {
    method: 'POST',
    json: { action, revision },
    goneIsDone: action === 'cancel',
  })

const NO_SETTINGS: StoredSettings = {
  default_calendar_id: null,
  booking_enabled: false,
  booking_calendar_id: null,
  sync_source_key: null,
  duration_minutes: 30,
  buffer_minutes: 0,
  min_notice_minutes: 0,
  weekdays_json: '[]',
  times_json: '[]',
}

export const nameOf = ({ name, title }: Linkable) => name || title || ''

/** New events can be saved there. */
export const editableCalendars = ({ calendars }: CalendarWorkspace, projectId: number | null) =>
  calendars.filter(
    ({ can_edit, project_id }) => can_edit && (projectId === null || project_id === projectId),
  )

import { parseServiceTime } from '../../lib/time.ts'
import { addDaysToIsoDate, isIsoDate, knownZone, zonedDateKey } from '../../lib/zones.ts'
import { textOf } from '../../lib/read.ts'
import type { LinkKind } from './calendar.ts'

export interface CalendarEvent {
  id: number | string
  /** Of this entry: each occurrence of a series has its own. */
  key: string
  revision: number
  occurrence: string | null
  summary: string
  /** An instant, or for a whole day its date; `end` is then the day after the last. */
  start: string
  end: string
  /** The same for the first occurrence of its series. */
  series_start: string | null
  series_end: string | null
  isAllDay: boolean
  busy: boolean
  timezone: string
  calendar_id: number | string | null
  calendar_name: string
  source_key: string
  provider: string
  color: string
  scope: string
  project_id: number | null
  location: string
  description: string
  recurrence: { frequency: 'daily' | 'weekly'; until: string } | null
  link_kind: LinkKind | null
  link_id: string | null
  can_edit: boolean
  webLink: string | null
  booking_id: number | string | null
  /** The days of the calendar that it falls on, worked out once: formatting dates is slow. */
  firstDay: string
  lastDay: string
  /** When it begins, in ms; a whole day at its own midnight. */
  at: number
}

type Sent = Partial<Record<keyof CalendarEvent, unknown>>

const LINK_KINDS: LinkKind[] = ['project', 'goal', 'plan']

/** The events in the order of all views. One whose times can't be read is left out. */
export function readEvents(list: unknown, zone: string): CalendarEvent[] {
  if (!Array.isArray(list)) return []
  return list
    .flatMap((sent: Sent | null) => (sent && readEvent(sent, zone)) ?? [])
    .toSorted(inOrder)
}

function readEvent(sent: Sent, zone: string): CalendarEvent | null {
  const isAllDay = Boolean(sent.isAllDay)
  const start = readTime(sent.start, isAllDay)
  const end = readTime(sent.end, isAllDay)
  if (!start || !end) return null
  const link_kind = LINK_KINDS.find((kind) => kind === sent.link_kind) ?? null
  return {
    id: sent.id as CalendarEvent['id'],
    key: textOf(sent.key ?? `${textOf(sent.id)} ${start}`),
    revision: Number(sent.revision ?? 0),
    occurrence: sent.occurrence ? textOf(sent.occurrence) : null,
    summary: textOf(sent.summary) || 'Untitled event',
    start,
    end,
    series_start: readTime(sent.series_start, isAllDay),
    series_end: readTime(sent.series_end, isAllDay),
    isAllDay,
    busy: sent.busy !== false,
    timezone: knownZone(textOf(sent.timezone), zone),
    calendar_id: (sent.calendar_id ?? null) as CalendarEvent['calendar_id'],
    calendar_name: textOf(sent.calendar_name),
    source_key: textOf(sent.source_key),
    provider: textOf(sent.provider),
    color: textOf(sent.color),
    scope: textOf(sent.scope),
    project_id: (sent.project_id ?? null) as number | null,
    location: textOf(sent.location),
    description: textOf(sent.description),
    recurrence: (sent.recurrence ?? null) as CalendarEvent['recurrence'],
    link_kind,
    link_id: link_kind && sent.link_id ? textOf(sent.link_id) : null,
    can_edit: Boolean(sent.can_edit),
    webLink: textOf(sent.webLink) || null,
    booking_id: (sent.booking_id ?? null) as CalendarEvent['booking_id'],
    ...daysOf({ start, end, isAllDay }, zone),
    at: Date.parse(start),
  }
}

/** The first and the last day on which an event falls: never the last before the first. */
export function daysOf(
  { start, end, isAllDay }: Pick<CalendarEvent, 'start' | 'end' | 'isAllDay'>,
  zone: string,
): Pick<CalendarEvent, 'firstDay' | 'lastDay'> {
  const firstDay = isAllDay ? start : zonedDateKey(new Date(start), zone)
  const lastDay = isAllDay
    ? addDaysToIsoDate(end, -1)
    : zonedDateKey(new Date(Date.parse(end) - 1), zone)
  return { firstDay, lastDay: lastDay < firstDay ? firstDay : lastDay }
}

/** Whole days first, then by the time at which they begin. */
export const inOrder = (a: CalendarEvent, b: CalendarEvent): number =>
  Number(b.isAllDay) - Number(a.isAllDay) ||
  a.at - b.at ||
  a.summary.localeCompare(b.summary) ||
  a.key.localeCompare(b.key)

/** The events of each of these days, in their order. */
export const eventsByDay = (events: readonly CalendarEvent[], days: readonly string[]) =>
  new Map(
    days.map((day) => [
      day,
      events.filter(({ firstDay, lastDay }) => firstDay <= day && day <= lastDay),
    ]),
  )

export type EventFilter = 'all' | LinkKind

/** What the search and the filter leave of the days that are shown. */
export function findEvents(
  events: readonly CalendarEvent[],
  search: string,
  filter: EventFilter,
): CalendarEvent[] {
  const words = search.trim().toLowerCase()
  return events.filter(
    ({ link_kind, scope, summary, calendar_name, location }) =>
      (filter === 'all' || link_kind === filter || (filter === 'project' && scope === 'project')) &&
      `${summary} ${calendar_name} ${location}`.toLowerCase().includes(words),
  )
}

/** A whole day is its date, whatever stands behind that; an instant without a zone is UTC. */
function readTime(sent: unknown, isAllDay: boolean): string | null {
  if (!isAllDay) return parseServiceTime(sent)?.toISOString() ?? null
  const date = textOf(sent).slice(0, 10)
  return isIsoDate(date) ? date : null
}

import {
  anyId,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  toTextOrEmpty,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { createSearchMatcher } from '../../lib/text.ts'
import { parseTimeFromService } from '../../lib/time.ts'
import { addDaysToIsoDate, isIsoDate, getValidTimeZone, zonedDateKey } from '../../lib/timeZones.ts'
import type { LinkKind } from './calendarRecords.ts'

const readStoredEvent = object({
  /** Identifies the event in its calendar. All occurrences of a series have the same id. */
  id: anyId,
  /**
   * Identifies the displayed event. Each occurrence of a series has its own key. It changes when the
   * event is moved to another day or calendar.
   */
  key: text,
  revision: number,
  /** Identifies an occurrence within its series. Null if the event doesn't repeat. */
  occurrence: optional(textId),
  summary: (title: unknown) => text(title) || 'Untitled event',
  isAllDay: flag,
  busy: withDefault(flag, true),
  timezone: text,
  calendar_id: optional(anyId),
  calendar_name: text,
  source_key: text,
  provider: text,
  color: text,
  scope: text,
  project_id: optional(id),
  location: text,
  description: text,
  recurrence: optional(object({ frequency: text, until: text })),
  link_kind: optional(oneOf('project', 'goal', 'plan')),
  link_id: optional(textId),
  can_edit: flag,
  webLink: text,
  booking_id: optional(anyId),
})

/**
 * Creates a reader for an event. The reader returns undefined if the event's times can't be parsed.
 */
const createCalendarEventReader = (zone: string) => (value: unknown) => {
  const event = readStoredEvent(value)
  if (!event) return undefined
  // The format of the times depends on `isAllDay`, so they are read separately.
  const rawEvent = toObjectOrEmpty(value)
  const getEventTime = (fieldName: string) => readEventTime(rawEvent[fieldName], event.isAllDay)
  const [start, end] = [getEventTime('start'), getEventTime('end')]
  if (!start || !end) return undefined
  return {
    ...event,
    key: event.key || `${event.id} ${start}`,
    /**
     * Start of the event as an ISO timestamp. An all-day event only has dates, and its `end` is the
     * day after the last one.
     */
    start,
    end,
    /**
     * Start and end of the first occurrence, if the event is a part of a series. In the same format
     * as `start`.
     */
    series_start: getEventTime('series_start'),
    series_end: getEventTime('series_end'),
    timezone: getValidTimeZone(event.timezone, zone),
    link_id: event.link_kind && event.link_id,
    /**
     * The first and last day on which the calendar displays the event. Computed once, because
     * formatting dates is slow.
     */
    ...getFirstAndLastEventDay({ start, end, isAllDay: event.isAllDay }, zone),
    /**
     * Start of the event as a timestamp in milliseconds, for sorting. All-day events start at
     * midnight.
     */
    startMs: Date.parse(start),
  }
}
export type CalendarEvent = Read<ReturnType<typeof createCalendarEventReader>>

/**
 * Reads the start or end of an event. Returns an ISO timestamp or, for an all-day event, only the
 * date. Times without a time zone are in UTC. Returns null for an invalid time.
 */
function readEventTime(rawTime: unknown, isAllDay: boolean): string | null {
  if (!isAllDay) return parseTimeFromService(rawTime)?.toISOString() ?? null
  const date = toTextOrEmpty(rawTime).slice(0, 10)
  return isIsoDate(date) ? date : null
}

/**
 * Returns a function that reads the events of a response and sorts them for display. `zone` is the
 * time zone in which the calendar displays them.
 */
export const readEvents =
  (zone: string) =>
  (response: unknown): CalendarEvent[] =>
    list(createCalendarEventReader(zone))(response).toSorted(compareEventsForSorting)

interface Times {
  start: string
  end: string
  isAllDay: boolean
}

/**
 * Returns the first and last day of an event in the given time zone. The last day is never before
 * the first.
 */
function getFirstAndLastEventDay(
  { start, end, isAllDay }: Times,
  zone: string,
): { firstDay: string; lastDay: string } {
  const firstDay = isAllDay ? start : zonedDateKey(new Date(start), zone)
  // An event that ends at midnight isn't displayed on the next day.
  const lastDay = isAllDay
    ? addDaysToIsoDate(end, -1)
    : zonedDateKey(new Date(Date.parse(end) - 1), zone)
  return { firstDay, lastDay: lastDay < firstDay ? firstDay : lastDay }
}

/** Sorts events: all-day events come first, and the others are sorted by start time. */
const compareEventsForSorting = (a: CalendarEvent, b: CalendarEvent): number =>
  Number(b.isAllDay) - Number(a.isAllDay) ||
  a.startMs - b.startMs ||
  a.summary.localeCompare(b.summary) ||
  a.key.localeCompare(b.key)

/**
 * Groups the events by day and keeps their order. An event over several days is listed on each of
 * them.
 */
export const groupEventsByDay = (events: readonly CalendarEvent[], days: readonly string[]) =>
  new Map(
    days.map((day) => [
      day,
      events.filter(({ firstDay, lastDay }) => firstDay <= day && day <= lastDay),
    ]),
  )

export type EventFilter = 'all' | LinkKind

/** Returns the events that match the search and the selected filter. */
export function filterCalendarEvents(
  events: readonly CalendarEvent[],
  search: string,
  filter: EventFilter,
): CalendarEvent[] {
  const matchesSearch = createSearchMatcher(search)
  const matchesFilter = ({ link_kind, scope }: CalendarEvent) =>
    filter === 'all' || link_kind === filter || (filter === 'project' && scope === 'project')
  return events.filter(
    (event) =>
      matchesFilter(event) && matchesSearch(event.summary, event.calendar_name, event.location),
  )
}

/**
 * Finds the current version of this event after the calendar has reloaded. For a series, this may be
 * another occurrence, which is enough for editing or canceling the whole series. Returns `event`
 * itself if it no longer exists.
 */
export function findEventOrOtherOccurrence(
  loadedEvents: readonly CalendarEvent[],
  event: CalendarEvent,
): CalendarEvent {
  const sameKey = loadedEvents.find(({ key }) => key === event.key)
  if (sameKey) return sameKey
  // An event that was moved has a new key, so find it by its id. For a series, this can be another
  // occurrence. Only the ids of Quorvin's own events are unique.
  if (!isQuorvinEvent(event)) return event
  return loadedEvents.find((other) => isQuorvinEvent(other) && other.id === event.id) ?? event
}

/**
 * Like `findEventOrOtherOccurrence`, but returns `event` itself instead of another occurrence.
 */
export function findSameOccurrence(
  loadedEvents: readonly CalendarEvent[],
  event: CalendarEvent,
): CalendarEvent {
  const foundEvent = findEventOrOtherOccurrence(loadedEvents, event)
  const isOtherOccurrence =
    event.occurrence && foundEvent.occurrence && foundEvent.occurrence !== event.occurrence
  return isOtherOccurrence ? event : foundEvent
}

const isQuorvinEvent = ({ provider }: CalendarEvent) => provider === 'qv'

import { zonedDateParts } from '../../lib/timeZones.ts'
import type { CalendarEvent } from './events.ts'

/**
 * Position of an event within its day. `start` and `end` are in minutes after midnight. Events at
 * the same time are displayed next to each other: `columns` is the number of columns that they
 * need, and `column` is the index of the event's own column.
 */
export interface PlacedEvent {
  event: CalendarEvent
  start: number
  end: number
  column: number
  columns: number
}

const MINUTES_PER_DAY = 1440
/**
 * Minutes that even the shortest event occupies in its column, so that the next event doesn't cover
 * it.
 */
const MIN_MINUTES = 25

/** Arranges the timed events of a day in columns, so that they don't cover each other. */
export function layoutTimedEvents(
  events: readonly CalendarEvent[],
  day: string,
  zone: string,
): PlacedEvent[] {
  const placed = events
    .filter(({ isAllDay }) => !isAllDay)
    .map((event) => ({ event, ...getEventMinuteRange(event, day, zone), column: 0, columns: 1 }))
    .toSorted(
      (a, b) => a.start - b.start || b.end - a.end || a.event.key.localeCompare(b.event.key),
    )

  let cluster: PlacedEvent[] = []
  /** For each column, when its last event ends, in minutes after midnight. */
  let columnEnds: number[] = []
  const finishEventCluster = () => {
    for (const entry of cluster) entry.columns = columnEnds.length
    cluster = []
    columnEnds = []
  }
  for (const entry of placed) {
    if (entry.start >= Math.max(...columnEnds)) finishEventCluster()
    const freeColumn = columnEnds.findIndex((end) => end <= entry.start)
    entry.column = freeColumn < 0 ? columnEnds.length : freeColumn
    columnEnds[entry.column] = Math.max(entry.end, entry.start + MIN_MINUTES)
    cluster.push(entry)
  }
  finishEventCluster()
  return placed
}

function getEventMinuteRange({ start, end, firstDay }: CalendarEvent, day: string, zone: string) {
  const from = firstDay < day ? 0 : getDayAndMinute(new Date(start), zone).minute
  const until = getDayAndMinute(new Date(end), zone)
  const to = until.day > day ? MINUTES_PER_DAY : until.minute
  if (to > from) return { start: from, end: to }
  // The end isn't after the start: the event has no length, or it's in the hour that occurs twice
  // when daylight saving time ends. Use its actual duration, but at least a minute.
  const length = Math.max(1, (Date.parse(end) - Date.parse(start)) / 60_000)
  return { start: from, end: Math.min(MINUTES_PER_DAY, from + length) }
}

function getDayAndMinute(instant: Date, zone: string) {
  const { year, month, day, hour, minute } = zonedDateParts(instant, zone)
  return { day: `${year}-${month}-${day}`, minute: Number(hour) * 60 + Number(minute) }
}

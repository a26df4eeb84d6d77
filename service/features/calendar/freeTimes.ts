/*
 * Finds gaps between busy events on weekdays by moving a start point through each day's sorted
 * events and keeping gaps of at least 30 minutes.
 */
import { addDaysToIsoDate, getNoonInUtc } from '../../../src/lib/timeZones.ts'
import type { Span } from '../../assistant/spans.ts'
import type { World } from '../../world/world.ts'
import calendarWorkspace from './calendarWorkspace.ts'

/** A time span, in milliseconds since 1970. */
export interface TimeRange {
  from: number
  to: number
}

const WORKING_HOURS = ['08:00', '17:00']
const MIN_MS = 30 * 60_000

/** Returns the times at which the user is free, within the working hours of a range of days. */
export function findFreeWorkingHours(world: World, { from, to }: Span): TimeRange[] {
  const { getVisibleEvents } = world.use(calendarWorkspace)
  const free: TimeRange[] = []
  for (let day = from; day <= to; day = addDaysToIsoDate(day, 1)) {
    if ([0, 6].includes(getNoonInUtc(day).getUTCDay())) continue
    const [opens = 0, closes = 0] = WORKING_HOURS.map((time) => Date.parse(`${day}T${time}`))
    const busy = getVisibleEvents({ from: opens, to: closes })
      .filter(({ busy }) => busy)
      .toSorted((a, b) => a.from - b.from)
    // Past time is never offered: at 10:10 UTC, today's search begins at 10:30. After closing, the
    // gaps turn negative and nothing is added.
    let begin = Math.max(opens, Math.ceil(Date.now() / MIN_MS) * MIN_MS)
    // The empty event at closing time makes the loop also check the gap after the last event.
    for (const event of [...busy, { from: closes, to: closes }]) {
      if (event.from - begin >= MIN_MS) free.push({ from: begin, to: event.from })
      // A long event can outlast a later one, so the start point must never move back.
      begin = Math.max(begin, event.to)
    }
  }
  return free
}

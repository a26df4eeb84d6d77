import type { CSSProperties } from 'react'
import { formatDate } from '../../lib/time.ts'
import { noonOf, zonedDateParts } from '../../lib/zones.ts'
import type { CalendarEvent } from './events.ts'

const day = (date: string, options: Intl.DateTimeFormatOptions) =>
  formatDate(noonOf(date), { ...options, timeZone: 'UTC' })

/** "Monday, January 5" */
export const longDay = (date: string) =>
  day(date, { weekday: 'long', month: 'long', day: 'numeric' })

/** "Mon, Jan 5" */
export const shortDay = (date: string) =>
  day(date, { weekday: 'short', month: 'short', day: 'numeric' })

export const weekdayName = (date: string, weekday: 'short' | 'long' = 'short') =>
  day(date, { weekday })

/** "January 2026" */
export const monthName = (date: string) => day(date, { month: 'long', year: 'numeric' })

/** "9 AM" */
export const hourName = (hour: number) =>
  formatDate(new Date(Date.UTC(2026, 0, 1, hour)), { hour: 'numeric', timeZone: 'UTC' })

const clock = (instant: string, timeZone: string) =>
  formatDate(new Date(instant), { hour: 'numeric', minute: '2-digit', timeZone })

/** "9 AM" or "9:30 AM"; nothing for a whole day, and "until 2:00 AM" on the last of several. */
export function startTime(event: CalendarEvent, zone: string, date: string): string {
  if (event.isAllDay) return ''
  if (date > event.firstDay) return timeText(event, zone, date)
  const start = new Date(event.start)
  const isFullHour = zonedDateParts(start, zone).minute === '00'
  return isFullHour
    ? formatDate(start, { hour: 'numeric', timeZone: zone })
    : clock(event.start, zone)
}

/** "9:00 AM – 10:30 AM", or "All day". Of an event over several days it says what holds on this one. */
export function timeText(event: CalendarEvent, zone: string, date: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (isAllDay) return 'All day'
  if (firstDay === lastDay) return `${clock(start, zone)} – ${clock(end, zone)}`
  if (date <= firstDay) return `from ${clock(start, zone)}`
  return date >= lastDay ? `until ${clock(end, zone)}` : 'All day'
}

/** "Mon, Jan 5 · 9:00 AM – 10:30 AM", with both dates where there are two. */
export function whenText(event: CalendarEvent, zone: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (firstDay === lastDay) return `${shortDay(firstDay)} · ${timeText(event, zone, firstDay)}`
  if (isAllDay) return `${shortDay(firstDay)} – ${shortDay(lastDay)} · All day`
  return `${shortDay(firstDay)}, ${clock(start, zone)} – ${shortDay(lastDay)}, ${clock(end, zone)}`
}

/** All that a small block of the calendar has no room for. */
export const eventLabel = (event: CalendarEvent, zone: string, date: string) =>
  `${event.summary}, ${timeText(event, zone, date)}, ${event.calendar_name}${event.busy ? '' : ', Free'}`

/** Its own colour, or one that belongs to its key for good. */
export function calendarSourceColor({
  provider,
  color,
  source_key,
}: Pick<CalendarEvent, 'provider' | 'color' | 'source_key'>): string {
  if (provider === 'qv' && /^#[\da-f]{3,8}$/i.test(color)) return color
  let hash = 2_166_136_261
  for (const character of source_key)
    hash = Math.imul(hash ^ character.charCodeAt(0), 16_777_619) >>> 0
  return `hsl(${hash % 360} 65% 38%)`
}

/** Its colour for the style sheet. It marks dots, edges and tints: it fits no theme as text. */
export const eventColor = (source: Parameters<typeof calendarSourceColor>[0]) =>
  ({ '--event-color': calendarSourceColor(source) }) as CSSProperties

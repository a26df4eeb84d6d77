import type { CSSProperties } from 'react'
import { formatDate } from '../../lib/time.ts'
import { getNoonUtc, zonedDateParts } from '../../lib/timeZones.ts'
import type { CalendarEvent } from './events.ts'

const formatDayWith = (date: string, options: Intl.DateTimeFormatOptions) =>
  formatDate(getNoonUtc(date), { ...options, timeZone: 'UTC' })

/** Example: "Monday, January 5" */
export const formatLongDay = (date: string) =>
  formatDayWith(date, { weekday: 'long', month: 'long', day: 'numeric' })

/** Example: "Mon, Jan 5" */
export const formatShortDay = (date: string) =>
  formatDayWith(date, { weekday: 'short', month: 'short', day: 'numeric' })

export const formatWeekday = (date: string, weekday: 'short' | 'long' = 'short') =>
  formatDayWith(date, { weekday })

/** Example: "January 2026" */
export const formatMonth = (date: string) => formatDayWith(date, { month: 'long', year: 'numeric' })

/** Example: "9 AM" */
export const formatHour = (hour: number) =>
  formatDate(new Date(Date.UTC(2026, 0, 1, hour)), { hour: 'numeric', timeZone: 'UTC' })

const formatTime = (instant: string, timeZone: string) =>
  formatDate(new Date(instant), { hour: 'numeric', minute: '2-digit', timeZone })

/**
 * Start time for a small event box: "9 AM" or "9:30 AM". Empty for all-day events, and "until 2:00
 * AM" on the last of several days.
 */
export function startTime(event: CalendarEvent, zone: string, date: string): string {
  if (event.isAllDay) return ''
  if (date > event.firstDay) return formatTimeRange(event, zone, date)
  const start = new Date(event.start)
  const isFullHour = zonedDateParts(start, zone).minute === '00'
  return isFullHour
    ? formatDate(start, { hour: 'numeric', timeZone: zone })
    : formatTime(event.start, zone)
}

/**
 * "9:00 AM – 10:30 AM" or "All day". For an event over several days, only describes the given day,
 * for example "until 2:00 AM".
 */
export function formatTimeRange(event: CalendarEvent, zone: string, date: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (isAllDay) return 'All day'
  if (firstDay === lastDay) return `${formatTime(start, zone)} – ${formatTime(end, zone)}`
  if (date <= firstDay) return `from ${formatTime(start, zone)}`
  return date >= lastDay ? `until ${formatTime(end, zone)}` : 'All day'
}

/** "Mon, Jan 5 · 9:00 AM – 10:30 AM", with both dates if the event ends on another day. */
export function formatDateAndTime(event: CalendarEvent, zone: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (firstDay === lastDay)
    return `${formatShortDay(firstDay)} · ${formatTimeRange(event, zone, firstDay)}`
  if (isAllDay) return `${formatShortDay(firstDay)} – ${formatShortDay(lastDay)} · All day`
  return `${formatShortDay(firstDay)}, ${formatTime(start, zone)} – ${formatShortDay(lastDay)}, ${formatTime(end, zone)}`
}

/** Tooltip and accessible name of an event that is too small to show everything. */
export const getEventLabel = (event: CalendarEvent, zone: string, date: string) =>
  `${event.summary}, ${formatTimeRange(event, zone, date)}, ${event.calendar_name}${event.busy ? '' : ', Free'}`

/**
 * Returns the own color of a Quorvin calendar, or a color that is derived from the calendar's key.
 */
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

/**
 * Returns a style that sets the calendar's color as a CSS variable. Only use the variable for dots,
 * borders and tints, because as a text color it isn't readable in every theme.
 */
export const getColorStyle = (source: Parameters<typeof calendarSourceColor>[0]) =>
  ({ '--event-color': calendarSourceColor(source) }) as CSSProperties

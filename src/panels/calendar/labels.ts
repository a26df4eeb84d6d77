import type { CSSProperties } from 'react'
import { formatDateWithOptions } from '../../lib/time.ts'
import { getNoonInUtc, zonedDateParts } from '../../lib/timeZones.ts'
import type { CalendarEvent } from './events.ts'

const formatDayWithOptions = (date: string, options: Intl.DateTimeFormatOptions) =>
  formatDateWithOptions(getNoonInUtc(date), { ...options, timeZone: 'UTC' })

/** Formats a date with its weekday, such as "Monday, January 5". */
export const formatWeekdayAndDate = (date: string) =>
  formatDayWithOptions(date, { weekday: 'long', month: 'long', day: 'numeric' })

/** Formats a date with its weekday in a short form, such as "Mon, Jan 5". */
export const formatShortWeekdayAndDate = (date: string) =>
  formatDayWithOptions(date, { weekday: 'short', month: 'short', day: 'numeric' })

export const formatWeekday = (date: string, weekday: 'short' | 'long' = 'short') =>
  formatDayWithOptions(date, { weekday })

/** Formats the month of a date, such as "January 2026". */
export const formatMonthAndYear = (date: string) =>
  formatDayWithOptions(date, { month: 'long', year: 'numeric' })

/** Formats an hour from 0 to 23, such as "9 AM". */
export const formatHour = (hour: number) =>
  formatDateWithOptions(new Date(Date.UTC(2026, 0, 1, hour)), { hour: 'numeric', timeZone: 'UTC' })

const formatTimeInZone = (instant: string, timeZone: string) =>
  formatDateWithOptions(new Date(instant), { hour: 'numeric', minute: '2-digit', timeZone })

/**
 * Returns the start time that a small event box in the calendar shows: "9 AM" or "9:30 AM". Empty
 * for all-day events. On the last day of an event over several days, returns its end: "until 2:00
 * AM".
 */
export function startTime(event: CalendarEvent, zone: string, date: string): string {
  if (event.isAllDay) return ''
  if (date > event.firstDay) return formatEventTimeOnDay(event, zone, date)
  const start = new Date(event.start)
  const isFullHour = zonedDateParts(start, zone).minute === '00'
  return isFullHour
    ? formatDateWithOptions(start, { hour: 'numeric', timeZone: zone })
    : formatTimeInZone(event.start, zone)
}

/**
 * Returns the times of an event, such as "9:00 AM – 10:30 AM" or "All day". For an event over
 * several days, only describes the given day, for example "until 2:00 AM".
 */
export function formatEventTimeOnDay(event: CalendarEvent, zone: string, date: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (isAllDay) return 'All day'
  if (firstDay === lastDay)
    return `${formatTimeInZone(start, zone)} – ${formatTimeInZone(end, zone)}`
  if (date <= firstDay) return `from ${formatTimeInZone(start, zone)}`
  return date >= lastDay ? `until ${formatTimeInZone(end, zone)}` : 'All day'
}

/**
 * Returns the date and times of an event, such as "Mon, Jan 5 · 9:00 AM – 10:30 AM". Includes both
 * dates if the event ends on another day.
 */
export function formatEventDateAndTime(event: CalendarEvent, zone: string): string {
  const { isAllDay, firstDay, lastDay, start, end } = event
  if (firstDay === lastDay)
    return `${formatShortWeekdayAndDate(firstDay)} · ${formatEventTimeOnDay(event, zone, firstDay)}`
  if (isAllDay)
    return `${formatShortWeekdayAndDate(firstDay)} – ${formatShortWeekdayAndDate(lastDay)} · All day`
  return `${formatShortWeekdayAndDate(firstDay)}, ${formatTimeInZone(start, zone)} – ${formatShortWeekdayAndDate(lastDay)}, ${formatTimeInZone(end, zone)}`
}

/**
 * Returns the tooltip and accessible name of an event whose box is too small to show everything.
 */
export const getEventLabel = (event: CalendarEvent, zone: string, date: string) =>
  `${event.summary}, ${formatEventTimeOnDay(event, zone, date)}, ${event.calendar_name}${event.busy ? '' : ', Free'}`

/**
 * Returns the color of a calendar. Quorvin calendars have their own color. For others, it is
 * derived from the calendar's key.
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
 * Returns a style that sets a calendar's color as the CSS variable `--event-color`. Only use the
 * variable for dots, borders and tints, because as a text color it isn't readable in every theme.
 */
export const getCalendarColorStyle = (source: Parameters<typeof calendarSourceColor>[0]) =>
  ({ '--event-color': calendarSourceColor(source) }) as CSSProperties

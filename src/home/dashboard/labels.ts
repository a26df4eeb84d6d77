import { formatDateWithOptions, formatDateTime, parseTimeFromService } from '../../lib/time.ts'

type Timestamp = string | number | null | undefined

const relative = new Intl.RelativeTimeFormat('en', { numeric: 'auto' })

/**
 * Formats a time relative to now, for example "5 minutes ago", "yesterday" or "in 2 days". Returns
 * an empty string if the time is invalid.
 */
export function formatRelativeTime(timestamp: Timestamp, now: Date): string {
  const time = parseTimestamp(timestamp)
  if (!time) return ''
  const minutes = Math.round((time.getTime() - now.getTime()) / 60_000)
  const hours = Math.round(minutes / 60)
  if (Math.abs(minutes) < 60) return relative.format(minutes, 'minute')
  if (Math.abs(hours) < 48) return relative.format(hours, 'hour')
  return relative.format(Math.round(hours / 24), 'day')
}

/** Formats a time like "Jan 5, 3:07 PM". */
export const formatShortTime = (timestamp: Timestamp): string =>
  formatDateTime(timestamp, { year: false })

/**
 * Formats the time of an appointment like "Jan 5, 3:07 PM". Appointments are stored in the
 * company's own time zone, and some only have a date.
 */
export const formatAppointmentDateTime = (timestamp: Timestamp): string =>
  formatDateTime(timestamp, { year: false, ifNoZone: 'local' })

/** Formats a time like "3:07 PM". */
export function formatTimeOfDay(timestamp: Timestamp): string {
  const time = parseTimestamp(timestamp)
  return time ? formatDateWithOptions(time, { hour: 'numeric', minute: '2-digit' }) : ''
}

/** Joins the texts with " · ", without empty ones. */
export const joinWithMiddleDots = (
  ...texts: (string | number | null | undefined | false)[]
): string => texts.filter(Boolean).join(' · ')

/**
 * Puts a name before a text, for example "Joan Milton: Water over the loading door". Returns only
 * the name if the text is empty.
 */
export const prefixWithName = (name: string, text: string): string =>
  [name, text].filter(Boolean).join(': ')

/** Replaces underscores with spaces: the service's "meal_plan" becomes "meal plan". */
export const replaceUnderscores = (key: string): string => key.replaceAll('_', ' ')

const parseTimestamp = (timestamp: Timestamp) =>
  typeof timestamp === 'number' ? new Date(timestamp) : parseTimeFromService(timestamp)

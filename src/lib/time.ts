import { knownZone } from './zones.ts'

const ZONE = /(?:z|[+-]\d{2}:?\d{2})$/i
const DATE_ONLY = /^\d{4}-\d{2}-\d{2}$/

/**
 * Reads a time as the service writes it. Without a zone it is UTC; for the few that are local, pass
 * `ifNoZone: 'local'`. A date alone begins at the reader's midnight. Unreadable gives null.
 */
export function parseServiceTime(
  text: unknown,
  { ifNoZone = 'utc' }: { ifNoZone?: 'utc' | 'local' } = {},
): Date | null {
  if (typeof text !== 'string' || !text.trim()) return null
  let iso = text.trim().replace(' ', 'T')
  if (DATE_ONLY.test(iso)) iso += 'T00:00:00'
  else if (!ZONE.test(iso) && ifNoZone === 'utc') iso += 'Z'
  const date = new Date(iso)
  return Number.isNaN(date.getTime()) ? null : date
}

const two = (value: number) => String(value).padStart(2, '0')

/** The local calendar date, as "2026-12-22". */
export function localDate(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  return `${year}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

/** The same with the time of day, for a `datetime-local` field: "2026-12-22T08:30". */
export function localDateTime(date: Date): string {
  return `${localDate(date)}T${two(date.getHours())}:${two(date.getMinutes())}`
}

/** What a `datetime-local` field holds, for the service. Null for none, and for what can't be read. */
export const utcOf = (local: string): string | null =>
  parseServiceTime(local, { ifNoZone: 'local' })?.toISOString() ?? null

/** How long ago, in as few letters as a list has room for: "just now", "5m ago", "3d ago", "2y ago". */
export function timeAgo(date: Date, now = new Date()): string {
  const minutes = Math.floor((now.getTime() - date.getTime()) / 60_000)
  const days = Math.floor(minutes / 1440)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes}m ago`
  if (days < 1) return `${Math.floor(minutes / 60)}h ago`
  if (days < 30) return `${days}d ago`
  if (days < 360) return `${Math.floor(days / 30)}mo ago`
  return `${Math.max(1, Math.floor(days / 365))}y ago`
}

/** Calendar days from `date` to `now` in local time; negative for the future. */
export function daysAgo(date: Date, now = new Date()): number {
  const midnight = (day: Date) => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
  return Math.round((midnight(now) - midnight(date)) / 86_400_000)
}

/** "59s", "62m 5s" */
export function formatElapsed(seconds: number): string {
  const whole = Math.floor(seconds)
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}m ${whole % 60}s`
}

/** "0:07", "75:00": what a running clock shows. */
export function formatTimer(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  return `${Math.floor(whole / 60)}:${two(whole % 60)}`
}

interface TimeStyle {
  /** False where it is plain: "Jan 5". */
  year?: boolean
  /** Whose clock tells it, in place of the device's. */
  zone?: string | null | undefined
  /** As in `parseServiceTime`. */
  ifNoZone?: 'utc' | 'local'
}

/** "Jan 5, 2026", and nothing for what can't be read. */
export const formatDay = (time: unknown, style: TimeStyle = {}): string =>
  writeTime(time, style, { month: 'short', day: 'numeric' })

/** "Jan 5, 2026, 3:07 PM", and nothing for what can't be read. A date alone has no time of day. */
export const formatMoment = (time: unknown, style: TimeStyle = {}): string =>
  isDateOnly(time)
    ? formatDay(time, style)
    : writeTime(time, style, { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' })

const isDateOnly = (time: unknown) => typeof time === 'string' && DATE_ONLY.test(time.trim())

function writeTime(time: unknown, style: TimeStyle, options: Intl.DateTimeFormatOptions): string {
  const { year = true, zone, ifNoZone = 'utc' } = style
  const isRead = typeof time === 'number' || time instanceof Date
  const date = isRead ? new Date(time) : parseServiceTime(time, { ifNoZone })
  if (!date || Number.isNaN(date.getTime())) return ''
  return formatDate(date, {
    ...options,
    ...(year && { year: 'numeric' }),
    // A calendar day is the same everywhere.
    ...(zone && !isDateOnly(time) && { timeZone: knownZone(zone, deviceTimeZone()) }),
  })
}

export function formatDate(date: Date, options: Intl.DateTimeFormatOptions): string {
  const key = JSON.stringify(options)
  const known = formatters.get(key)
  if (known) return known.format(date)
  const formatter = new Intl.DateTimeFormat('en-US', options)
  formatters.set(key, formatter)
  // The device's own zone may change on a journey: that one serves a single drawing.
  if (!options.timeZone) queueMicrotask(() => formatters.delete(key))
  return formatter.format(date)
}

/** Long lists write thousands of dates, and making a formatter costs more than a hundred uses. */
const formatters = new Map<string, Intl.DateTimeFormat>()

/** The names of the world's time zones, as far as the device knows them. */
export function timeZones(): string[] {
  return Intl.supportedValuesOf?.('timeZone') ?? COMMON_ZONES
}

const COMMON_ZONES = [
  'UTC',
  'America/New_York',
  'America/Chicago',
  'America/Denver',
  'America/Los_Angeles',
  'America/Anchorage',
  'Pacific/Honolulu',
  'America/Phoenix',
  'Europe/London',
  'Europe/Paris',
  'Asia/Tokyo',
  'Australia/Sydney',
]

export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone

/** "America/Los_Angeles" is "America / Los Angeles". */
export const zoneLabel = (zone: string): string => zone.replaceAll('_', ' ').replaceAll('/', ' / ')

/** "13:05" is "1:05 PM". What is no time stays as it is written. */
export function formatTime12h(time: string): string {
  const [hours, minutes] = time.split(':').map((part) => (part.trim() ? Number(part) : Number.NaN))
  if (!isNumber(hours) || !isNumber(minutes)) return time
  const half = hours >= 12 ? 'PM' : 'AM'
  return `${hours % 12 || 12}:${String(minutes).padStart(2, '0')} ${half}`
}

const isNumber = (value: number | undefined): value is number =>
  value !== undefined && !Number.isNaN(value)

/** The days of opening hours, in the order of a week. */
export const BUSINESS_WEEKDAYS = [
  { key: 'mon', label: 'Monday' },
  { key: 'tue', label: 'Tuesday' },
  { key: 'wed', label: 'Wednesday' },
  { key: 'thu', label: 'Thursday' },
  { key: 'fri', label: 'Friday' },
  { key: 'sat', label: 'Saturday' },
  { key: 'sun', label: 'Sunday' },
] as const

export type Weekday = (typeof BUSINESS_WEEKDAYS)[number]['key']

/** Times of day as "09:00". */
export interface DayHours {
  open: string
  close: string
  closed: boolean
}

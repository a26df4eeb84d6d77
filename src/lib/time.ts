import { getValidTimeZone } from './timeZones.ts'

const ZONE = /(?:z|[+-]\d{2}:?\d{2})$/i
const DATE_ONLY = /^\d{4}-\d{2}-\d{2}$/

/**
 * Parses a time from the service. A time without a time zone is UTC. For the few fields that
 * contain local times, pass `ifNoZone: 'local'`. A date alone means midnight in local time. Returns
 * null if the text can't be parsed.
 */
export function parseTimeFromService(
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

const padTwoDigits = (value: number) => String(value).padStart(2, '0')

/** Returns a date in the device's time zone, such as "2026-12-22". */
export function formatLocalIsoDate(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  return `${year}-${padTwoDigits(date.getMonth() + 1)}-${padTwoDigits(date.getDate())}`
}

/**
 * Returns a date and time in the device's time zone, as the value of a `datetime-local` field:
 * "2026-12-22T08:30".
 */
export function formatLocalIsoDateTime(date: Date): string {
  return `${formatLocalIsoDate(date)}T${padTwoDigits(date.getHours())}:${padTwoDigits(date.getMinutes())}`
}

/**
 * Converts the value of a `datetime-local` field to UTC, as the service expects it. Returns null if
 * it is empty or invalid.
 */
export const convertLocalTimeToUtc = (localTime: string): string | null =>
  parseTimeFromService(localTime, { ifNoZone: 'local' })?.toISOString() ?? null

/**
 * Returns how long ago a time was, in a short form for lists: "just now", "5m ago", "3d ago" or "2y
 * ago".
 */
export function formatTimeAgo(date: Date, now = new Date()): string {
  const minutes = Math.floor((now.getTime() - date.getTime()) / 60_000)
  const days = Math.floor(minutes / 1440)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes}m ago`
  if (days < 1) return `${Math.floor(minutes / 60)}h ago`
  if (days < 30) return `${days}d ago`
  if (days < 360) return `${Math.floor(days / 30)}mo ago`
  return `${Math.max(1, Math.floor(days / 365))}y ago`
}

/**
 * Returns the number of calendar days from `date` to `now` in local time. Negative if `date` is in
 * the future.
 */
export function countDaysAgo(date: Date, now = new Date()): number {
  const getMidnight = (day: Date) => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
  return Math.round((getMidnight(now) - getMidnight(date)) / 86_400_000)
}

/** Formats a duration, such as "59s" or "62m 5s". */
export function formatElapsed(seconds: number): string {
  const wholeSeconds = Math.floor(seconds)
  return wholeSeconds < 60
    ? `${wholeSeconds}s`
    : `${Math.floor(wholeSeconds / 60)}m ${wholeSeconds % 60}s`
}

/** Returns the time of a running timer: "0:07" or "75:00". */
export function formatTimerDuration(seconds: number): string {
  const wholeSeconds = Math.max(0, Math.floor(seconds))
  return `${Math.floor(wholeSeconds / 60)}:${padTwoDigits(wholeSeconds % 60)}`
}

interface TimeStyle {
  /**
   * Whether to include the year in a formatted date. Set it to false where the year is obvious:
   * "Jan 5".
   */
  year?: boolean
  /** Time zone in which the time is displayed. Defaults to the device's. */
  zone?: string | null | undefined
  /** Time zone of a time that doesn't contain one. Defaults to UTC. */
  ifNoZone?: 'utc' | 'local'
}

/**
 * Formats a time from the service as a date, such as "Jan 5, 2026". Returns an empty text if the
 * time can't be parsed.
 */
export const formatDate = (time: unknown, style: TimeStyle = {}): string =>
  formatTimeWithOptions(time, style, { month: 'short', day: 'numeric' })

/**
 * Formats a time from the service, such as "Jan 5, 2026, 3:07 PM". Returns an empty text if it
 * can't be parsed. A date alone is returned without a time.
 */
export const formatDateTime = (time: unknown, style: TimeStyle = {}): string =>
  isDateOnly(time)
    ? formatDate(time, style)
    : formatTimeWithOptions(time, style, {
        month: 'short',
        day: 'numeric',
        hour: 'numeric',
        minute: '2-digit',
      })

const isDateOnly = (time: unknown) => typeof time === 'string' && DATE_ONLY.test(time.trim())

function formatTimeWithOptions(
  time: unknown,
  style: TimeStyle,
  options: Intl.DateTimeFormatOptions,
): string {
  const { year = true, zone, ifNoZone = 'utc' } = style
  const isTimestamp = typeof time === 'number' || time instanceof Date
  const date = isTimestamp ? new Date(time) : parseTimeFromService(time, { ifNoZone })
  if (!date || Number.isNaN(date.getTime())) return ''
  return formatDateWithOptions(date, {
    ...options,
    ...(year && { year: 'numeric' }),
    // Don't convert a date without a time, because it is the same in all time zones.
    ...(zone && !isDateOnly(time) && { timeZone: getValidTimeZone(zone, deviceTimeZone()) }),
  })
}

export function formatDateWithOptions(date: Date, options: Intl.DateTimeFormatOptions): string {
  const key = JSON.stringify(options)
  const cachedFormatter = formatters.get(key)
  if (cachedFormatter) return cachedFormatter.format(date)
  const formatter = new Intl.DateTimeFormat('en-US', options)
  formatters.set(key, formatter)
  // Without a `timeZone`, the formatter uses the device's time zone, which may change during a
  // trip. Only keep such a formatter for the current render.
  if (!options.timeZone) queueMicrotask(() => formatters.delete(key))
  return formatter.format(date)
}

/**
 * Formatters for dates, cached because long lists format thousands of dates, and creating a
 * formatter takes longer than using it a hundred times.
 */
const formatters = new Map<string, Intl.DateTimeFormat>()

/** Returns the names of all time zones that the device knows. */
export function getTimeZones(): string[] {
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

/**
 * Makes the name of a time zone readable: "America/Los_Angeles" becomes "America / Los Angeles".
 */
export const formatTimeZoneName = (zone: string): string =>
  zone.replaceAll('_', ' ').replaceAll('/', ' / ')

/**
 * Converts a time to the 12-hour format: "13:05" becomes "1:05 PM". Invalid times are returned
 * unchanged.
 */
export function formatTime12h(time: string): string {
  const [hours, minutes] = time.split(':').map((part) => (part.trim() ? Number(part) : Number.NaN))
  if (!isValidNumber(hours) || !isValidNumber(minutes)) return time
  const amPm = hours >= 12 ? 'PM' : 'AM'
  return `${hours % 12 || 12}:${String(minutes).padStart(2, '0')} ${amPm}`
}

const isValidNumber = (value: number | undefined): value is number =>
  value !== undefined && !Number.isNaN(value)

/** The weekdays in a company's opening hours, in order. */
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

/** The opening hours of one weekday, with times such as "09:00". */
export interface DayHours {
  open: string
  close: string
  closed: boolean
}

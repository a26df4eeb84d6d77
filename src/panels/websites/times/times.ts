import { deviceTimeZone, formatDateWithOptions } from '../../../lib/time.ts'
import { addDaysToIsoDate, isIsoDate, getValidTimeZone } from '../../../lib/timeZones.ts'

// Times without an offset are in the time zone of the website or calendar, and are displayed
// unchanged. If that zone is only UTC or a fixed offset, they are converted to the device's time
// zone.

const UTC_OR_OFFSET = /^(?:utc|etc\/utc|gmt|[+-]\d{2}:\d{2})$/i
const FIXED_OFFSET = /^[+-]\d{2}:\d{2}$/
const WITH_OFFSET = /(?:z|[+-]\d{2}:?\d{2})$/i
const US_DATE = /^(\d{1,2})\/(\d{1,2})\/(\d{4})$/
const LOCAL_DATE_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/

/**
 * Returns the time zone in which times are displayed: the given one, or the device's time zone if
 * the given one is UTC, a fixed offset or unknown.
 */
export const resolveDisplayZone = (zone: string): string =>
  UTC_OR_OFFSET.test(zone) ? deviceTimeZone() : getValidTimeZone(zone, deviceTimeZone())

/** Returns the offset of a zone that is UTC or a fixed offset: "+02:00" or, for UTC, "Z". */
const getOffset = (zone: string): string => (FIXED_OFFSET.test(zone) ? zone : 'Z')

/** Formats a time of day: "13:30" becomes "1:30 PM". */
export function formatTimeOfDay(time: string): string {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})/.exec(time) ?? []
  if (!hour) return 'Not set'
  return `${Number(hour) % 12 || 12}:${minute} ${Number(hour) >= 12 ? 'PM' : 'AM'}`
}

/** Formats a date in US format: "2026-03-05 18:00:00" becomes "03/05/2026". */
export function formatUsDate(text: string): string {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text) ?? []
  return year ? `${month}/${day}/${year}` : 'Date unavailable'
}

/**
 * Formats the time of a daily run, for example as "6:00 AM". Includes the time zone if the time was
 * converted to the device's time zone.
 */
export function formatScheduleTime(time: string, zone: string, now = new Date()): string {
  if (!UTC_OR_OFFSET.test(zone)) return formatTimeOfDay(time)
  const today = now.toISOString().slice(0, 10)
  const instant = new Date(`${today}T${time.slice(0, 5)}:00${getOffset(zone)}`)
  return formatDateTimeInZone(instant, zone) ?? 'Not set'
}

/**
 * Formats a website's date and time, for example as "03/05/2026, 6:00 PM". Times with an offset are
 * converted to the time zone `zone`.
 */
export function formatSiteDateTime(value: string, zone: string, dateOnly = false): string {
  if (dateOnly || !value) return formatUsDate(value)
  const time = value.replace(' ', 'T')
  const hasOffset = WITH_OFFSET.test(time)
  if (!hasOffset && !UTC_OR_OFFSET.test(zone))
    return `${formatUsDate(time)}, ${formatTimeOfDay(time.slice(11, 16))}`
  const timeWithOffset = hasOffset ? time : time + getOffset(zone)
  return formatDateTimeInZone(new Date(timeWithOffset), zone, DAY) ?? 'Date unavailable'
}

/**
 * Formats a start and end time, for example as "03/05/2026, 6:00 PM – 8:00 PM". The end only has a
 * date if it is on another day.
 */
export function formatSiteTimeRange(start: string, end: string, zone: string, dateOnly = false) {
  const first = formatSiteDateTime(start, zone, dateOnly)
  const last = end && formatSiteDateTime(end, zone, dateOnly)
  if (!last || last === first) return first
  const day = first.slice(0, '03/05/2026, '.length)
  return `${first} – ${last.startsWith(day) ? last.slice(day.length) : last}`
}

/** Like `formatSiteDateTime`, but for times in UTC, such as the last check. */
export function formatUtcDateTime(value: string, zone: string): string {
  const isComplete = !value || /(?:z|[+-]\d{2}:\d{2})$/i.test(value)
  return formatSiteDateTime(isComplete ? value : `${value.replace(' ', 'T')}Z`, zone)
}

interface EventTimes {
  start: string
  end: string
  /**
   * If true, `start` and `end` are dates without a time, and `end` is the day after the event's
   * last day.
   */
  all_day: boolean
}

/**
 * Formats the start and end of an event. For an all-day event, returns its dates, for example
 * "03/05/2026 – 03/07/2026 · All day".
 */
export function formatEventRange({ start, end, all_day }: EventTimes, zone: string): string {
  if (!all_day) return formatSiteTimeRange(start, end, zone)
  const first = start.slice(0, 10)
  const after = end.slice(0, 10)
  const last = isIsoDate(after) ? addDaysToIsoDate(after, -1) : first
  const days = last === first ? [first] : [first, last]
  return `${days.map(formatUsDate).join(' – ')} · All day`
}

/**
 * Parses a date in US format: "3/5/2026" becomes "2026-03-05". Returns an empty string for invalid
 * dates.
 */
export function convertUsDateToIso(text: string): string {
  const [, month = '', day = '', year = ''] = US_DATE.exec(text.trim()) ?? []
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  return Number(year) >= 1900 && isIsoDate(date) ? date : ''
}

/**
 * Adds the slashes to a typed date: "03052026" becomes "03/05/2026". The numeric keyboard on
 * iPhones has no slash.
 */
export const insertDateSlashes = (text: string): string =>
  text.replace(/^(\d\d)\/?(\d\d)\/?(\d{4})$/, '$1/$2/$3')

/**
 * Whether the value of a `UsDateTimeField` is a valid time, such as "2026-03-05T18:00". The field
 * returns invalid input unchanged, so that it isn't mistaken for an empty field.
 */
export const isLocalDateTime = (value: string): boolean =>
  LOCAL_DATE_TIME.test(value) && isIsoDate(value.slice(0, 10))

const DAY = { month: '2-digit', day: '2-digit', year: 'numeric' } as const

function formatDateTimeInZone(
  instant: Date,
  zone: string,
  dateOptions: Intl.DateTimeFormatOptions = {},
): string | null {
  if (Number.isNaN(instant.getTime())) return null
  return formatDateWithOptions(instant, {
    ...dateOptions,
    hour: 'numeric',
    minute: '2-digit',
    hour12: true,
    timeZone: resolveDisplayZone(zone),
    timeZoneName: 'short',
  })
}

/**
 * Converts "2026-03-04 09:30:00" to the value of a date and time field. `toServiceDateTime`
 * converts it back.
 */
export const toDateTimeFieldValue = (time: string | null): string =>
  (time ?? '').replace(' ', 'T').slice(0, 16)
export const toServiceDateTime = (time: string): string => time && `${time.replace('T', ' ')}:00`

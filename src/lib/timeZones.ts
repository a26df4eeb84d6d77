/**
 * Adds days to a date such as "2026-12-23". Calculates at noon UTC, so that neither the time zone
 * nor daylight saving time can change the result.
 */
export function addDaysToIsoDate(date: string, days: number): string {
  const noon = getNoonInUtc(date)
  noon.setUTCDate(noon.getUTCDate() + days)
  return formatUtcIsoDate(noon)
}

/** Returns noon UTC of a day. To get its weekday, format it in UTC. */
export const getNoonInUtc = (date: string) => new Date(`${date}T12:00:00Z`)

export const formatUtcIsoDate = (date: Date) => date.toISOString().slice(0, 10)

/** Whether a text is a valid date, such as "2026-02-28". "2026-02-30" isn't. */
export function isIsoDate(text: string): boolean {
  const noon = /^\d{4}-\d{2}-\d{2}$/.test(text) ? getNoonInUtc(text) : null
  return noon !== null && !Number.isNaN(noon.getTime()) && formatUtcIsoDate(noon) === text
}

export interface ZonedParts {
  year: string
  month: string
  day: string
  /** The hour from "00" to "23". */
  hour: string
  minute: string
}

export function zonedDateParts(instant: Date, zone: string): ZonedParts {
  const { formatter, order } = getTimeZoneFormatter(zone)
  const numbers = formatter.format(instant).match(/\d+/g) ?? []
  const getDateTimePart = (name: keyof ZonedParts) => numbers[order.indexOf(name)] ?? ''
  return {
    year: getDateTimePart('year').padStart(4, '0'),
    month: getDateTimePart('month'),
    day: getDateTimePart('day'),
    hour: getDateTimePart('hour'),
    minute: getDateTimePart('minute'),
  }
}

/** Returns the date on which a moment falls in a time zone, such as "2026-12-23". */
export function zonedDateKey(instant: Date, zone: string): string {
  const { year, month, day } = zonedDateParts(instant, zone)
  return `${year}-${month}-${day}`
}

/**
 * Converts a time to the given time zone, as the value of a `datetime-local` field. A date alone
 * becomes midnight.
 */
export function toZonedDateTimeLocal(value: Date | string, zone: string): string {
  if (typeof value === 'string' && value.length === 10) return `${value}T00:00`
  const { year, month, day, hour, minute } = zonedDateParts(new Date(value), zone)
  return `${year}-${month}-${day}T${hour}:${minute}`
}

/**
 * Returns the time zone, or `fallbackZone` if the browser doesn't know it and would throw an error.
 */
export function getValidTimeZone(zone: string | null | undefined, fallbackZone = 'UTC'): string {
  if (!zone) return fallbackZone
  try {
    getTimeZoneFormatter(zone)
    return zone
  } catch {
    return fallbackZone
  }
}

interface ZoneFormatter {
  formatter: Intl.DateTimeFormat
  /**
   * The order of year, month, day and time in the formatted text, which depends on the system:
   * "2026-12-23, 08:30" or "12/23/2026, 08:30". Formatting each time to parts would take twice as
   * long.
   */
  order: string[]
}

const zoneFormatters = new Map<string, ZoneFormatter>()

/**
 * Returns a formatter for the time zone. It is cached, because creating one takes longer than using
 * it a hundred times.
 */
function getTimeZoneFormatter(zone: string): ZoneFormatter {
  const cachedFormatter = zoneFormatters.get(zone)
  if (cachedFormatter) return cachedFormatter
  const formatter = new Intl.DateTimeFormat('en-CA', {
    timeZone: zone,
    calendar: 'gregory',
    numberingSystem: 'latn',
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  })
  const parts = formatter.formatToParts().filter(({ type }) => type !== 'literal')
  const zoneFormatter = { formatter, order: parts.map(({ type }) => type) }
  zoneFormatters.set(zone, zoneFormatter)
  return zoneFormatter
}

import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'

/** Returns a function that formats times. For an invalid time, it returns an empty string. */
const createServiceTimeFormatter = (options: Intl.DateTimeFormatOptions) => (time: string) => {
  const date = parseTimeFromService(time)
  return date ? formatDateWithOptions(date, options) : ''
}

/** Formats a date, for example as "Friday, May 3, 2024". */
export const formatLongDate = createServiceTimeFormatter({
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
})

/** Formats a time of day, for example as "3:07 PM". */
export const formatShortTime = createServiceTimeFormatter({ hour: 'numeric', minute: '2-digit' })

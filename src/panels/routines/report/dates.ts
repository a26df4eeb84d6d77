import { formatDate, parseServiceTime } from '../../../lib/time.ts'

/** Returns a function that formats times. For an invalid time, it returns an empty string. */
const createTimeFormatter = (options: Intl.DateTimeFormatOptions) => (time: string) => {
  const date = parseServiceTime(time)
  return date ? formatDate(date, options) : ''
}

/** Formats a date, for example as "Friday, May 3, 2024". */
export const formatLongDate = createTimeFormatter({
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
})

/** Formats a time of day, for example as "3:07 PM". */
export const formatShortTime = createTimeFormatter({ hour: 'numeric', minute: '2-digit' })

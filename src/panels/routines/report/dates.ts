import { formatDate, parseServiceTime } from '../../../lib/time.ts'

/** Nothing for what can't be read as a time. */
const formatted = (options: Intl.DateTimeFormatOptions) => (time: string) => {
  const date = parseServiceTime(time)
  return date ? formatDate(date, options) : ''
}

/** "Friday, May 3, 2024" */
export const formatLongDate = formatted({
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
})

/** "3:07 PM" */
export const formatShortTime = formatted({ hour: 'numeric', minute: '2-digit' })

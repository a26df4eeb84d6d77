import { parseServiceTime } from '../../../lib/time.ts'

/** What can't be read as a time stands as it came. */
const formatted =
  (options: Intl.DateTimeFormatOptions) =>
  (time: string): string =>
    parseServiceTime(time)?.toLocaleString(undefined, options) ?? time

/** "Friday, May 3, 2024" */
export const formatLongDate = formatted({
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
})

/** "3:07 PM" */
export const formatShortTime = formatted({ hour: 'numeric', minute: '2-digit' })

/** "Mar 5, 2026, 9:07 AM" */
export const formatRunStartedAt = formatted({
  month: 'short',
  day: 'numeric',
  year: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
})

/** "Mar 5, 2026" */
export const formatRoutineDate = formatted({ month: 'short', day: 'numeric', year: 'numeric' })

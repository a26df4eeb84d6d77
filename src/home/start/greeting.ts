import type { SessionData } from '../../lib/session.ts'

/**
 * Returns the name by which the app greets the user: the preferred name, or else the first name.
 */
export const getPreferredOrFirstName = ({ user }: SessionData): string =>
  user?.preferred_name?.trim() || user?.name?.trim().split(/\s+/)[0] || ''

/** Returns a greeting that fits the time of day, for example "Good morning, Maya". */
export function getGreeting(name: string, now: Date): string {
  const hour = now.getHours()
  const greeting = hour < 12 ? 'Good morning' : hour < 17 ? 'Good afternoon' : 'Good evening'
  return name ? `${greeting}, ${name}` : greeting
}

/** Formats a date like "Monday, January 5". */
export const formatWeekdayAndDate = (now: Date): string =>
  `${WEEKDAYS[now.getDay()]}, ${MONTHS[now.getMonth()]} ${now.getDate()}`

/** Formats a date like "Mon, Jan. 5". */
export const formatShortWeekdayAndDate = (now: Date): string =>
  `${WEEKDAYS[now.getDay()]?.slice(0, 3)}, ${MONTHS[now.getMonth()]?.slice(0, 3)}. ${now.getDate()}`

// Don't use `Intl` here: creating the first formatter takes 80 ms on a phone, while the user is
// waiting for the composer.
const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

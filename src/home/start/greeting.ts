import type { Bootstrap } from '../../lib/session.ts'

/** How the user is greeted. */
export const firstName = ({ user }: Bootstrap): string =>
  user?.preferred_name?.trim() || user?.name?.trim().split(/\s+/)[0] || ''

/** "Good morning, Maya" */
export function greetingFor(name: string, now: Date): string {
  const hour = now.getHours()
  const greeting = hour < 12 ? 'Good morning' : hour < 17 ? 'Good afternoon' : 'Good evening'
  return name ? `${greeting}, ${name}` : greeting
}

/** "Monday, January 5" */
export const longDay = (now: Date): string =>
  `${WEEKDAYS[now.getDay()]}, ${MONTHS[now.getMonth()]} ${now.getDate()}`

/** "Mon, Jan. 5" */
export const shortDay = (now: Date): string =>
  `${WEEKDAYS[now.getDay()]?.slice(0, 3)}, ${MONTHS[now.getMonth()]?.slice(0, 3)}. ${now.getDate()}`

// By hand: the first formatter of a page takes a phone 80 ms, while its user waits for the composer.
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

import type { Bootstrap } from '../../lib/session.ts'
import { formatDate } from '../../lib/time.ts'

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
  formatDate(now, { weekday: 'long', month: 'long', day: 'numeric' })

/** "Mon, Jan. 5" */
export const shortDay = (now: Date): string =>
  `${formatDate(now, { weekday: 'short' })}, ${formatDate(now, { month: 'short' })}. ${now.getDate()}`

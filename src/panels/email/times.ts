import { formatDate, parseServiceTime } from '../../lib/time.ts'

const FULL = { dateStyle: 'medium', timeStyle: 'short' } as const
const DAY = { dateStyle: 'medium' } as const

/** "Dec 23, 2026, 8:30 AM"; empty for what can't be read. */
export function formatTime(time: string | null | undefined): string {
  const date = parseServiceTime(time)
  return date ? formatDate(date, FULL) : ''
}

/** The calendar day that somebody has chosen, whatever time the service puts behind it. */
export function formatDay(day: string | null | undefined): string {
  const date = parseServiceTime(day?.slice(0, 10))
  return date ? formatDate(date, DAY) : ''
}

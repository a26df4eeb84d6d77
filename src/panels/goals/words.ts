import { formatDate, parseServiceTime } from '../../lib/time.ts'

/** "Dec 23, 2026, 4:05 PM" */
export const formatGoalTime = (at: number): string =>
  formatDate(new Date(at), {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    hour12: true,
  })

export const formatDay = (at: number | Date | null | undefined): string =>
  at ? formatDate(new Date(at), { year: 'numeric', month: 'short', day: 'numeric' }) : ''

export const formatTargetDate = (date: string): string => formatDay(parseServiceTime(date))

/** "12:00 AM" for 0, "1:00 PM" for 13. */
export const hourLabel = (hour: number): string =>
  `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`

export const amount = (value: number | null): string =>
  value === null ? '—' : value.toLocaleString('en-US')

export const withUnit = (value: string, unit: string): string => (unit ? `${value} ${unit}` : value)

/** "+2.5", "-0.457", "0": at most three decimals. */
export const formatChange = (change: number): string =>
  `${change > 0 ? '+' : ''}${Number(change.toFixed(3)) || 0}`

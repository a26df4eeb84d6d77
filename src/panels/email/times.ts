import { formatDate, parseServiceTime } from '../../lib/time.ts'

const TIME = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const
const DAY = { dateStyle: 'medium' } as const

/** "Dec 23, 8:30 AM", with the year where it is another; empty for what can't be read. */
export function formatTime(time: string | null | undefined): string {
  const date = parseServiceTime(time)
  if (!date) return ''
  const isThisYear = date.getFullYear() === new Date().getFullYear()
  return formatDate(date, isThisYear ? TIME : { ...TIME, year: 'numeric' })
}

/** The calendar day that somebody has chosen, whatever time the service puts behind it. */
export function formatDay(day: string | null | undefined): string {
  const date = parseServiceTime(day?.slice(0, 10))
  return date ? formatDate(date, DAY) : ''
}

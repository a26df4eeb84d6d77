import { localDate, localDateTime } from '../../src/lib/time.ts'

// Sample data is dated from today, so that it never grows old.

/** `daysFromNow(-3, '14:20')` is an afternoon three days ago. */
export function daysFromNow(days: number, time = '09:00'): string {
  const date = new Date()
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  date.setDate(date.getDate() + days)
  date.setHours(hours, minutes, 0, 0)
  return date.toISOString()
}

/** The calendar date alone: "2026-12-22". */
export const dateFromNow = (days: number) => localDate(new Date(daysFromNow(days)))

export const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

/** "2026-12-22 16:20" by the clock on the wall: so the administration reads times without a zone. */
export const wallTime = (time = new Date().toISOString()) =>
  localDateTime(new Date(time)).replace('T', ' ')

/**
 * The day in a file's own writing: "12/22/2026", "22.12.2026" or "Dec 22, 2026", with a time or
 * without. Null for anything else.
 */
export function readDay(written: string): string | null {
  const day = written
    .replace(/(?:T|,? )\d\d?:\d\d.*$/, '')
    .replace(/^(\d\d?)\.(\d\d?)\.(?:20)?(\d\d)$/, '20$3-$2-$1')
  const date = new Date(`${day} 12:00`)
  return Number.isNaN(date.getTime()) ? null : localDate(date)
}

/** "Dec 12", for texts. */
export const shortDate = (days: number) =>
  new Date(daysFromNow(days)).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })

/** "Dec 12, 2:20 PM", for people. */
export const dateAndTime = (time: string) =>
  new Date(time).toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

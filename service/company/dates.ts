import { formatLocalIsoDate, formatLocalIsoDateTime } from '../../src/lib/time.ts'

// The dates of the sample data are relative to today, so that it never looks outdated.

/**
 * Returns a time relative to today: `dateTimeFromNow(-3, '14:20')` is the afternoon three days ago.
 */
export function dateTimeFromNow(days: number, time = '09:00'): string {
  const date = new Date()
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  date.setDate(date.getDate() + days)
  date.setHours(hours, minutes, 0, 0)
  return date.toISOString()
}

/** Returns a date relative to today: "2026-12-22". */
export const dateFromNow = (days: number) => formatLocalIsoDate(new Date(dateTimeFromNow(days)))

export const getIsoTimeMinutesAgo = (minutes: number) =>
  new Date(Date.now() - minutes * 60_000).toISOString()

/**
 * Formats a time as local time without a time zone: "2026-12-22 16:20". The admin panels expect
 * this format.
 */
export const formatLocalSqlDateTime = (time = new Date().toISOString()) =>
  formatLocalIsoDateTime(new Date(time)).replace('T', ' ')

/**
 * Parses a date from a file: "12/22/2026", "22.12.2026" or "Dec 22, 2026", with or without a time.
 * Returns null for anything else.
 */
export function parseWrittenDate(text: string): string | null {
  const day = text
    .replace(/(?:T|,? )\d\d?:\d\d.*$/, '')
    .replace(/^(\d\d?)\.(\d\d?)\.(?:20)?(\d\d)$/, '20$3-$2-$1')
  const date = new Date(`${day} 12:00`)
  return Number.isNaN(date.getTime()) ? null : formatLocalIsoDate(date)
}

/** Formats a day relative to today, for example "Dec 12". */
export const formatDayFromNow = (days: number) =>
  new Date(dateTimeFromNow(days)).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })

/** Formats a time, for example "Dec 12, 2:20 PM". */
export const formatDateAndTime = (time: string) =>
  new Date(time).toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

import { formatDateWithOptions, parseTimeFromService } from '../../lib/time.ts'
import { getValidTimeZone } from '../../lib/timeZones.ts'
import type { PublishingProgram } from './programs.ts'

/** Turns `needs_input` into "needs input". */
export const replaceUnderscores = (key: string): string => key.replaceAll('_', ' ')

export const getApprovalModeLabel = ({ approval_mode: mode }: PublishingProgram): string =>
  ({ standing: 'Automatic', approve_each: 'Approval each time' })[mode] ?? replaceUnderscores(mode)

/**
 * Formats a date and time, for example as "03/10/2026, 9:00 AM EDT". Uses the user's time zone if
 * `zone` is missing.
 */
export function formatProgramDateTime(time: string, zone?: string): string {
  const date = parseTimeFromService(time)
  if (!date) return '—'
  return formatDateWithOptions(date, {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: 'numeric',
    minute: '2-digit',
    timeZoneName: 'short',
    ...(zone && { timeZone: getValidTimeZone(zone) }),
  })
}

/** Turns "13:05" into "1:05 PM". */
export function formatClockTime(time: string): string {
  const date = new Date(`2000-01-01T${time}Z`)
  if (!/^\d\d:\d\d/.test(time) || Number.isNaN(date.getTime())) return '—'
  return formatDateWithOptions(date, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' })
}

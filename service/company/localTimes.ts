import { toZonedDateTimeLocal } from '../../src/lib/timeZones.ts'

/** The instant at which a clock in that time zone shows "2026-12-23T08:30". */
export function toInstant(local: string, zone: string): Date {
  const wanted = Date.parse(`${local}Z`)
  const correctOffset = (instant: number) =>
    instant + wanted - Date.parse(`${toZonedDateTimeLocal(new Date(instant), zone)}Z`)
  // Correct it twice, for the hours around a change to or from daylight saving time.
  return new Date(correctOffset(correctOffset(wanted)))
}

/** "2026-12-23T08:30" plus 90 minutes is 10:00, even if daylight saving time changes in between. */
export const addMinutes = (local: string, minutes: number) =>
  new Date(Date.parse(`${local}Z`) + minutes * 60_000).toISOString().slice(0, 16)

import { toZonedDateTimeLocal } from '../../src/lib/timeZones.ts'

/**
 * Returns the instant at which a clock in the time zone shows this local time, such as
 * "2026-12-23T08:30".
 */
export function convertLocalTimeToDate(localTime: string, timeZone: string): Date {
  const targetTime = Date.parse(`${localTime}Z`)
  const correctTimeZoneOffset = (instant: number) =>
    instant + targetTime - Date.parse(`${toZonedDateTimeLocal(new Date(instant), timeZone)}Z`)
  // The first correction can be an hour off when daylight saving time begins or ends, so correct it
  // twice.
  return new Date(correctTimeZoneOffset(correctTimeZoneOffset(targetTime)))
}

/**
 * Adds minutes to a local time and ignores daylight saving time: 08:30 plus 90 minutes is always
 * 10:00.
 */
export const addMinutes = (localTime: string, minutes: number) =>
  new Date(Date.parse(`${localTime}Z`) + minutes * 60_000).toISOString().slice(0, 16)

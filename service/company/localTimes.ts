import { toZonedDateTimeLocal } from '../../src/lib/zones.ts'

/** The instant at which a clock in that zone shows this: "2026-12-23T08:30". */
export function instantOf(local: string, zone: string): Date {
  const wanted = Date.parse(`${local}Z`)
  const corrected = (instant: number) =>
    instant + wanted - Date.parse(`${toZonedDateTimeLocal(new Date(instant), zone)}Z`)
  // The second look is for the hours around a change of summer time.
  return new Date(corrected(corrected(wanted)))
}

/** "2026-12-23T08:30" and 90 minutes is 10:00, whatever the clocks do there. */
export const addMinutes = (local: string, minutes: number) =>
  new Date(Date.parse(`${local}Z`) + minutes * 60_000).toISOString().slice(0, 16)

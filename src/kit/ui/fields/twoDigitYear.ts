import { formatLocalIsoDate } from '../../../lib/time.ts'

/**
 * If the user types the year 27, browsers return the year 0027. Converts "0027-01-05" to
 * "2027-01-05", or to a date in the last century if it would be too far in the future. A time after
 * the date stays the same.
 */
export function expandTwoDigitYear(dateOrDateTime: string): string {
  if (!/^00\d\d/.test(dateOrDateTime)) return dateOrDateTime
  const latest = new Date()
  latest.setFullYear(latest.getFullYear() + YEARS_AHEAD)
  const inThisCentury = `20${dateOrDateTime.slice(2)}`
  const dateInThisCentury = inThisCentury.slice(0, 10)
  const isTooFarAhead = dateInThisCentury > formatLocalIsoDate(latest)
  return isTooFarAhead ? `19${dateOrDateTime.slice(2)}` : inThisCentury
}

/**
 * A two-digit year belongs to this century if it is at most this many years in the future, and
 * otherwise to the last one.
 */
const YEARS_AHEAD = 10

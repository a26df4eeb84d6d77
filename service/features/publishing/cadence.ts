import { addDaysToIsoDate, getNoonInUtc, zonedDateKey } from '../../../src/lib/timeZones.ts'
import { convertLocalTimeToDate } from '../../company/localTimes.ts'

export interface Cadence {
  frequency: 'weekly' | 'monthly'
  /** Day of the week on which something is published. 1 is Monday. */
  weekday: number
  /**
   * For monthly schedules, which occurrence of the weekday in a month is used: 2 is the second one,
   * such as the second Friday, and 5 is the last one.
   */
  ordinal?: number
  /** Time of day in the time zone of the schedule, for example "09:00". */
  time: string
}

export const isValidPublishingSchedule = (
  cadence: Partial<Cadence> | undefined,
): cadence is Cadence =>
  ['weekly', 'monthly'].includes(cadence?.frequency ?? '') &&
  [1, 2, 3, 4, 5, 6, 7].includes(cadence?.weekday ?? 0) &&
  [1, 2, 3, 4, 5].includes(cadence?.ordinal ?? 1) &&
  /^([01]\d|2[0-3]):[0-5]\d$/.test(cadence?.time ?? '')

/**
 * Returns the next times of a publishing schedule, starting tomorrow. With `areInPast`, returns the
 * latest times instead, starting yesterday.
 */
export function getScheduledTimes(
  cadence: Cadence,
  zone: string,
  count: number,
  areInPast = false,
): string[] {
  const moments: string[] = []
  const step = areInPast ? -1 : 1
  let date = addDaysToIsoDate(zonedDateKey(new Date(), zone), step)
  for (; moments.length < count; date = addDaysToIsoDate(date, step))
    if (isScheduledDay(date, cadence))
      moments.push(convertLocalTimeToDate(`${date}T${cadence.time}`, zone).toISOString())
  return moments
}

function isScheduledDay(date: string, { frequency, weekday, ordinal = 1 }: Cadence): boolean {
  if ((getNoonInUtc(date).getUTCDay() || 7) !== weekday) return false
  if (frequency === 'weekly') return true
  const isLast = addDaysToIsoDate(date, 7).slice(0, 7) !== date.slice(0, 7)
  return ordinal === 5 ? isLast : Math.ceil(getNoonInUtc(date).getUTCDate() / 7) === ordinal
}

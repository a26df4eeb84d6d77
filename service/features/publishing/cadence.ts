import { addDaysToIsoDate, getNoonUtc, zonedDateKey } from '../../../src/lib/timeZones.ts'
import { toInstant } from '../../company/localTimes.ts'

export interface Cadence {
  frequency: 'weekly' | 'monthly'
  /** 1 is Monday. */
  weekday: number
  /** Which one of the month, for example 2 for the second Friday. 5 is the last one. */
  ordinal?: number
  /** "09:00" */
  time: string
}

/** Whether the schedule is valid. */
export const isCadence = (cadence: Partial<Cadence> | undefined): cadence is Cadence =>
  ['weekly', 'monthly'].includes(cadence?.frequency ?? '') &&
  [1, 2, 3, 4, 5, 6, 7].includes(cadence?.weekday ?? 0) &&
  [1, 2, 3, 4, 5].includes(cadence?.ordinal ?? 1) &&
  /^([01]\d|2[0-3]):[0-5]\d$/.test(cadence?.time ?? '')

/** The next times of a schedule, starting tomorrow. With `before`, the past ones. */
export function getMoments(
  cadence: Cadence,
  zone: string,
  count: number,
  before = false,
): string[] {
  const moments: string[] = []
  const step = before ? -1 : 1
  let date = addDaysToIsoDate(zonedDateKey(new Date(), zone), step)
  for (; moments.length < count; date = addDaysToIsoDate(date, step))
    if (isDue(date, cadence)) moments.push(toInstant(`${date}T${cadence.time}`, zone).toISOString())
  return moments
}

function isDue(date: string, { frequency, weekday, ordinal = 1 }: Cadence): boolean {
  if ((getNoonUtc(date).getUTCDay() || 7) !== weekday) return false
  if (frequency === 'weekly') return true
  const isLast = addDaysToIsoDate(date, 7).slice(0, 7) !== date.slice(0, 7)
  return ordinal === 5 ? isLast : Math.ceil(getNoonUtc(date).getUTCDate() / 7) === ordinal
}

import { BUSINESS_WEEKDAYS, type DayHours, type Weekday } from '../../lib/time.ts'
import { parseJsonObjectOrEmpty } from './company.ts'

export type WeekOfHours = Record<Weekday, DayHours>

/**
 * Parses a company's stored opening hours. Days that aren't stored are left out, and missing times
 * are replaced with defaults.
 */
export function parseBusinessHours(json: string): Partial<WeekOfHours> {
  const stored = parseJsonObjectOrEmpty(json)
  const days = BUSINESS_WEEKDAYS.flatMap(({ key }) => {
    const day = stored[key]
    if (typeof day !== 'object' || day === null) return []
    const { open, close, closed } = day as { [Name in keyof DayHours]?: unknown }
    const hours = { open: getTimeOrDefault(open, '09:00'), close: getTimeOrDefault(close, '17:00') }
    return [[key, { ...hours, closed: Boolean(closed) }]]
  })
  return Object.fromEntries(days) as Partial<WeekOfHours>
}

const getTimeOrDefault = (time: unknown, fallback: string) =>
  typeof time === 'string' && time ? time : fallback

/** Adds default opening hours for missing days, because forms show and save all seven. */
export function fillMissingBusinessHours(days: Partial<WeekOfHours>): WeekOfHours {
  const whole = BUSINESS_WEEKDAYS.map(({ key }) => [
    key,
    days[key] ?? { open: '09:00', close: '17:00', closed: false },
  ])
  return Object.fromEntries(whole) as WeekOfHours
}

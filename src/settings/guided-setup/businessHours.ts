import { isObjectWithFields, parseJsonObjectOrNull } from '../../lib/read.ts'
import { BUSINESS_WEEKDAYS, formatTime12h } from '../../lib/time.ts'

export const NOT_FILLED_IN = 'Not filled in'

/**
 * Formats the stored opening hours, with a line for each day. If any of them are invalid, none are
 * shown.
 */
export function formatBusinessHours(stored: string): string {
  const week = parseJsonObjectOrNull(stored) ?? {}
  const lines = BUSINESS_WEEKDAYS.flatMap(({ key, label }) => {
    const day = week[key]
    return isObjectWithFields(day) ? [formatOpeningHours(label, day)] : []
  })
  const areAllValid = lines.every((line) => line !== null)
  return (areAllValid && lines.join('\n')) || NOT_FILLED_IN
}

/** Returns null if a time is missing or invalid. */
function formatOpeningHours(
  weekday: string,
  { open, close, closed }: Record<string, unknown>,
): string | null {
  if (closed) return `${weekday}: Closed`
  if (!isTimeOfDay(open) || !isTimeOfDay(close)) return null
  const closesNextDay = close < open
  return `${weekday}: ${formatTime12h(open)} – ${formatTime12h(close)}${closesNextDay ? ' (next day)' : ''}`
}

const isTimeOfDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d\d:\d\d/.test(value)

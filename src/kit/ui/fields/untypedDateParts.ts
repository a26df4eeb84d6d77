import { formatTime12h } from '../../../lib/time.ts'
import { parseTypedDate, splitTypedDate, type DatePartOrder, type TimeType } from './typedDate.ts'
import { splitTypedTime } from './typedTime.ts'

/**
 * Returns the parts that the user hasn't typed, but that will be saved with the typed text: the
 * year, the time, and AM or PM of `date`. Unknown parts are questions, such as "Year?". For example,
 * "3/14" with the date "2026-03-14T17:00" results in "2026 5:00 PM".
 */
export function formatUntypedDateParts(
  text: string,
  date: string | null,
  type: TimeType,
  partOrder: DatePartOrder,
): string {
  // Wait until the typed parts are valid. The missing ones don't matter for this, because they are
  // taken from the previous value, which can be any complete date.
  const areTypedPartsValid = parseTypedDate(text, '2000-01-01T00:00', type, partOrder) !== null
  if (!areTypedPartsValid) return ''

  const typedDate = type === 'time' ? null : splitTypedDate(text.trim(), partOrder)
  const typedTime = splitTypedTime(typedDate ? typedDate.timeText : text.trim())
  const is12HourClock = partOrder.includes('dayPeriod')
  const isYearMissing = typedDate?.year === ''
  const isTimeMissing = type === 'datetime-local' && typedDate?.timeText === ''
  const isAmPmMissing = is12HourClock && typedTime && !typedTime.amPm && typedTime.hour <= 12

  const time = date?.slice(-'08:30'.length)
  const untypedParts: string[] = []
  if (isYearMissing) untypedParts.push(date?.slice(0, 4) ?? 'Year?')
  if (isTimeMissing)
    untypedParts.push(time ? (is12HourClock ? formatTime12h(time) : time) : 'Time?')
  if (isAmPmMissing) untypedParts.push(time ? (time < '12' ? 'AM' : 'PM') : 'AM/PM?')
  return untypedParts.join(' ')
}

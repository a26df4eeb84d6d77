import { formatDateInFieldOrder } from './formatDateInFieldOrder.ts'
import { getTextAfterHour } from './getTextAfterHour.ts'
import type { NativeKeystrokes } from './nativeKeystrokes.ts'
import type { DatePartOrder, TimeType } from './typedDate.ts'

export interface NativeField {
  type: TimeType
  /** The field's value after the last key. */
  value: string
  partOrder: DatePartOrder
}

/**
 * Some keys, such as "/" and ":", replace the native date or time field with a text field. Returns
 * the initial text of that text field, or null if the native field stays. `keystrokes` already
 * include the key. Examples for a field that contains December 22, 2026:
 *
 *     key    typed parts       text
 *     "/"    "1"               "1/"              a month, followed by the day
 *     "/"    "0105"            null              the native field has already moved on to the year
 *     ":"    "1"               "12/22/2026 1:"   an hour
 *     ":"    "010520271"       "01/05/2027 1:"   an hour after a date
 *     Tab    "01052027", ""    "01/05/2027 "     a date, to be followed by the hour
 */
export function getDateTextAfterKeyPress(
  key: string,
  keystrokes: NativeKeystrokes,
  field: NativeField,
): string | null {
  if (key === 'Tab') return getTextAfterFullYear(keystrokes, field)
  if (!/^[-/.,:]$/.test(key)) return null
  return isDateSeparator(key, keystrokes, field)
    ? getTextAfterDatePart(key, keystrokes)
    : getTextAfterHour(key, keystrokes, field)
}

/**
 * After a four-digit year, Chrome's native field moves to the hour automatically, so pressing Tab
 * would skip the hour. Replace the native field with a text field in this case.
 */
function getTextAfterFullYear({ typedParts }: NativeKeystrokes, field: NativeField) {
  const { type, value, partOrder } = field
  const [typedDate = ''] = typedParts
  // This Tab has begun the second part.
  const isHourNext = typedDate.length === '12222026'.length && typedParts.length === 2
  if (type !== 'datetime-local' || !isHourNext) return null
  if (!value) return `${typedDate} `
  // Eight digits can also begin with the second part of the date: "05202708" is the 5th, the year
  // 2027 and 8 o'clock. The user has then already typed the hour, so keep the native field.
  const fieldDate = formatDateInFieldOrder(value, partOrder)
  const isWholeDateTyped = fieldDate.replaceAll('/', '') === typedDate
  return isWholeDateTyped ? `${fieldDate} ` : null
}

function isDateSeparator(
  key: string,
  { previousValue }: NativeKeystrokes,
  { type, value }: NativeField,
): boolean {
  if (type === 'time' || key === ':') return false
  if (key !== '.') return true
  // A period can follow a part of a date or an hour. If the typed digits have changed the time in
  // the field's value, they are an hour.
  const hasTimeChanged = value !== '' && getTimePart(value) !== getTimePart(previousValue)
  return !hasTimeChanged
}

const getTimePart = (dateTime: string) => dateTime.slice('2026-12-22'.length)

/**
 * After one or two digits or a full year, a separator ends this part of the date. After more digits,
 * the browser has already moved on to the next part.
 */
function getTextAfterDatePart(key: string, { typedParts }: NativeKeystrokes): string | null {
  const [typedPart = '', ...laterParts] = typedParts
  const isSinglePart = /^(\d\d?|(19|20)\d\d)$/.test(typedPart) && laterParts.length === 0
  return isSinglePart ? typedPart + key : null
}

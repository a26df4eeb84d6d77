import { expandTwoDigitYear } from './twoDigitYear.ts'
import type { DatePartOrder, TimeType } from './typedDate.ts'

/**
 * What the user has typed into a native date or time field. Browsers don't say which part of the
 * field has the focus, nor what an incomplete part contains, so `useTypedDate` reports each key with
 * `getKeystrokesAfterKeyPress`.
 */
interface NativeKeystrokes {
  /**
   * The typed digits, with a space wherever the user has moved to the next part of the field by
   * key:
   *
   *     key                       digits before    digits after
   *     5                         "1"              "15"
   *     Tab or →                  "1"              "1 "
   *     Shift+Tab or ←            "1 5"            ""
   *     Backspace or Delete       "1 15"           "1 "
   */
  digits: string
  /** The field's value before the user typed these digits. */
  previousValue: string
}

export const NO_KEYSTROKES: NativeKeystrokes = { digits: '', previousValue: '' }

export function getKeystrokesAfterKeyPress(
  { digits, previousValue }: NativeKeystrokes,
  { key, shiftKey }: { key: string; shiftKey: boolean },
  value: string,
): NativeKeystrokes {
  if (/^\d$/.test(key)) {
    // Keep the value from before the first digit, because the field has no value while a part of the
    // date is missing.
    const isFirstDigit = digits.trim() === ''
    return {
      digits: digits + key,
      previousValue: isFirstDigit ? value || previousValue : previousValue,
    }
  }
  if (/^(Tab|ArrowRight)$/.test(key) && !shiftKey) return { digits: `${digits} `, previousValue }
  // The user returns to an earlier part, so the next digits don't follow the typed ones.
  if (/^(Tab|ArrowLeft)$/.test(key)) return { digits: '', previousValue }
  // Native fields delete the whole part, and not only its last digit.
  if (/^(Backspace|Delete)$/.test(key)) return { digits: digits.replace(/\d+$/, ''), previousValue }
  return { digits, previousValue }
}

interface NativeField {
  type: TimeType
  /** The field's value after the last key. */
  value: string
  partOrder: DatePartOrder
}

/**
 * Some keys, such as "/" and ":", replace the native date or time field with a text field. Returns
 * the initial text of that text field, or null if the native field stays. Examples for a field that
 * contains December 22, 2026:
 *
 *     typed digits    key    text
 *     "1"             "/"    "1/"              a month, followed by the day
 *     "0105"          "/"    null              the native field has already moved on to the year
 *     "1"             ":"    "12/22/2026 1:"   an hour
 *     "010520271"     ":"    "01/05/2027 1:"   an hour after a date
 *     "01052027 "     Tab    "01/05/2027 "     a date, to be followed by the hour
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
function getTextAfterFullYear({ digits }: NativeKeystrokes, field: NativeField): string | null {
  const { type, value, partOrder } = field
  if (type !== 'datetime-local' || !/^\d{8} $/.test(digits)) return null
  if (!value) return digits
  const date = `${formatDateInFieldOrder(value, partOrder)} `
  // If the typed digits differ from the field's date, the user has skipped the first part of the
  // date, and the last digits are an hour. Keep the native field in this case.
  return date.replaceAll('/', '') === digits ? date : null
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
const getTextAfterDatePart = (key: string, { digits }: NativeKeystrokes) =>
  /^(\d\d?|(19|20)\d\d)$/.test(digits) ? digits + key : null

function getTextAfterHour(
  key: string,
  { digits, previousValue }: NativeKeystrokes,
  { type, value, partOrder }: NativeField,
): string | null {
  if (type === 'date' || !/[.:]/.test(key)) return null
  const match = DATE_AND_HOUR.exec(digits) ?? HOUR_WITHOUT_DATE.exec(digits)
  const { typedDate, hour } = match?.groups ?? {}
  if (!hour) return null
  if (type === 'time') return hour + key
  // If only an hour was typed, the browser may have read it as a month. Use the date from before
  // the user typed it.
  const isOnlyHourTyped = digits.trim() === hour
  const valueWithDate = isOnlyHourTyped ? previousValue : value
  const date = valueWithDate
    ? formatDateInFieldOrder(expandTwoDigitYear(valueWithDate), partOrder)
    : typedDate
  return date ? `${date} ${hour}${key}` : null
}

/** Matches a typed date with an hour, such as "12222026 8", "122220268" and "122226 8". */
const DATE_AND_HOUR = /^(?<typedDate>\d{8}|\d{6}(?= )) ?(?<hour>\d\d?)$/
/** Matches "8", and " 8" if the user has skipped a part of the date. */
const HOUR_WITHOUT_DATE = /^(.* )?(?<hour>\d\d?)$/

/**
 * Formats a date in the order that native fields use, for example "2026-12-22T08:30" as
 * "12/22/2026".
 */
export function formatDateInFieldOrder(dateOrDateTime: string, partOrder: DatePartOrder): string {
  const [year, month, day] = dateOrDateTime.split(/\D/)
  const valuesByPart: Record<string, string | undefined> = { year, month, day }
  return partOrder.flatMap((part) => valuesByPart[part] ?? []).join('/')
}

import { expandTwoDigitYear } from './twoDigitYear.ts'
import type { DatePartOrder, TimeType } from './typedDate.ts'

/**
 * What the user has typed into a native date or time field. Browsers don't say which part of the
 * field has the focus, nor what an incomplete part contains, so `useTypedDate` reports each key with
 * `getKeystrokesAfterKeyPress`.
 */
interface NativeKeystrokes {
  /**
   * The typed digits. A new part begins wherever the user has moved to the next part of the field by
   * key:
   *
   *     key                       parts before    parts after
   *     5                         "1"             "15"
   *     Tab or →                  "1"             "1", ""
   *     Shift+Tab or ←            "1", "5"        ""
   *     Backspace or Delete       "1", "15"       "1", ""
   */
  typedParts: readonly string[]
  /** The field's value before the user typed these digits. */
  previousValue: string
}

const NO_PARTS = ['']
export const NO_KEYSTROKES: NativeKeystrokes = { typedParts: NO_PARTS, previousValue: '' }

export function getKeystrokesAfterKeyPress(
  { typedParts, previousValue }: NativeKeystrokes,
  { key, shiftKey }: { key: string; shiftKey: boolean },
  value: string,
): NativeKeystrokes {
  const lastPart = typedParts.at(-1) ?? ''
  if (/^\d$/.test(key)) {
    // Keep the value from before the first digit, because the field has no value while a part of the
    // date is missing.
    const isFirstDigit = typedParts.every((part) => part === '')
    return {
      typedParts: typedParts.with(-1, lastPart + key),
      previousValue: isFirstDigit ? value || previousValue : previousValue,
    }
  }
  if (/^(Tab|ArrowRight)$/.test(key) && !shiftKey)
    return { typedParts: [...typedParts, ''], previousValue }
  // The user returns to an earlier part, so the next digits don't follow the typed ones.
  if (/^(Tab|ArrowLeft)$/.test(key)) return { typedParts: NO_PARTS, previousValue }
  // Native fields delete the whole part, and not only its last digit.
  if (/^(Backspace|Delete)$/.test(key))
    return { typedParts: typedParts.with(-1, ''), previousValue }
  return { typedParts, previousValue }
}

interface NativeField {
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
  const isHourNext = isDateWithFullYear(typedDate) && typedParts.length === 2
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

function getTextAfterHour(
  key: string,
  keystrokes: NativeKeystrokes,
  field: NativeField,
): string | null {
  if (field.type === 'date' || !/[.:]/.test(key)) return null
  const { typedDate, hour } = splitDateAndHour(keystrokes.typedParts)
  if (!/^\d\d?$/.test(hour)) return null
  if (field.type === 'time') return hour + key
  const date = getFieldDateBeforeHour(hour, keystrokes, field) || typedDate
  return date ? `${date} ${hour}${key}` : null
}

/**
 * Splits the typed digits into a date and the hour after it. The date is empty if the user hasn't
 * typed it completely:
 *
 *     typed parts         date           hour
 *     "122220268"         "12222026"     "8"      fields move to the hour after a four-digit year
 *     "122226", "8"       "122226"       "8"
 *     "22", "", "8"       ""             "8"
 */
function splitDateAndHour(typedParts: readonly string[]) {
  const [firstPart = ''] = typedParts
  const digitsAfterFullYear = firstPart.slice('12222026'.length)
  if (typedParts.length === 1 && digitsAfterFullYear)
    return { typedDate: firstPart.slice(0, '12222026'.length), hour: digitsAfterFullYear }
  const isDateFirst =
    typedParts.length === 2 && (isDateWithShortYear(firstPart) || isDateWithFullYear(firstPart))
  return { typedDate: isDateFirst ? firstPart : '', hour: typedParts.at(-1) ?? '' }
}

/** Matches a date such as "122226". */
const isDateWithShortYear = (digits: string) => digits.length === 6
/** Matches a date such as "12222026". */
const isDateWithFullYear = (digits: string) => digits.length === 8

/**
 * Returns the date in the field, such as "12/22/2026", or an empty text while the field has no value
 * because its hour is missing.
 */
function getFieldDateBeforeHour(
  hour: string,
  { typedParts, previousValue }: NativeKeystrokes,
  { value, partOrder }: NativeField,
): string {
  // If the user types only "1:" while the month has the focus, the browser has already changed the
  // month to January. Use the date from before.
  const isOnlyHourTyped = typedParts.join('') === hour
  const valueWithDate = isOnlyHourTyped ? previousValue : value
  return valueWithDate && formatDateInFieldOrder(expandTwoDigitYear(valueWithDate), partOrder)
}

/**
 * Formats a date in the order that native fields use, for example "2026-12-22T08:30" as
 * "12/22/2026".
 */
export function formatDateInFieldOrder(dateOrDateTime: string, partOrder: DatePartOrder): string {
  const [year, month, day] = dateOrDateTime.split(/\D/)
  const valuesByPart: Record<string, string | undefined> = { year, month, day }
  return partOrder.flatMap((part) => valuesByPart[part] ?? []).join('/')
}

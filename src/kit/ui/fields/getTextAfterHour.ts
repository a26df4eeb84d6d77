import { formatDateInFieldOrder } from './formatDateInFieldOrder.ts'
import type { NativeField } from './nativeDateField.ts'
import type { NativeKeystrokes } from './nativeKeystrokes.ts'
import { expandTwoDigitYear } from './twoDigitYear.ts'

/**
 * Returns the text for a text field that replaces the native field after an hour and a separator,
 * such as "12/22/2026 1:", or null if the user hasn't typed an hour.
 */
export function getTextAfterHour(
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
  const isDateFirst = typedParts.length === 2 && /^(\d{6}|\d{8})$/.test(firstPart)
  return { typedDate: isDateFirst ? firstPart : '', hour: typedParts.at(-1) ?? '' }
}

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

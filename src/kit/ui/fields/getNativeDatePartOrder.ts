import type { DatePartOrder } from './typedDate.ts'

const SAMPLE_DATE = '2003-02-01T16:00'
/**
 * What the numbers of the sample date stand for. Its time is 16:00, so a 4 only appears on a 12-hour
 * clock: "4:00 PM". The field then also has AM and PM, the "day period".
 */
const SAMPLE_DATE_PARTS: Readonly<Record<number, string>> = {
  1: 'day',
  2: 'month',
  3: 'year',
  4: 'dayPeriod',
}

/**
 * Returns the order of day, month and year in the browser's date fields. `Intl` doesn't know it,
 * because it can depend on the user's system settings. Returns null if the order is unknown, as in
 * Safari, whose fields already accept dates typed with slashes.
 */
export function getNativeDatePartOrder(): DatePartOrder | null {
  const field = document.createElement('input')
  field.type = 'datetime-local'
  field.min = SAMPLE_DATE
  field.value = '2001-01-01T00:00'
  // The browser's error message contains the minimum date in the user's format: "Value must be
  // 02/01/2003, 4:00 PM or later." Safari repeats the value of `min` instead.
  const { validationMessage } = field
  if (validationMessage.includes(field.min)) return null
  const numbers = validationMessage.match(/\d+/g) ?? []
  // `% 100` turns the year 2003 into 3. Numbers without a part, such as the minutes, are left out.
  const partOrder = numbers.flatMap((number) => SAMPLE_DATE_PARTS[Number(number) % 100] ?? [])
  return partOrder.includes('year') ? partOrder : null
}

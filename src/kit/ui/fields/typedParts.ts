import { writeDate, type DateParts, type TimeType } from './typedDate.ts'

/** What has been typed into the browser's parts of a date or time. */
interface TypedParts {
  /** With a blank for the way to another part. */
  digits: string
  /** The value before. */
  before: string
}

export const NOTHING: TypedParts = { digits: '', before: '' }

export function followKey(
  { digits, before }: TypedParts,
  { key, shiftKey }: { key: string; shiftKey: boolean },
  value: string,
): TypedParts {
  // Without one of its parts a date has no value.
  if (/^\d$/.test(key))
    return { digits: digits + key, before: digits.trim() ? before : value || before }
  if (/^(Tab|ArrowRight)$/.test(key) && !shiftKey) return { digits: `${digits} `, before }
  if (/^(Tab|ArrowLeft)$/.test(key)) return { digits: '', before }
  if (/^(Backspace|Delete)$/.test(key)) return { digits: digits.replace(/\d+$/, ''), before }
  return { digits, before }
}

/** What the field says as a text from this key on: "1/", or "12/22/2026 1:". Null for what stays in parts. */
export function textWith(
  key: string,
  { digits, before }: TypedParts,
  { type, value, parts }: { type: TimeType; value: string; parts: DateParts },
): string | null {
  const isHour = () => {
    if (type === 'date' || value === '') return false
    if (value !== before) return value.slice(10) !== before.slice(10)
    // It was nine before: that, or the first part.
    return Number(digits) !== parseInt(writeDate(before, parts))
  }
  const isOfTime = type === 'time' || key === ':' || (key === '.' && isHour())
  if (!isOfTime)
    return /^[-/.,]$/.test(key) && /^(\d\d?|(19|20)\d\d)$/.test(digits) ? digits + key : null
  const [, date, hour] = /^(?:(\d{8}|\d{6}(?= )) ?|.* |)(\d\d?)$/.exec(digits) ?? []
  if (!/^[.:]$/.test(key) || type === 'date' || !hour) return null
  if (type === 'time') return hour + key
  // The hour alone may have been taken for a month.
  const known = digits.trim() === hour ? before : value
  const day = known ? writeDate(known, parts) : date
  return day ? `${day} ${hour}${key}` : null
}

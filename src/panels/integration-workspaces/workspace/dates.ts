import { formatDate, parseServiceTime } from '../../../lib/time.ts'

export const MISSING = 'Not provided'

const DAY: Intl.DateTimeFormatOptions = { year: 'numeric', month: 'short', day: 'numeric' }
const TIME: Intl.DateTimeFormatOptions = { ...DAY, hour: 'numeric', minute: '2-digit' }

/** A time of an outside service's record; without a zone it is local. */
export const recordDay = (value: unknown) => write(value, 'local', DAY)
/** The same with the time of day, if it has one. */
export const recordTime = (value: unknown) =>
  write(value, 'local', String(value).trim().length === 10 ? DAY : TIME)
/** A time of our own service: when it has checked something. */
export const checkedTime = (value: unknown) => write(value, 'utc', TIME)

function write(value: unknown, bare: 'local' | 'utc', options: Intl.DateTimeFormatOptions) {
  const date = parseServiceTime(value, { bare })
  return date ? formatDate(date, options) : MISSING
}

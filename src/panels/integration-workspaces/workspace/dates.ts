import { formatDay, formatMoment } from '../../../lib/time.ts'

export const MISSING = 'Not provided'

/** A time of an outside service's record; without a zone it is local. */
export const recordDay = (value: unknown) => formatDay(value, { ifNoZone: 'local' }) || MISSING
/** The same with the time of day, if it has one. */
export const recordTime = (value: unknown) => formatMoment(value, { ifNoZone: 'local' }) || MISSING
/** A time of our own service: when it has checked something. */
export const checkedTime = (value: unknown) => formatMoment(value) || MISSING

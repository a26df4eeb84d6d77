import { formatDate, formatDateTime } from '../../../lib/time.ts'

export const MISSING = 'Not provided'

/**
 * Formats a date from an external service. If it has no time zone, it's interpreted as local time.
 */
export const formatRecordDate = (value: unknown) =>
  formatDate(value, { ifNoZone: 'local' }) || MISSING
/** Formats a date from an external service, with the time of day if there is one. */
export const formatRecordDateTime = (value: unknown) =>
  formatDateTime(value, { ifNoZone: 'local' }) || MISSING
/**
 * Formats a time from our own service, such as the time of the last check. Without a time zone,
 * it's interpreted as UTC, not as local time.
 */
export const formatDateTimeOrMissing = (value: unknown) => formatDateTime(value) || MISSING

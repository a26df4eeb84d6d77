import { formatDate, formatDateTime } from '../../lib/time.ts'

/** Formats a date, such as "Mar 8, 2026". Text that isn't a date stays unchanged. */
export const formatPlanDate = (date: string): string => formatDate(date) || date

/** Formats a time, such as "Mar 8, 9:05 AM". */
export const formatPlanDateTime = (time: string): string =>
  formatDateTime(time, { year: false }) || time

interface Scheduled {
  weekday: string
  item_date: string
  item_time: string
}

/** Returns when an entry is due, such as "Friday · Mar 8, 2026 · 6:00 PM". */
export const formatEntrySchedule = ({ weekday, item_date, item_time }: Scheduled): string =>
  [weekday, formatPlanDate(item_date), item_time].filter(Boolean).join(' · ')

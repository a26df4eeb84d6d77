import {
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { deviceTimeZone } from '../../lib/time.ts'

/**
 * When a reminder is sent, once or repeatedly. The service calculates the exact times from this.
 */
export const readReminderSchedule = object({
  frequency: oneOf('once', 'hours', 'days', 'weeks', 'months', 'years'),
  interval: withDefault(number, 1),
  /**
   * When the reminder is first sent: a local time in the time zone `timezone`, such as
   * "2026-12-23T08:30".
   */
  start: text,
  timezone: (zone: unknown) => text(zone) || getDefaultTimeZone(),
  /** Days of the week on which the reminder is sent. 0 is Sunday. */
  weekdays: list(number),
  month_mode: oneOf('day', 'last', 'nth'),
  month_day: withDefault(number, 1),
  /**
   * Which `weekday` of the month is meant: 1 to 5, for example 2 for the second Monday, or -1 for
   * the last one.
   */
  ordinal: withDefault(number, 1),
  weekday: withDefault(number, 1),
  end: optional(text),
  max_count: optional(number),
  active_start: optional(text),
  active_end: optional(text),
  quiet_start: optional(text),
  quiet_end: optional(text),
  /**
   * What happens if a reminder can't be sent on time: `once` sends one late reminder, and `skip`
   * sends none if it would be more than 5 minutes late.
   */
  missed: oneOf('once', 'skip'),
  /**
   * Whether the time zone of the reminder changes when the user travels. The only value, `fixed`,
   * means that it stays the same.
   */
  travel: oneOf('fixed'),
})
export type ReminderSchedule = Read<typeof readReminderSchedule>
export type Frequency = ReminderSchedule['frequency']

export const defaultReminderSchedule = (timezone?: string): ReminderSchedule =>
  readReminderSchedule({ timezone })

const getDefaultTimeZone = () => deviceTimeZone() || 'America/Los_Angeles'

export const FREQUENCIES: { value: Frequency; label: string }[] = [
  { value: 'once', label: 'Once' },
  { value: 'hours', label: 'Hourly' },
  { value: 'days', label: 'Daily' },
  { value: 'weeks', label: 'Weekly' },
  { value: 'months', label: 'Monthly' },
  { value: 'years', label: 'Yearly' },
]

export const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'].map((label, value) => ({
  value,
  label,
}))

export const MONTH_MODES: { value: ReminderSchedule['month_mode']; label: string }[] = [
  { value: 'day', label: 'Day of the month' },
  { value: 'last', label: 'Last day' },
  { value: 'nth', label: 'Nth weekday' },
]

export const ORDINALS = [
  { value: 1, label: 'First' },
  { value: 2, label: 'Second' },
  { value: 3, label: 'Third' },
  { value: 4, label: 'Fourth' },
  { value: 5, label: 'Fifth' },
  { value: -1, label: 'Last' },
]

export const MISSED_OPTIONS: { value: ReminderSchedule['missed']; label: string }[] = [
  { value: 'once', label: 'Send one late reminder, then continue' },
  { value: 'skip', label: 'Skip if more than 5 minutes late' },
]

import { deviceTimeZone } from '../../lib/time.ts'

/** When a reminder comes, once or again and again. The service works out the times. */
export interface ReminderSchedule {
  frequency: Frequency
  interval: number
  /** What a clock in `timezone` shows: "2026-12-23T08:30". */
  start: string
  timezone: string
  /** 0 is Sunday. */
  weekdays: number[]
  month_mode: 'day' | 'last' | 'nth'
  month_day: number
  /** The first to fifth, or -1 for the last. */
  ordinal: number
  weekday: number
  end: string | null
  max_count: number | null
  active_start: string | null
  active_end: string | null
  quiet_start: string | null
  quiet_end: string | null
  /** What becomes of one that couldn't be delivered in time. */
  missed: 'once' | 'skip'
  /** The zone doesn't follow the device. */
  travel: 'fixed'
}

export type Frequency = 'once' | 'hours' | 'days' | 'weeks' | 'months' | 'years'

export const defaultReminderSchedule = (timezone = ownZone()): ReminderSchedule => ({
  frequency: 'once',
  interval: 1,
  start: '',
  timezone,
  weekdays: [],
  month_mode: 'day',
  month_day: 1,
  ordinal: 1,
  weekday: 1,
  end: null,
  max_count: null,
  active_start: null,
  active_end: null,
  quiet_start: null,
  quiet_end: null,
  missed: 'once',
  travel: 'fixed',
})

/** A stored schedule, whole: what it lacks, or says null for, is as in a new one. */
export const readReminderSchedule = (
  stored: Partial<ReminderSchedule> | null | undefined,
): ReminderSchedule => ({
  ...defaultReminderSchedule(),
  ...(Object.fromEntries(
    Object.entries(stored ?? {}).filter(([, value]) => value !== null),
  ) as Partial<ReminderSchedule>),
})

const ownZone = () => deviceTimeZone() || 'America/Los_Angeles'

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

export const MISSED: { value: ReminderSchedule['missed']; label: string }[] = [
  { value: 'once', label: 'Send one late reminder, then continue' },
  { value: 'skip', label: 'Skip if more than 5 minutes late' },
]

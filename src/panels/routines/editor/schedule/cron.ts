export const FREQUENCIES = [
  { value: 'daily', label: 'Daily' },
  { value: 'weekdays', label: 'Every weekday (Mon-Fri)' },
  { value: 'weekly', label: 'Weekly (pick days)' },
  { value: 'biweekly', label: 'Every two weeks' },
  { value: 'monthly', label: 'Monthly' },
  { value: 'hourly', label: 'Hourly' },
] as const

export type ScheduleFrequency = (typeof FREQUENCIES)[number]['value']

/** The part of a routine's schedule that a cron expression can contain. */
export interface CronSchedule {
  schedule_frequency: ScheduleFrequency
  /** Time of day at which the routine runs, such as "08:00", in the schedule's time zone. */
  schedule_time: string
  /** Days of the week on which the routine runs. 0 is Sunday. */
  schedule_days: readonly number[]
  schedule_hourly_minute: number
}

/**
 * Placeholder for schedules that repeat every two weeks or monthly, because the service doesn't
 * take these from the cron expression but from the trigger config. It means February 31, which
 * never occurs.
 */
const NEVER_CRON = '0 0 31 2 *'

/** Returns a cron expression, such as "30 8 * * 1,3" for 8:30 on Mondays and Wednesdays. */
export function buildScheduleCron(schedule: CronSchedule): string {
  const { schedule_frequency, schedule_time, schedule_days, schedule_hourly_minute } = schedule
  const [hours, minutes] = (schedule_time || '08:00').split(':').map((part) => parseInt(part, 10))
  const hour = Number.isNaN(hours ?? NaN) ? 8 : hours
  const time = `${minutes || 0} ${hour}`
  switch (schedule_frequency) {
    case 'weekdays':
      return `${time} * * 1-5`
    case 'weekly':
      return `${time} * * ${schedule_days.toSorted((a, b) => a - b).join(',') || '1'}`
    case 'hourly':
      return `${schedule_hourly_minute} * * * *`
    case 'biweekly':
    case 'monthly':
      return NEVER_CRON
    default:
      return `${time} * * *`
  }
}

/** The opposite of `buildScheduleCron`. */
export function parseScheduleCron(cron: string): CronSchedule {
  const parts = cron.trim().split(/\s+/)
  const minute = parts[0] ?? ''
  const hour = parts[1] ?? ''
  // The third and fourth part, the day of the month and the month, aren't used.
  const weekdays = parts[4] ?? ''
  return {
    schedule_frequency: getFrequency(hour, weekdays),
    schedule_time: `${padToTwoDigits(hour)}:${padToTwoDigits(minute)}`,
    schedule_days: weekdays
      .split(',')
      .filter((day) => /^[0-6]$/.test(day))
      .map(Number),
    schedule_hourly_minute: Number(minute) || 0,
  }
}

const getFrequency = (hour: string, weekdays: string): ScheduleFrequency => {
  if (hour === '*') return 'hourly'
  if (weekdays === '1-5') return 'weekdays'
  return weekdays === '*' ? 'daily' : 'weekly'
}

const padToTwoDigits = (part: string) => String(Number(part) || 0).padStart(2, '0')

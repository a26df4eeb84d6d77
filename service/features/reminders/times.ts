/*
 * Calculates when a reminder is next due and describes its repetition in words. The search goes
 * through the schedule interval by interval, lists the local times in each one, filters them, and
 * converts a time to an instant just before comparing it with the given moment. Until then, dates
 * and times are ISO strings, whose alphabetical order is also their order in time.
 */
import { addDaysToIsoDate, isIsoDate, getNoonInUtc } from '../../../src/lib/timeZones.ts'
import { WEEKDAYS, type ReminderSchedule } from '../../../src/panels/reminders/schedule.ts'
import { addMinutes, convertLocalTimeToDate } from '../../company/localTimes.ts'

/**
 * Ends the search for schedules in which no time passes the filters, which would otherwise loop
 * forever.
 */
const MAX_STEPS = 5000

/**
 * Returns the next time of a reminder's schedule after a given time, or null if the schedule has
 * ended.
 */
export function getNextScheduledTime(
  schedule: ReminderSchedule,
  after: Date,
  skipped: readonly string[] = [],
): Date | null {
  const { start, end, max_count, timezone, weekdays, frequency } = schedule
  let count = 0
  for (let step = 0; step < MAX_STEPS; step++)
    for (const local of getTimesInInterval(schedule, step)) {
      const day = local.slice(0, 10)
      // The end day itself still counts, because the search stops at the first later day.
      if (end && day > end) return null
      // The first week can contain days before the start, so they are dropped here. Times that are
      // filtered out don't use up max_count.
      const isWanted =
        local >= start &&
        (frequency === 'weeks' || weekdays.length === 0 || weekdays.includes(getWeekday(day))) &&
        isTimeAllowed(schedule, local.slice(11))
      if (!isWanted) continue
      // Past and skipped times count too, so this has to come before the check below. With a daily
      // schedule from January 30 and max_count 2, February 1 is the third time and ends the
      // search.
      if (max_count !== null && ++count > max_count) return null
      const instant = convertLocalTimeToDate(local, timezone)
      if (instant > after && !skipped.includes(day)) return instant
    }
  return null
}

/** Describes the schedule of a reminder, for example "Every 2 weeks on Fri". */
export function describeSchedule({ frequency, interval, weekdays, end }: ReminderSchedule): string {
  const every = interval === 1 ? frequency.slice(0, -1) : `${interval} ${frequency}`
  const days = WEEKDAYS.filter(({ value }) => weekdays.includes(value)).map(({ label }) => label)
  return `Every ${every}${days.length ? ` on ${days.join(', ')}` : ''}${end ? ` until ${end}` : ''}`
}

/**
 * Returns the local times in one interval of a reminder's schedule. A weekly schedule, for example,
 * can have several days in a week.
 */
function getTimesInInterval(schedule: ReminderSchedule, intervalIndex: number): string[] {
  const { frequency, interval, start, weekdays } = schedule
  const [date = '', time = ''] = start.split('T')
  // An interval of 0 is treated as 1, so that the steps still advance.
  const steps = intervalIndex * Math.max(1, interval)
  const toDateTimeOnDay = (day: string) => `${day}T${time}`
  switch (frequency) {
    case 'once':
      return intervalIndex === 0 ? [start] : []
    case 'hours':
      return [addMinutes(start, steps * 60)]
    case 'days':
      return [toDateTimeOnDay(addDaysToIsoDate(date, steps))]
    case 'weeks': {
      // For Friday, January 30 (weekday 5), step 0 gives Sunday, January 25. With an interval of
      // 2, step 1 adds 14 - 5 = 9 days and gives February 8, whose Friday is February 13.
      const sunday = addDaysToIsoDate(date, steps * 7 - getWeekday(date))
      const selectedWeekdays = weekdays.length > 0 ? weekdays : [getWeekday(date)]
      return WEEKDAYS.filter(({ value }) => selectedWeekdays.includes(value)).map(({ value }) =>
        toDateTimeOnDay(addDaysToIsoDate(sunday, value)),
      )
    }
    case 'months':
      return getScheduledDaysInMonth(schedule, getMonthAfter(date, steps)).map(toDateTimeOnDay)
    case 'years': {
      const day = `${Number(date.slice(0, 4)) + steps}${date.slice(4)}`
      // A yearly schedule for February 29 uses March 1 in years without this day.
      return [toDateTimeOnDay(isIsoDate(day) ? day : addDaysToIsoDate(`${day.slice(0, 8)}28`, 1))]
    }
  }
}

function getScheduledDaysInMonth(schedule: ReminderSchedule, month: string): string[] {
  const days = Array.from(
    { length: 31 },
    (_, day) => `${month}-${String(day + 1).padStart(2, '0')}`,
  )
  const real = days.filter(isIsoDate)
  if (schedule.month_mode === 'last') return real.slice(-1)
  // In February, day 30 is beyond the end of the list, so the result is empty and the month is
  // skipped.
  if (schedule.month_mode === 'day') return real.slice(schedule.month_day - 1).slice(0, 1)
  const { ordinal, weekday } = schedule
  const matches = real
    .filter((day) => getWeekday(day) === weekday)
    .at(ordinal > 0 ? ordinal - 1 : ordinal)
  return matches ? [matches] : []
}

function isTimeAllowed(schedule: ReminderSchedule, time: string): boolean {
  const { active_start, active_end, quiet_start, quiet_end } = schedule
  // A range such as 20:00 to 07:00 spans midnight, so a time needs to meet just one of the two
  // conditions. The end is exclusive.
  const isTimeBetween = (from: string, until: string) =>
    from <= until ? from <= time && time < until : from <= time || time < until
  if (active_start && active_end && !isTimeBetween(active_start, active_end)) return false
  return !(quiet_start && quiet_end && isTimeBetween(quiet_start, quiet_end))
}

const getWeekday = (date: string) => getNoonInUtc(date).getUTCDay()

function getMonthAfter(date: string, monthCount: number): string {
  // Counting from the first of the month prevents an overflow: January 31 plus one month would
  // land in March.
  const noon = getNoonInUtc(`${date.slice(0, 7)}-01`)
  noon.setUTCMonth(noon.getUTCMonth() + monthCount)
  return noon.toISOString().slice(0, 7)
}

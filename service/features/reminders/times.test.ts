/*
 * Checks getNextScheduledTime against a table of schedules, each starting on Friday, January 30,
 * 2026 at 08:00 in Los Angeles. A row overrides parts of that schedule and names the time to
 * search after, and the helper turns the result into a UTC string. A null result becomes undefined
 * through the optional chaining, so rows for ended schedules expect undefined.
 */
import { expect, test } from 'vitest'
import {
  defaultReminderSchedule,
  type ReminderSchedule,
} from '../../../src/panels/reminders/schedule.ts'
import { getNextScheduledTime } from './times.ts'

/** In Los Angeles, daylight saving time begins on March 8 and ends on November 1 in 2026. */
const getNextIsoTime = (
  schedule: Partial<ReminderSchedule>,
  after: string,
  skipped: string[] = [],
) =>
  getNextScheduledTime(
    { ...defaultReminderSchedule('America/Los_Angeles'), start: '2026-01-30T08:00', ...schedule },
    new Date(after),
    skipped,
  )?.toISOString()

// The expected UTC hour shows the clock change: 08:00 is 16:00Z in February but 15:00Z from March
// 8. The hourly row starts at 20:00 local time and expects 07:00, because the end of the quiet
// hours is already allowed.
test.each<[string, Partial<ReminderSchedule>, string, string | undefined]>([
  ['once', {}, '2026-01-01T00:00:00Z', '2026-01-30T16:00:00.000Z'],
  ['once, after this time has passed', {}, '2026-02-01T00:00:00Z', undefined],
  [
    'every second Friday, after the clocks were changed',
    { frequency: 'weeks', interval: 2, weekdays: [5] },
    '2026-03-01T00:00:00Z',
    '2026-03-13T15:00:00.000Z',
  ],
  [
    'on the 30th of each month, which February doesn’t have',
    { frequency: 'months', month_day: 30 },
    '2026-02-01T00:00:00Z',
    '2026-03-30T15:00:00.000Z',
  ],
  [
    'on the last Monday',
    { frequency: 'months', month_mode: 'nth', ordinal: -1, weekday: 1 },
    '2026-02-01T00:00:00Z',
    '2026-02-23T16:00:00.000Z',
  ],
  [
    'twice, after both times have passed',
    { frequency: 'days', max_count: 2 },
    '2026-02-01T00:00:00Z',
    undefined,
  ],
  [
    'hourly, but not at night',
    { frequency: 'hours', quiet_start: '20:00', quiet_end: '07:00' },
    '2026-01-31T04:00:00Z',
    '2026-01-31T15:00:00.000Z',
  ],
])('the next time of a reminder is calculated correctly: %s', (_, schedule, after, expected) => {
  expect(getNextIsoTime(schedule, after)).toBe(expected)
})

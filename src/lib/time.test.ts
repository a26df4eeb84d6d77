import { expect, test } from 'vitest'
import {
  countDaysAgo,
  formatDate,
  formatElapsed,
  formatDateTime,
  formatTimerDuration,
  formatLocalIsoDate,
  formatLocalIsoDateTime,
  parseTimeFromService,
  formatTimeAgo,
  convertLocalTimeToUtc,
} from './time.ts'

test.each([
  ['2026-12-22 09:30:00', 'utc', Date.UTC(2026, 11, 22, 9, 30)],
  ['2026-12-22T09:30:00.123456Z', 'local', Date.UTC(2026, 11, 22, 9, 30, 0, 123)],
  ['2026-12-22T09:30:00-0500', 'local', Date.UTC(2026, 11, 22, 14, 30)],
  ['2026-12-22', 'utc', new Date(2026, 11, 22).getTime()],
  ['2026-12-22 09:30', 'local', new Date(2026, 11, 22, 9, 30).getTime()],
  ['soon', 'utc', undefined],
  ['', 'utc', undefined],
  [null, 'utc', undefined],
] as const)('%j is parsed as %s time if it has no time zone', (text, ifNoZone, expected) => {
  expect(parseTimeFromService(text, { ifNoZone })?.getTime()).toBe(expected)
})

test.each(['2026-12-22T08:30', '0002-12-22T08:30'])(
  'the local time %s stays the same when it is converted to UTC and back',
  (text) => {
    const sent = convertLocalTimeToUtc(text)
    expect(sent).toMatch(/Z$/)
    expect(formatLocalIsoDateTime(new Date(sent!))).toBe(text)
  },
)

test.each(['', '122026-12-22T08:30', 'soon'])('localToUtc returns null for %j', (text) => {
  expect(convertLocalTimeToUtc(text)).toBeNull()
})

const clock = { zone: 'America/New_York' }

test.each([
  ['2026-01-05 20:07:00', clock, 'Jan 5, 2026', 'Jan 5, 2026, 3:07 PM'],
  ['2026-01-05 02:07:00', { ...clock, year: false }, 'Jan 4', 'Jan 4, 9:07 PM'],
  [Date.UTC(2026, 0, 5, 20, 7), clock, 'Jan 5, 2026', 'Jan 5, 2026, 3:07 PM'],
  ['2026-01-05', clock, 'Jan 5, 2026', 'Jan 5, 2026'],
  [
    '2026-01-05T15:07',
    { ifNoZone: 'local', zone: 'Mars/Base' },
    'Jan 5, 2026',
    'Jan 5, 2026, 3:07 PM',
  ],
  ['soon', {}, '', ''],
  [null, {}, '', ''],
  [new Date(Number.NaN), {}, '', ''],
] as const)(
  'the time %j in the style %j is formatted as the day %j and the moment %j',
  (time, style, day, moment) => {
    expect(formatDate(time, style)).toBe(day)
    expect(formatDateTime(time, style)).toBe(moment)
  },
)

test('countDaysAgo counts calendar days, not periods of 24 hours', () => {
  const now = new Date(2026, 2, 30, 0, 5)
  expect(countDaysAgo(new Date(2026, 2, 29, 23, 55), now)).toBe(1)
  expect(countDaysAgo(new Date(2026, 2, 28, 0, 1), now)).toBe(2)
  expect(countDaysAgo(new Date(2026, 2, 31), now)).toBe(-1)
  expect(formatLocalIsoDate(now)).toBe('2026-03-30')
  expect(formatLocalIsoDateTime(now)).toBe('2026-03-30T00:05')
})

const MINUTE = 60_000
const DAY = 1440 * MINUTE

test.each([
  [-DAY, 'just now'],
  [MINUTE - 1, 'just now'],
  [MINUTE, '1m ago'],
  [60 * MINUTE, '1h ago'],
  [DAY, '1d ago'],
  [30 * DAY - 1, '29d ago'],
  [45 * DAY, '1mo ago'],
  [360 * DAY, '1y ago'],
  [800 * DAY, '2y ago'],
])('a time %i ms ago is shown as %s', (ms, text) => {
  expect(formatTimeAgo(new Date(0), new Date(ms))).toBe(text)
})

test.each([
  [-0.4, '0:00'],
  [75.9, '1:15'],
  [3600, '60:00'],
])('a timer shows %d seconds as %s', (seconds, text) => {
  expect(formatTimerDuration(seconds)).toBe(text)
})

test.each([
  [0, '0s'],
  [59.9, '59s'],
  [60, '1m 0s'],
  [3725, '62m 5s'],
])('a duration of %d seconds is shown as "%s"', (seconds, text) => {
  expect(formatElapsed(seconds)).toBe(text)
})

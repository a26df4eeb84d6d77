/*
 * Checks how dates and times are formatted and parsed for websites, event calendars and daily
 * runs. The device is pinned to Chicago before each test, because times given in UTC or a fixed
 * offset are converted to the device's zone and would otherwise depend on the machine. Times
 * without an offset in a named zone are expected back unconverted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  formatEventRange,
  formatScheduleTime,
  formatSiteDateTime,
  formatTimeOfDay,
  formatUsDate,
  formatUtcDateTime,
  isLocalDateTime,
  convertUsDateToIso,
} from './times.ts'

/** Simulates a device in Chicago. */
beforeEach(() => {
  // The real method has to run before the spy is installed, because the spy replaces it on the
  // prototype and so for every formatter.
  const options = new Intl.DateTimeFormat('en-US', {
    timeZone: 'America/Chicago',
  }).resolvedOptions()
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(options)
})
afterEach(() => void vi.restoreAllMocks())

/** Some platforms put a narrow no-break space before AM and PM. */
const normalizeSpaces = (text: string) => text.replaceAll('\u202f', ' ')

test.each([
  ['00:05', '12:05 AM'],
  ['12:00', '12:00 PM'],
  ['13:30:00', '1:30 PM'],
  ['9:05', '9:05 AM'],
  ['', 'Not set'],
])('the time of day %j is formatted as %j', (time, shown) => {
  expect(formatTimeOfDay(time)).toBe(shown)
})

// With "+02:00", 18:00 is 16:00 UTC, which is 10:00 AM in Chicago. With the unknown zone
// "Mars/Base", the value's own +0100 gives 17:00 UTC, and the display falls back to the device's
// zone.
test.each([
  ['2026-03-05 18:00:00', 'America/New_York', '03/05/2026, 6:00 PM'],
  ['2026-03-05 18:00:00', '', '03/05/2026, 6:00 PM'],
  ['2026-03-05', 'America/New_York', '03/05/2026, Not set'],
  ['2026-03-05 18:00:00', 'utc', '03/05/2026, 12:00 PM CST'],
  ['2026-03-05 18:00:00', '+02:00', '03/05/2026, 10:00 AM CST'],
  ['2026-03-05T18:00:00Z', 'America/New_York', '03/05/2026, 1:00 PM EST'],
  ['2026-03-05T18:00:00+0100', 'Mars/Base', '03/05/2026, 11:00 AM CST'],
  ['soon', 'UTC', 'Date unavailable'],
  ['', 'UTC', 'Date unavailable'],
])('the time %j on a website with the time zone %j is displayed as %j', (value, zone, shown) => {
  expect(normalizeSpaces(formatSiteDateTime(value, zone))).toBe(shown)
})

test('UTC times are shown in the site’s time zone, or the device’s if the site uses UTC', () => {
  const formatUtc = (value: string, zone: string) => normalizeSpaces(formatUtcDateTime(value, zone))
  expect(formatUtc('2026-03-05 18:00:00', 'America/New_York')).toBe('03/05/2026, 1:00 PM EST')
  expect(formatUtc('2026-03-05 18:00:00', 'GMT')).toBe('03/05/2026, 12:00 PM CST')
  expect(formatUtc('', 'UTC')).toBe('Date unavailable')
})

// The fixed day in March decides between CST and CDT. 06:00 at +02:00 is 04:00 UTC, so Chicago
// shows 10:00 PM of the evening before, without a date.
test.each([
  ['06:00', 'America/New_York', '6:00 AM'],
  ['06:00', '+02:00', '10:00 PM CST'],
  ['06:00:00', 'UTC', '12:00 AM CST'],
  ['soon', 'UTC', 'Not set'],
])(
  'a calendar workflow that runs daily at %s in the time zone %s shows its time as %s',
  (time, zone, shown) => {
    expect(normalizeSpaces(formatScheduleTime(time, zone, new Date('2026-03-05T12:00Z')))).toBe(
      shown,
    )
  },
)

// The end of an all-day event is exclusive: an end of March 6 minus one day equals the start, so a
// single date is shown. An empty end also falls back to the start.
test.each([
  ['2026-03-05', '2026-03-06', true, '03/05/2026 · All day'],
  ['2026-03-05', '2026-03-08', true, '03/05/2026 – 03/07/2026 · All day'],
  ['2026-03-05', '', true, '03/05/2026 · All day'],
  ['2026-03-05 18:00:00', '', false, '03/05/2026, 6:00 PM'],
  ['2026-03-05 18:00:00', '2026-03-05 19:30:00', false, '03/05/2026, 6:00 PM – 7:30 PM'],
  [
    '2026-03-05 22:00:00',
    '2026-03-06 02:00:00',
    false,
    '03/05/2026, 10:00 PM – 03/06/2026, 2:00 AM',
  ],
])('an event from %j to %j (all day: %s) is shown as %j', (start, end, all_day, shown) => {
  expect(formatEventRange({ start, end, all_day }, 'America/New_York')).toBe(shown)
})

test.each([
  ['3/5/2026', '2026-03-05'],
  ['02/29/2028', '2028-02-29'],
  ['02/30/2026', ''],
  ['13/01/2026', ''],
  ['01/01/1899', ''],
  ['03/05/202', ''],
  ['', ''],
])('the US date %j is read as %j', (text, date) => {
  expect(convertUsDateToIso(text)).toBe(date)
  // For a rejected date the checked text is just "T12:00", which must not pass as a date and time.
  expect(isLocalDateTime(`${date}T12:00`)).toBe(date !== '')
})

test('`formatUsDate` formats ISO dates as US dates, and returns “Date unavailable” for other texts', () => {
  expect(formatUsDate('2026-03-05')).toBe('03/05/2026')
  expect(formatUsDate('5 March')).toBe('Date unavailable')
})

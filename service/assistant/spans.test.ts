/*
 * Checks how phrases are turned into day ranges and into future moments. The clock is frozen at
 * ten in the morning on December 24, 2026, and the expected values depend on it. Being so close to
 * the end of the year, many phrases cross into the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatLocalIsoDateTime } from '../../src/lib/time.ts'
import { parseDateRangeOrAge, parseFutureTime } from './spans.ts'

// The tests run on a Thursday.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-12-24T10:00') }))
// Restores the real clock so that the frozen date doesn't carry over.
afterEach(() => vi.useRealTimers())

// Both ends are included. “More than 30 days late” ends 31 days back, on November 23. March is
// nine months behind December, so the closest one is in 2027.
test.each([
  ['What is due today?', '2026-12-24', '2026-12-24'],
  ['What is due this week?', '2026-12-21', '2026-12-27'],
  ['Who called in the last seven days?', '2026-12-17', '2026-12-24'],
  ['What has changed since Monday?', '2026-12-21', '2026-12-24'],
  ['What changed since yesterday?', '2026-12-23', '2026-12-24'],
  ['What has to be paid by Friday?', '2026-12-24', '2026-12-25'],
  ['What did we spend in November?', '2026-11-01', '2026-11-30'],
  ['Which posts are planned for March?', '2027-03-01', '2027-03-31'],
  ['How did last month go?', '2026-11-01', '2026-11-30'],
  ['Which invoices are more than 30 days late?', '1970-01-01', '2026-11-23'],
  ['What is planned on January 5?', '2027-01-05', '2027-01-05'],
  ['Who called since the 3rd of December?', '2026-12-03', '2026-12-24'],
  ['What is due by 2027-01-09?', '2026-12-24', '2027-01-09'],
  ['Who is off from Friday to Monday?', '2026-12-25', '2026-12-28'],
  ['Who is off from 30 December till 4 January?', '2026-12-30', '2027-01-04'],
  ['Who is off between Dec. 30 and Jan 4?', '2026-12-30', '2027-01-04'],
  ['Which ladders may we use?', undefined, undefined],
])('“%s” refers to the days from %s to %s', (text, from, to) => {
  // A text without a date gives null, which becomes an empty object, so both kinds of row share
  // one assertion.
  expect(parseDateRangeOrAge(text) ?? {}).toEqual(from ? { from, to } : {})
})

// Without a time of day, nine o'clock is used. “On Thursday at nine” has passed and moves a week
// ahead, while “today at nine” stays.
test.each([
  ['tomorrow at ten', '2026-12-25T10:00'],
  ['on Monday at four', '2026-12-28T16:00'],
  ['by Friday at noon', '2026-12-25T12:00'],
  ['in two hours', '2026-12-24T12:00'],
  ['in half an hour', '2026-12-24T10:30'],
  ['on Tuesday night', '2026-12-29T18:00'],
  ['on January 5 at night', '2027-01-05T09:00'],
  ['tomorrow noon', '2026-12-25T12:00'],
  ['tomorrow 8am', '2026-12-25T08:00'],
  ['friday 15:00', '2026-12-25T15:00'],
  ['today at 2:30 pm', '2026-12-24T14:30'],
  ['today at 12 am', '2026-12-24T00:00'],
  ['tomorrow at 06:00', '2026-12-25T06:00'],
  // Nine o'clock has already passed today.
  ['at nine', '2026-12-25T09:00'],
  ['on January 5, 2027 at ten', '2027-01-05T10:00'],
  ['next week', '2026-12-28T09:00'],
  ['next Thursday', '2026-12-31T09:00'],
  ['on Thursday at eleven', '2026-12-24T11:00'],
  ['on Thursday at nine', '2026-12-31T09:00'],
  ['today at nine', '2026-12-24T09:00'],
  // Requested dates are in the future.
  ['on December 20', '2027-12-20T09:00'],
  ['the day after tomorrow', '2026-12-26T09:00'],
  ['for the roof', null],
])('the time in “%s” is understood as %s', (text, moment) => {
  const meant = parseFutureTime(text)
  // The result is in UTC, so it is converted to local time before comparing, which keeps the table
  // valid in other time zones. Null passes through unchanged.
  expect(meant && formatLocalIsoDateTime(new Date(meant))).toBe(moment)
})

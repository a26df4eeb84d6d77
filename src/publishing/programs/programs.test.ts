/*
 * Checks the functions that build a schedule's request, format times and search time zones. They
 * are called directly, without rendering a component or sending a request.
 */
import { expect, test } from 'vitest'
import { getDefaultSchedule, buildTopicSuggestionsRequest, type Schedule } from './schedule.ts'
import { searchTimeZones } from './TimezoneSelect.tsx'
import { formatClockTime, formatProgramDateTime } from './formatting.ts'

// Twelve is the edge case: 12 % 12 is 0, so 12:15 AM becomes 00:15, and PM adds 12 again. The last
// row takes PM and minute 00 from the defaults, so hour 1 becomes 13:00.
test.each<[Partial<Schedule>, object]>([
  [
    { hour: 12, half: 'AM', minute: '15' },
    { frequency: 'weekly', weekday: 5, time: '00:15' },
  ],
  [
    { hour: 12, half: 'PM', minute: '15' },
    { frequency: 'weekly', weekday: 5, time: '12:15' },
  ],
  [
    { frequency: 'monthly', ordinal: 5, hour: 1 },
    { frequency: 'monthly', weekday: 5, ordinal: 5, time: '13:00' },
  ],
])('the schedule %j is sent with the cadence %j', (input, cadence) => {
  const proposal = buildTopicSuggestionsRequest(
    { ...getDefaultSchedule('wordpress'), ...input },
    { channel: 'wordpress' },
  )
  expect(proposal.cadence).toEqual(cadence)
})

test('a recurring plan only sends the image style if images are generated', () => {
  const schedule = { ...getDefaultSchedule('mailchimp'), image_guidance: 'Warm' }
  const getSentGuidance = (generate_image: boolean) =>
    buildTopicSuggestionsRequest(
      { ...schedule, generate_image },
      { channel: 'mailchimp', listId: '7' },
    ).image_guidance
  expect([getSentGuidance(true), getSentGuidance(false)]).toEqual(['Warm', ''])
})

test.each([
  ['13:05', '1:05 PM'],
  ['00:30', '12:30 AM'],
  ['', '—'],
  ['soon', '—'],
  ['25:00', '—'],
])('the clock time %j is shown as %s', (time, shown) => {
  expect(formatClockTime(time)).toBe(shown)
})

// A time without an offset counts as UTC, so 19:30 is 2:30 PM in New York. An explicit offset of
// -05:00 keeps it at 7:30 PM.
test.each([
  ['2025-03-05 19:30:00', '03/05/2025, 2:30 PM EST'],
  ['2025-03-05T19:30:00-05:00', '03/05/2025, 7:30 PM EST'],
  ['', '—'],
  ['soon', '—'],
])('the time %j is shown as %s in New York', (time, shown) => {
  expect(formatProgramDateTime(time, 'America/New_York')).toBe(shown)
})

// Berlin doesn't match the search and stays only because it is selected, while Tokyo and UTC drop
// out.
test('a search for time zones always includes the selected one', () => {
  expect(searchTimeZones(' new york', 'Europe/Berlin', ['Asia/Tokyo'])).toEqual([
    'America/New_York',
    'Europe/Berlin',
  ])
})

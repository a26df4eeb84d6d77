/*
 * Checks the countdown texts, the error chosen for a failed request, and the reading of a stored
 * schedule that contains nulls. The request tests replace the global `fetch`, so it's restored
 * after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { reminderCountdown } from './reminderCountdown.ts'
import { reminderRequest } from './reminders.ts'
import { readReminderSchedule } from './schedule.ts'

afterEach(() => vi.unstubAllGlobals())

const MINUTE = 60
// Most rows sit at a change of format: 3599 seconds still shows minutes and seconds, while 3600
// shows "1h 0m". 49 hours are 2 days and 1 hour.
test.each([
  [-5, 'Due'],
  [0, 'Due'],
  [61, '1m 1s'],
  [60 * MINUTE - 1, '59m 59s'],
  [60 * MINUTE, '1h 0m'],
  [24 * 60 * MINUTE - 1, '23h 59m'],
  [49 * 60 * MINUTE, '2d 1h'],
])('a reminder in %i seconds shows the countdown “%s”', (seconds, text) => {
  expect(reminderCountdown(seconds * 1000, 0).text).toBe(text)
})

// The rows with status 200 are refusals sent with a successful code. Their `message` is the text
// of the reminder, so it must not appear as the error.
test.each([
  [
    200,
    { card_status: 'clarification', message: 'Call Dana', response: 'Which Dana?' },
    'Which Dana?',
  ],
  [
    200,
    { tool_result: { status: 'failed' }, message: 'Call Dana' },
    'The reminder was not changed.',
  ],
  [422, { error: 'Too late.', message: 'No.', response: 'Hm.' }, 'Too late.'],
  [422, { response: 'It is over.' }, 'It is over.'],
  [500, {}, 'HTTP 500'],
])(
  'a failed reminder request with the status %i and %j shows the error “%s”',
  async (status, body, reason) => {
    vi.stubGlobal('fetch', async () => Response.json(body, { status }))
    await expect(reminderRequest('/api/reminders', { method: 'POST' })).rejects.toThrow(reason)
  },
)

test('a saved reminder schedule with null values can be edited', () => {
  const stored = { frequency: 'weeks', weekdays: null, start: null, end: null }
  // Null becomes an empty list or text for `weekdays` and `start`, but `end` is optional and stays
  // null.
  expect(readReminderSchedule(stored)).toMatchObject({
    frequency: 'weeks',
    weekdays: [],
    start: '',
    end: null,
  })
})

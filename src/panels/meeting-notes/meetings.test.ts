/*
 * Checks how meeting data is read and formatted, and which recording actions each status allows.
 * The cases are tables of input and expected result.
 */
import { expect, test } from 'vitest'
import {
  formatMeetingDate,
  formatMeetingDuration,
  readMeeting,
  getTranscriptionProgress,
  getAllowedRecordingActions,
  type Meeting,
} from './meetings.ts'

/**
 * Goes through the real reader, so a case names only the fields that matter to it.
 */
const meeting = (facts: Partial<Meeting>) => readMeeting({ id: 1, ...facts })!

// Minutes are rounded before they are split into hours: 29 seconds round to 0 minutes, and 3725
// seconds to 62, which is 1h 2m. Zero gives an empty text.
test.each([
  [0, ''],
  [29, '0 min'],
  [2700, '45 min'],
  [3725, '1h 2m'],
])('a meeting of %s seconds has the duration “%s”', (seconds, text) => {
  expect(formatMeetingDuration(seconds)).toBe(text)
})

test('the date of a meeting is the same in every time zone, and attendees and action items are also read from JSON strings', () => {
  expect(formatMeetingDate('2025-03-05 00:30:00')).toBe('Mar 5, 2025')
  expect(formatMeetingDate('soon')).toBe('')
  // The lone brace is invalid JSON and has to give an empty list.
  const read = readMeeting({ id: 1, attendees: '["Joan"]', action_items: '{' })
  expect(read).toMatchObject({ attendees: ['Joan'], action_items: [] })
})

test.each([
  ['draft', false, 'clear'],
  ['uploading', false, 'clear transcribe'],
  ['transcribing', false, ''],
  ['transcribed', true, 'clear analyze'],
  ['transcribed', false, 'clear'],
  ['analyzing', true, ''],
  ['complete', true, ''],
  ['failed', false, 'clear transcribe'],
  ['failed', true, 'clear analyze'],
  ['archived', true, 'clear'],
])(
  'actions for the recording of a meeting with the status %s (has a transcript: %s): %s',
  (status, hasTranscript, ways) => {
    // The allowed names are joined in the order of the returned object's keys, so reordering those
    // keys breaks the expected texts.
    const open = Object.entries(getAllowedRecordingActions(meeting({ status }), hasTranscript))
    expect(open.flatMap(([name, isOpen]) => (isOpen ? name : [])).join(' ')).toBe(ways)
  },
)

test.each([
  ['', 'Queued...', 5],
  ['diarizing', 'Identifying speakers...', 85],
  ['polishing', 'Processing...', 10],
])('the transcription step %s is displayed as %s', (progress_step, label, percent) => {
  expect(getTranscriptionProgress(meeting({ progress_step }))).toEqual({ label, percent })
})

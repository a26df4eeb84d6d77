/*
 * Checks how the times of an event draft change when its start moves or "All day" is switched, and
 * which day counts as its last. The functions return only the changed fields, which some tests
 * merge into the draft.
 */
import { expect, test } from 'vitest'
import {
  getAllDayEventTimes,
  getDraftChangesForNewStart,
  getLastDayOfEvent,
  restoreTimesAfterAllDay,
} from './eventTimes.ts'

test('changing the start of a calendar event also moves its end', () => {
  const recurrence = { frequency: 'weekly', until: '2027-01-25' }
  const night = { start: '2026-12-26T21:00', end: '2026-12-27T02:00', recurrence }
  // The five hours are kept, so 20:30 leads to 01:30 on the next day. The recurrence is absent
  // because the series still ends after the new start.
  expect(getDraftChangesForNewStart(night, '2027-01-01T20:30')).toEqual({
    start: '2027-01-01T20:30',
    end: '2027-01-02T01:30',
  })
  expect(getDraftChangesForNewStart(night, '')).toEqual({ start: '' })
  const cleared = { ...night, start: '' }
  // The old end, 02:00 on December 27, is still later than the new start, so it stays.
  expect(getDraftChangesForNewStart(cleared, '2026-12-26T22:00')).toEqual({
    start: '2026-12-26T22:00',
  })
  // Here the old end has passed and no length is known, so the event gets half an hour.
  expect(getDraftChangesForNewStart(cleared, '2026-12-28T22:00').end).toBe('2026-12-28T22:30')
})

// A replaced day is 30 days after the new start: January 26 leads to February 25.
test.each([
  ['a chosen day is kept', 'weekly', '2027-01-25', '2027-01-25'],
  ['a day before the new start is replaced', 'weekly', '2027-01-26', '2027-02-25'],
  ['the day moves along if the event doesn’t repeat', 'none', '2027-01-10', '2027-02-09'],
])('the last day of a series after its start was changed: %s', (_, frequency, day, until) => {
  const recurrence = { frequency, until: '2027-01-25' }
  const draft = { start: '2026-12-26T21:00', end: '2026-12-26T22:00', recurrence }
  expect({ ...draft, ...getDraftChangesForNewStart(draft, `${day}T21:00`) }.recurrence.until).toBe(
    until,
  )
})

// An end at exactly midnight belongs to the day before, so the third event takes up one day, not
// two.
test.each([
  ['an event of one hour', '2026-01-31T15:00', '2026-01-31T16:00', '2026-02-01T00:00'],
  ['an event past midnight', '2026-01-31T21:00', '2026-02-01T02:00', '2026-02-02T00:00'],
  ['an event until midnight', '2026-01-31T21:00', '2026-02-01T00:00', '2026-02-01T00:00'],
])('turning “All day” on and off for %s restores its times', (_, start, end, midnight) => {
  const days = { start: '2026-01-31T00:00', end: midnight }
  expect(getAllDayEventTimes({ start, end })).toEqual({ all_day: true, ...days })
  expect(restoreTimesAfterAllDay(days, { start, end })).toEqual({ all_day: false, start, end })
})

// In the first case, 02:00 on January 31 would come before the start at 21:00, so the end moves to
// February 1.
test.each([
  [
    'an event past midnight that was shortened to one day',
    { start: '2026-01-31T21:00', end: '2026-02-01T02:00' },
    ['2026-01-31T21:00', '2026-02-01T02:00'],
  ],
  ['an event that never had times', undefined, ['2026-01-31T09:00', '2026-01-31T09:30']],
])(
  'after “All day” is turned off for %s, the event ends later than it starts',
  (_, before, [start, end]) => {
    const day = { start: '2026-01-31T00:00', end: '2026-02-01T00:00' }
    expect(restoreTimesAfterAllDay(day, before)).toEqual({ all_day: false, start, end })
  },
)

// For a repeating event the series' last day wins, whatever the end of the single event.
test.each([
  ['2026-01-31T15:00', 'none', '2026-01-31'],
  ['2026-02-01T00:00', 'none', '2026-01-31'],
  ['2026-01-31T15:00', 'weekly', '2026-03-01'],
] as const)(
  'the last day of an event that ends at %s (recurrence: %s) is %s',
  (end, frequency, day) => {
    expect(getLastDayOfEvent({ end, recurrence: { frequency, until: '2026-03-01' } })).toBe(day)
  },
)

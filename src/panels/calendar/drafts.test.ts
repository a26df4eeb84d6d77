import { expect, test } from 'vitest'
import { readWorkspace } from './calendar.ts'
import {
  createDraftFromEvent,
  getLastDayOfEvent,
  createEventDraft,
  getDefaultReminderTime,
  buildCalendarSettingsDraft,
  getAllDayEventTimes,
  restoreTimesAfterAllDay,
  getDraftChangesForNewStart,
} from './drafts.ts'
import { readEvents } from './events.ts'

const calendar = { can_edit: true, project_id: null }
const workspace = readWorkspace({
  timezone: 'Asia/Tokyo',
  calendars: [
    { ...calendar, id: 1, name: 'Crew' },
    { ...calendar, id: 2, name: 'Maya' },
    { ...calendar, id: 3, name: 'Harbor Street', project_id: 7 },
    { ...calendar, id: 4, name: 'Closed', can_edit: false, project_id: 8 },
  ],
  settings: { default_calendar_id: 2 },
})

test.each([
  [null, 14, 2, null],
  [7, 9, 3, '7'],
  [8, 9, undefined, undefined],
])(
  'default values of a new calendar event in the project %s at %i:00: calendar %s, linked project %s',
  (projectId, hour, calendar_id, link_id) => {
    const draft = createEventDraft(workspace, projectId, '2026-03-08', hour)
    expect([draft?.calendar_id, draft?.link_id]).toEqual([calendar_id, link_id])
    if (draft)
      expect([draft.start, draft.end, draft.recurrence.until]).toEqual([
        `2026-03-08T${hour === 9 ? '09' : 14}:00`,
        `2026-03-08T${hour === 9 ? '09' : 14}:30`,
        '2026-04-07',
      ])
  },
)

test.each([
  ['an event of one hour', '2026-01-31T15:00', '2026-01-31T16:00', '2026-02-01T00:00'],
  ['an event past midnight', '2026-01-31T21:00', '2026-02-01T02:00', '2026-02-02T00:00'],
  ['an event until midnight', '2026-01-31T21:00', '2026-02-01T00:00', '2026-02-01T00:00'],
])('turning “All day” on and off for %s restores its times', (_, start, end, midnight) => {
  const days = { start: '2026-01-31T00:00', end: midnight }
  expect(getAllDayEventTimes({ start, end })).toEqual({ all_day: true, ...days })
  expect(restoreTimesAfterAllDay(days, { start, end })).toEqual({ all_day: false, start, end })
})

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

const read = (event: object) => readEvents('Asia/Tokyo')([{ id: 1, ...event }])[0]!

test.each([
  // In the time zone of the event, this is the day before.
  [
    'in its own time zone',
    {
      start: '2026-01-06T01:00:00Z',
      end: '2026-01-06T02:00:00Z',
      timezone: 'America/Los_Angeles',
    },
    '2026-01-05T17:00',
    '2026-01-06T09:45',
  ],
  [
    'from the first occurrence of its series',
    {
      start: '2026-01-13T01:00:00Z',
      end: '2026-01-13T02:00:00Z',
      series_start: '2026-01-06T01:00:00Z',
    },
    '2026-01-06T10:00',
    '2026-01-13T09:45',
  ],
  [
    'with its date only',
    { start: '2026-01-05T00:00:00+00:00', end: '2026-01-06T00:00:00+00:00', isAllDay: true },
    '2026-01-05T00:00',
    '2026-01-04T23:45',
  ],
])('the form for editing a calendar event shows it %s', (_, event, start, reminder) => {
  expect(createDraftFromEvent(read(event), '2026-01-05').start).toBe(start)
  expect(getDefaultReminderTime(read(event), 'Asia/Tokyo')).toBe(reminder)
})

test('saved booking days and times that can’t be parsed are left out of the calendar’s settings form', () => {
  const { settings } = readWorkspace({
    settings: { booking_enabled: '0', weekdays_json: '[1,"2","x"]', times_json: 'oops' },
  })
  expect(buildCalendarSettingsDraft(settings)).toMatchObject({
    booking_enabled: false,
    weekdays: [1, 2],
    times: [],
  })
})

test('changing the start of a calendar event also moves its end', () => {
  const recurrence = { frequency: 'weekly', until: '2027-01-25' }
  const night = { start: '2026-12-26T21:00', end: '2026-12-27T02:00', recurrence }
  expect(getDraftChangesForNewStart(night, '2027-01-01T20:30')).toEqual({
    start: '2027-01-01T20:30',
    end: '2027-01-02T01:30',
  })
  expect(getDraftChangesForNewStart(night, '')).toEqual({ start: '' })
  const cleared = { ...night, start: '' }
  expect(getDraftChangesForNewStart(cleared, '2026-12-26T22:00')).toEqual({
    start: '2026-12-26T22:00',
  })
  expect(getDraftChangesForNewStart(cleared, '2026-12-28T22:00').end).toBe('2026-12-28T22:30')
})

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

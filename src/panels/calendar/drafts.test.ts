/*
 * Checks the initial values of the event form, for new and existing events, and the default
 * reminder time. Raw records pass through the same readers that the app's modules export, so the
 * tests cover both steps together.
 */
import { expect, test } from 'vitest'
import { readWorkspace } from './calendarRecords.ts'
import { createDraftFromEvent, createEventDraft, getDefaultReminderTime } from './drafts.ts'
import { readEvents } from './events.ts'

const calendar = { can_edit: true, project_id: null }
/**
 * The default calendar is deliberately not the first one, and project 8 has only a calendar that
 * can't be edited.
 */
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
    // For project 8 the draft is null, so both values compared below are undefined.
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
  // The form uses the event's zone and the start of its series, while the reminder uses Tokyo time
  // and this occurrence. In the first case, 01:00 UTC is 17:00 the day before in Los Angeles, but
  // 10:00 in Tokyo, so the reminder is at 09:45.
  expect(createDraftFromEvent(read(event), '2026-01-05').start).toBe(start)
  expect(getDefaultReminderTime(read(event), 'Asia/Tokyo')).toBe(reminder)
})

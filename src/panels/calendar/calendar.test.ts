/*
 * Tests the calendar's logic without rendering anything: ranges of days, reading and grouping
 * events, the column layout, colors, and the settings draft. Most tests pass raw records through
 * the real readers first, so they cover parsing as well as the function in their name. Times are
 * given in UTC or with an explicit offset, and the time zone is passed in, so the results don't
 * depend on the machine that runs them.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createCalendar } from './calendar.ts'
import { readWorkspace } from './calendarRecords.ts'
import { calendarViewDays, shiftCalendarRange } from './days.ts'
import { groupEventsByDay, filterCalendarEvents, readEvents } from './events.ts'
import { calendarSourceColor } from './labels.ts'
import { layoutTimedEvents } from './layoutTimedEvents.ts'
import { buildCalendarSettingsDraft } from './settings.ts'

// Weeks start on Sunday, and a month is padded to whole weeks. February 2026 starts on a Sunday
// and needs exactly 4 weeks (28 days), while August starts on a Saturday and needs 6 (42 days).
// The agenda starts at the given day itself.
test.each([
  ['2026-01-15', 'agenda', '2026-01-15', 14],
  ['2026-01-10', 'week', '2026-01-04', 7],
  ['2026-01-15', 'month', '2025-12-28', 35],
  ['2026-02-28', 'month', '2026-02-01', 28],
  ['2026-08-01', 'month', '2026-07-26', 42],
] as const)(
  'around %s, the calendar’s %s view starts on %s and has %i days',
  (anchor, view, first, count) => {
    const days = calendarViewDays(anchor, view)
    expect([days[0], days.length]).toEqual([first, count])
  },
)

// Paging by month leads to the first day of the month, which avoids dates that don't exist, such
// as February 31. The other views move by their own length: 7 days for a week, 14 for the agenda.
test.each([
  ['2026-01-31', 'month', 1, '2026-02-01'],
  ['2026-01-31', 'month', -1, '2025-12-01'],
  ['2026-01-31', 'week', -1, '2026-01-24'],
  ['2026-01-31', 'agenda', 1, '2026-02-14'],
] as const)(
  'paging the calendar from %s in the %s view by %i leads to %s',
  (anchor, view, steps, expected) => {
    expect(shiftCalendarRange(anchor, view, steps)).toBe(expected)
  },
)

/**
 * Nine hours ahead of UTC all year, so 15:00 UTC is midnight.
 */
const TOKYO = 'Asia/Tokyo'
/**
 * Adds the ID that the tests don't care about. Null entries are passed on as they are, to test
 * that the reader copes with them.
 */
const read = (events: readonly (object | null)[], zone: string) =>
  readEvents(zone)(events.map((event) => event && { id: 1, ...event }))
/**
 * The appended `Z` makes these times UTC. The start doubles as the key, so that a test can
 * recognize the event.
 */
const timed = (start: string, end: string, more = {}) => ({
  key: start,
  summary: start,
  start: `${start}Z`,
  end: `${end}Z`,
  ...more,
})
/**
 * The end is exclusive: an event from January 5 to January 7 covers the 5th and the 6th.
 */
const allDay = (start: string, end: string) => ({ key: start, start, end, isAllDay: true })

// In Tokyo, the first event lasts from 22:00 to 24:00 and must not appear on the 6th, while the
// second ends at 01:00 on the 6th. The event of a whole day keeps its written date, although its
// time would be 16:00 on the 6th in Tokyo.
test.each([
  ['until midnight', timed('2026-01-05T13:00', '2026-01-05T15:00'), ['05']],
  ['past midnight', timed('2026-01-05T14:00', '2026-01-05T16:00'), ['05', '06']],
  ['without a duration, at midnight,', timed('2026-01-05T15:00', '2026-01-05T15:00'), ['06']],
  ['that lasts two whole days', allDay('2026-01-05', '2026-01-07'), ['05', '06']],
  [
    'of a whole day whose dates include a time',
    allDay('2026-01-05T23:00:00-08:00', '2026-01-06'),
    ['05'],
  ],
  ['without valid times', { ...allDay('soon', 'later'), isAllDay: false }, []],
])(
  'in the time zone of Tokyo, a calendar event %s is listed on the days %j',
  (_, event, expected) => {
    const days = groupEventsByDay(read([event, null], TOKYO), ['2026-01-05', '2026-01-06'])
    const found = [...days].filter(([, events]) => events.length > 0)
    expect(found.map(([day]) => day.slice(-2))).toEqual(expected)
  },
)

test('a calendar event’s link to an unknown kind of record is ignored', () => {
  const linked = (link_kind: string) => ({
    ...allDay('2026-01-05', '2026-01-06'),
    link_kind,
    link_id: 7,
  })
  // With an unknown kind, the ID is dropped as well, since it can't be resolved alone. A valid
  // numeric ID is read as text.
  const events = read([linked('invoice'), linked('goal')], TOKYO)
  expect(events.map(({ link_kind, link_id }) => [link_kind, link_id])).toEqual([
    [null, null],
    ['goal', '7'],
  ])
})

test('calendar events are sorted by time, whatever time zone they were created in', () => {
  const at = (start: string) => ({ key: start, start, end: start, timezone: 'Yard/Shed' })
  const events = read(
    [
      at('2026-01-05T10:00:00+09:00'),
      at('2026-01-05T02:00:00Z'),
      allDay('2026-01-05', '2026-01-06'),
    ],
    TOKYO,
  )
  // 10:00+09:00 is 01:00 UTC and so comes before 02:00 UTC, although comparing the texts would
  // reverse them. The event of a whole day comes first.
  expect(events.map(({ key }) => key)).toEqual([
    '2026-01-05',
    '2026-01-05T10:00:00+09:00',
    '2026-01-05T02:00:00Z',
  ])
  // `Yard/Shed` isn't a time zone, so the event falls back to the zone that was passed to the
  // reader.
  expect(events.at(-1)?.timezone).toBe(TOKYO)
})

test('the calendar search also finds locations, and the project filter includes the events of project calendars', () => {
  const event = timed('2026-01-05T10:00', '2026-01-05T11:00', {
    location: '12 Harbor Street',
    scope: 'project',
  })
  // The event has no link to a project. It matches the project filter through its `scope` alone.
  const events = read([event], TOKYO)
  // The search ignores case and surrounding spaces. The text and the filter must both match, as
  // the next line shows.
  expect(filterCalendarEvents(events, ' harbor ', 'project')).toHaveLength(1)
  expect(filterCalendarEvents(events, 'harbor', 'goal')).toHaveLength(0)
  expect(filterCalendarEvents(events, 'quay', 'all')).toHaveLength(0)
})

// Each expected event is [start, end, column, columns].
test.each([
  ['a single event without a duration', ['10:00-10:00'], [[600, 601, 0, 1]]],
  [
    'three events that each overlap the next one',
    ['09:00-10:00', '09:30-10:30', '10:00-11:00'],
    [
      [540, 600, 0, 2],
      [570, 630, 1, 2],
      [600, 660, 0, 2],
    ],
  ],
  [
    'short events that would cover each other',
    ['09:00-09:10', '09:20-10:00'],
    [
      [540, 550, 0, 2],
      [560, 600, 1, 2],
    ],
  ],
  [
    'two events, one after the other',
    ['09:00-10:00', '10:00-11:00'],
    [
      [540, 600, 0, 1],
      [600, 660, 0, 1],
    ],
  ],
])('the week view places overlapping events in columns: %s', (_, times, expected) => {
  const day = '2026-01-05'
  const events = times.map((time) => {
    const [start, end] = time.split('-')
    return timed(`${day}T${start}`, `${day}T${end}`)
  })
  // Positions are minutes since midnight, so 09:30 is 570. In the chain of three events, the third
  // reuses column 0 because it starts when the first ends, yet all of them share a width of 2
  // columns. An event without a duration gets one minute, from 600 to 601.
  const placed = layoutTimedEvents(read(events, 'UTC'), day, 'UTC')
  expect(placed.map((it) => [it.start, it.end, it.column, it.columns])).toEqual(expected)
})

test('a calendar event past midnight fills the end of one day and the start of the next', () => {
  const events = read([timed('2026-01-05T23:00', '2026-01-06T01:00')], 'UTC')
  const minutes = (day: string) =>
    layoutTimedEvents(events, day, 'UTC').map((it) => [it.start, it.end])
  // 23:00 is minute 1380, and 1440 is the end of the day. The hour after midnight belongs to the
  // next day's layout.
  expect(minutes('2026-01-05')).toEqual([[1380, 1440]])
  expect(minutes('2026-01-06')).toEqual([[0, 60]])
})

test('Quorvin calendars keep their own color if it is valid; all others get a color that is derived from their key', () => {
  // The key is always `a`, so the derived hue is fixed: the hash modulo 360 is 340. For `gmail`,
  // even a valid color is ignored.
  const colorOf = (provider: string, color: string) =>
    calendarSourceColor({ provider, color, source_key: 'a' })
  expect(colorOf('qv', '#ABC')).toBe('#ABC')
  expect(colorOf('qv', '#12345678')).toBe('#12345678')
  // The hash of "a" is 0xe40c292c.
  for (const [provider, color] of [
    ['qv', 'red'],
    ['gmail', '#abc'],
  ] as const)
    expect(colorOf(provider, color)).toBe(`hsl(${0xe40c292c % 360} 65% 38%)`)
})

test('creating a calendar accepts a non-numeric ID in the response for other providers, but not for Quorvin’s own calendars', async () => {
  // Both calls get the same successful response, so only the provider decides whether the ID is
  // checked.
  vi.stubGlobal('fetch', async () => Response.json({ success: true, id: 'AQMkADAw=' }))
  // Registered before the assertions, so that the real `fetch` is restored even if one of them
  // fails.
  onTestFinished(() => void vi.unstubAllGlobals())
  await createCalendar({ name: 'Roofs', provider: 'outlook' })
  await expect(createCalendar({ name: 'Roofs', provider: 'qv' })).rejects.toThrow()
})

// The stored lists are JSON texts. A bad entry is dropped on its own (`"2"` becomes 2, `"x"` is
// left out), whereas a text that isn't valid JSON gives an empty list instead of an error.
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

import { expect, test } from 'vitest'
import { getWeekOrMonthPeriod } from '../../lib/period.ts'
import {
  getBudgetPercentAndTone,
  formatElapsedTime,
  formatTimeEntryTotals,
  getVarianceBadge,
  formatWorkDate,
} from './display.ts'
import { getTimeEntriesExportUrl } from './requests.ts'
import {
  sortUniqueNames,
  toTimeEntryDraft,
  NO_FILTERS,
  getEntryDateRange,
  readEntry,
} from './time.ts'

const createEntry = (hours: number | string, worker_name = 'Tom') =>
  readEntry({ id: 1, worker_name, hours, work_date: '2025-03-05 14:00:00' })!

test.each([
  [{}, '2024-12-30', '2025-01-05'],
  [{ from: '2024-11-01' }, '2024-11-01', '2025-01-05'],
  [{ to: '2024-12-31' }, '2024-12-30', '2024-12-31'],
])('with the filters %o, hours from %s to %s are loaded', (filters, from, to) => {
  // A Sunday still belongs to the week that began on Monday.
  const week = getWeekOrMonthPeriod('week', new Date(2025, 0, 5))
  expect(getEntryDateRange({ ...NO_FILTERS, ...filters }, week)).toEqual({ from, to })
})

test('logged hours that the service sends as strings are added up as numbers', () => {
  expect(
    formatTimeEntryTotals([createEntry('2.5'), createEntry(1), createEntry('0.25', 'Priya')]),
  ).toBe('3.8 hours across 2 workers · 3 entries')
  expect(formatTimeEntryTotals([createEntry('8')])).toBe('8.0 hours across 1 worker · 1 entry')
})

test('the date of a time entry is shown without its time of day, and an invalid date as “—”', () => {
  expect(toTimeEntryDraft(createEntry('2.5'))).toMatchObject({
    hours: 2.5,
    date: '2025-03-05',
    description: '',
  })
  expect(formatWorkDate('2025-03-05 23:30:00')).toBe('Mar 5, 2025')
  expect([formatWorkDate(''), formatWorkDate('soon')]).toEqual(['—', '—'])
})

test.each([
  [3909, '01:05:09'],
  [360_000, '100:00:00'],
  [-40, '00:00:00'],
])('a timer that was started %i seconds ago shows %s', (seconds, text) => {
  const started = '2026-12-01T08:00:00Z'
  expect(formatElapsedTime(started, Date.parse(started) + seconds * 1000)).toBe(text)
})

test.each([
  [-10, '▼ 10% faster', 'success'],
  [9.9, '≈ on track', 'accent'],
  [10, '▲ +10% slower', 'high'],
  [20, '▲ +20% slower', 'error'],
  [0, '≈ on track', 'accent'],
])('a performance variance of %s is shown as "%s"', (variance, label, tone) => {
  expect(getVarianceBadge(variance)).toEqual({ label, tone })
})

test.each([
  [74.9, 74.9, 'accent'],
  [75, 75, 'warning'],
  [90, 90, 'error'],
  [130, 100, 'error'],
])(
  'a budget with %d %% used has a progress bar of %d %% in the tone %s',
  (percent_used, percent, tone) => {
    expect(getBudgetPercentAndTone({ percent_used })).toEqual({ percent, tone })
  },
)

test('the time entry export uses the filtered dates, not the displayed week', () => {
  expect(getTimeEntriesExportUrl({ ...NO_FILTERS, worker: 'Tom' })).toBe('/api/time-entries/export')
  expect(getTimeEntriesExportUrl({ ...NO_FILTERS, from: '2026-12-01' })).toBe(
    '/api/time-entries/export?from=2026-12-01',
  )
})

test('worker and project choices have no duplicates, but names that differ in case are separate choices', () => {
  expect(sortUniqueNames(['Yard', '', null, 'Oak Lane', 'Yard', 'yard'])).toEqual([
    'Oak Lane',
    'yard',
    'Yard',
  ])
})

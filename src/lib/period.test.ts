import { expect, test } from 'vitest'
import {
  ALL_TIME,
  isCurrentPeriod,
  parseMonthPeriod,
  formatPeriodName,
  getWeekOrMonthPeriod,
  shiftPeriod,
} from './period.ts'

test.each([
  ['month', new Date(2028, 1, 29), '2028-02-01', '2028-02-29', 'February 2028'],
  ['month', new Date(2026, 11, 31, 23, 59), '2026-12-01', '2026-12-31', 'December 2026'],
  ['week', new Date(2025, 0, 6), '2025-01-06', '2025-01-12', 'Week 2, 2025'],
  ['week', new Date(2025, 0, 12, 23, 59), '2025-01-06', '2025-01-12', 'Week 2, 2025'],
  ['week', new Date(2025, 0, 5), '2024-12-30', '2025-01-05', 'Week 53, 2024'],
] as const)('start, end and name of the %s of %s', (unit, day, start, end, name) => {
  const period = getWeekOrMonthPeriod(unit, day)
  expect(period).toEqual({ unit, start, end })
  expect(formatPeriodName(period)).toBe(name)
})

test('the next or previous week or month can be in another year', () => {
  const january = getWeekOrMonthPeriod('month', new Date(2026, 0, 31))
  expect(shiftPeriod(january, -1).start).toBe('2025-12-01')
  expect(shiftPeriod(january, 1).end).toBe('2026-02-28')
  const week = getWeekOrMonthPeriod('week', new Date(2024, 11, 30))
  expect(shiftPeriod(week, 1).start).toBe('2025-01-06')
  expect(shiftPeriod(week, -1).end).toBe('2024-12-29')
})

test('from “All Time”, the next and the previous period are both the current month', () => {
  const now = new Date(2026, 11, 22)
  expect(shiftPeriod(ALL_TIME, -1, now).start).toBe('2026-12-01')
  expect(isCurrentPeriod(ALL_TIME, now)).toBe(false)
  expect(isCurrentPeriod(shiftPeriod(ALL_TIME, 1, now), now)).toBe(true)
})

test('parseMonthPeriod returns null for an empty, incomplete or invalid month', () => {
  expect(parseMonthPeriod('2026-02')?.end).toBe('2026-02-28')
  for (const text of ['', '0202-12', '2024-13']) expect(parseMonthPeriod(text)).toBeNull()
})

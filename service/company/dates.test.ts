/*
 * Checks the local time format by a round trip in a fixed time zone that differs from UTC.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { parseTimeFromService } from '../../src/lib/time.ts'
import { formatLocalSqlDateTime } from './dates.ts'

afterEach(() => vi.unstubAllEnvs())

test('a local time is parsed back to the same instant in any time zone', () => {
  vi.stubEnv('TZ', 'America/New_York')
  const instant = '2026-07-01T22:30:00.000Z'
  // New York is four hours behind UTC in July.
  expect(formatLocalSqlDateTime(instant)).toBe('2026-07-01 18:30')
  expect(
    parseTimeFromService(formatLocalSqlDateTime(instant), { ifNoZone: 'local' })?.toISOString(),
  ).toBe(instant)
})

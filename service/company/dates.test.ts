import { afterEach, expect, test, vi } from 'vitest'
import { parseServiceTime } from '../../src/lib/time.ts'
import { formatLocalTime } from './dates.ts'

afterEach(() => vi.unstubAllEnvs())

test('a local time is parsed back to the same instant in any time zone', () => {
  vi.stubEnv('TZ', 'America/New_York')
  const instant = '2026-07-01T22:30:00.000Z'
  expect(formatLocalTime(instant)).toBe('2026-07-01 18:30')
  expect(parseServiceTime(formatLocalTime(instant), { ifNoZone: 'local' })?.toISOString()).toBe(
    instant,
  )
})

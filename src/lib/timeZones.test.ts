import { expect, test, vi } from 'vitest'
import {
  addDaysToIsoDate,
  isIsoDate,
  getValidTimeZone,
  toZonedDateTimeLocal,
  zonedDateKey,
} from './timeZones.ts'

test.each([
  ['2026-03-28', 2, '2026-03-30'],
  ['2024-02-28', 1, '2024-02-29'],
  ['2026-01-01', -1, '2025-12-31'],
])('%s plus %i days is %s', (date, days, expected) => {
  expect(addDaysToIsoDate(date, days)).toBe(expected)
})

test.each([
  ['2026-01-05T15:00:00Z', 'Asia/Tokyo', '2026-01-06T00:00'],
  ['2026-01-05T15:00:00Z', 'America/Los_Angeles', '2026-01-05T07:00'],
  // Daylight saving time started that night.
  ['2026-03-08T10:30:00Z', 'America/Los_Angeles', '2026-03-08T03:30'],
  ['2026-03-08', 'America/Los_Angeles', '2026-03-08T00:00'],
])('the time %s in %s is %s', (value, zone, expected) => {
  expect(toZonedDateTimeLocal(value, zone)).toBe(expected)
  if (value.length > 10) expect(zonedDateKey(new Date(value), zone)).toBe(expected.slice(0, 10))
})

test('times in another time zone don’t depend on the date format of the system', () => {
  const { DateTimeFormat } = Intl
  const ofSystem = vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function (_, options) {
    return new DateTimeFormat('en-US', options)
  })
  // Formatters are cached, so no other test may use this time zone.
  expect(toZonedDateTimeLocal('2026-12-25T07:05:00Z', 'Europe/Oslo')).toBe('2026-12-25T08:05')
  ofSystem.mockRestore()
})

test('isIsoDate rejects invalid dates, and getValidTimeZone replaces unknown time zones', () => {
  expect(['2026-02-28', '2026-02-30', '2026-2-3', 'soon'].filter(isIsoDate)).toEqual(['2026-02-28'])
  expect(['Asia/Tokyo', 'Yard/Shed', '', null].map((zone) => getValidTimeZone(zone))).toEqual([
    'Asia/Tokyo',
    'UTC',
    'UTC',
    'UTC',
  ])
})

/*
 * Checks the exact wording of the dashboard's greeting, dates and times, mostly around the values
 * where the wording changes. The greeting and the relative times are compared with fixed dates
 * instead of the clock, so the result doesn't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { getGreeting, formatWeekdayAndDate, formatShortWeekdayAndDate } from '../start/greeting.ts'
import { formatAppointmentDateTime, formatShortTime, formatRelativeTime } from './labels.ts'

/**
 * Built from local date parts, so it is noon on January 5 in whatever time zone the tests run.
 */
const NOON = new Date(2026, 0, 5, 12)

test.each([
  ['11:59', 'Good morning, Maya'],
  ['12:00', 'Good afternoon, Maya'],
  ['16:59', 'Good afternoon, Maya'],
  ['17:00', 'Good evening, Maya'],
])('the greeting at %s is "%s"', (time, expected) => {
  expect(getGreeting('Maya', new Date(`2026-05-04T${time}:00`))).toBe(expected)
})

test('days are formatted like "Monday, January 5" or "Mon, May. 4"', () => {
  expect(formatWeekdayAndDate(NOON)).toBe('Monday, January 5')
  expect(formatShortWeekdayAndDate(new Date(2026, 4, 4))).toBe('Mon, May. 4')
})

// Halves round up, towards the future: 90 minutes is 1.5 hours and becomes 2, but -90 is -1.5 and
// becomes -1. Days start at 48 rounded hours, which is why 26 hours ago isn't "yesterday".
test.each([
  [-59, '59 minutes ago'],
  [0, 'this minute'],
  [-60, '1 hour ago'],
  [-90, '1 hour ago'],
  [89, 'in 1 hour'],
  [90, 'in 2 hours'],
  [47 * 60, 'in 47 hours'],
  [48 * 60, 'in 2 days'],
  [-26 * 60, '26 hours ago'],
])('a time %d minutes from now is shown as "%s"', (minutes, expected) => {
  const timestamp = new Date(NOON.getTime() + minutes * 60_000).toISOString()
  expect(formatRelativeTime(timestamp, NOON)).toBe(expected)
  // Times without a time zone are in UTC.
  expect(formatRelativeTime(timestamp.replace('T', ' ').replace('Z', ''), NOON)).toBe(expected)
})

test('an invalid time is shown as an empty string', () => {
  expect([
    formatRelativeTime('soon', NOON),
    formatShortTime(''),
    formatAppointmentDateTime(null),
  ]).toEqual(['', '', ''])
})

test.each([
  ['2026-01-07', 'Jan 7'],
  ['2026-01-07 15:07:00', 'Jan 7, 3:07 PM'],
])('an appointment at %s is shown as "%s" in every time zone', (stamp, expected) => {
  expect(formatAppointmentDateTime(stamp)).toBe(expected)
})

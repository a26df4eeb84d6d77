import { expect, test } from 'vitest'
import { formatAppointmentDay } from './requestLabels.ts'

test.each([
  ['2026-03-05', 'Mar 5, 2026'],
  ['March 5', 'March 5'],
  ['12/28', '12/28'],
  ['any morning', 'any morning'],
  ['', ''],
])('the appointment date "%s" is displayed as "%s"', (said, shown) => {
  expect(formatAppointmentDay(said)).toBe(shown)
})

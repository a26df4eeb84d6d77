import { expect, test } from 'vitest'
import { checkFields, type Checks } from './checks.ts'

const TRIP = { driver: '', van: null as number | null, start: '09:00', end: '08:00' }
const CHECKS: Checks<typeof TRIP> = {
  driver: 'Who drives?',
  van: 'Choose a van.',
  end: (end, { start }) => end < start && 'End time must be after start time.',
}

test.each<[string, Partial<typeof TRIP>, object]>([
  [
    'each invalid field has a message',
    {},
    { driver: 'Who drives?', van: 'Choose a van.', end: 'End time must be after start time.' },
  ],
  [
    'spaces count as empty, 0 does not',
    { driver: ' ', van: 0, end: '10:00' },
    { driver: 'Who drives?' },
  ],
  ['valid values have no messages', { driver: 'Dana', van: 2, start: '07:00' }, {}],
])('form checks: %s', (_what, values, found) => {
  expect(checkFields(CHECKS, { ...TRIP, ...values })).toEqual(found)
})

import { expect, test } from 'vitest'
import {
  callerMatchesSearch,
  readCall,
  sortCalls,
  splitFirstAndLastName,
  explainMissingCallContent,
} from './calls.ts'

const createCall = (id: number, facts: object = {}) =>
  readCall({ id, duration_seconds: 12, ...facts })!

test.each([
  ['', true],
  ['  ', true],
  ['rosa', true],
  ['LUND@', true],
  ['(212) 555', true],
  ['2125550100', true],
  ['212 555-01-00', true],
  ['+', true],
  ['()', false],
  ['rosa 212', false],
  ['555 0199', false],
])('searching callers for "%s" finds Rosa: %s', (search, isFound) => {
  const rosa = createCall(1, {
    caller_name: 'Rosa Lund',
    caller_email: 'rosa.lund@mail.example',
    caller_number: '+1 212-555-0100',
  })
  expect(callerMatchesSearch(rosa, search)).toBe(isFound)
})

test.each([
  ['date', 'desc', '4321'],
  ['date', 'asc', '1243'],
  ['type', 'asc', '4231'],
  ['type', 'desc', '3142'],
  ['phone', 'asc', '4321'],
  ['email', 'desc', '4321'],
] as const)('callers sorted by %s (%s) are listed in the order %s', (sort, direction, order) => {
  const calls = [
    createCall(1, { created_at: '2026-12-01', disposition: 'robocall', caller_number: '10' }),
    createCall(2, { created_at: '2026-12-02', disposition: 'no_interaction', caller_number: '9' }),
    createCall(3, { created_at: '2026-12-03', disposition: 'Robocall', caller_number: '9' }),
    createCall(4, { created_at: '2026-12-03', disposition: 'no_interaction', caller_number: null }),
  ]
  const ids = sortCalls(calls, { sort, direction }).map(({ id }) => id)
  expect(ids.join('')).toBe(order)
})

test.each([
  ['Mary Ann Smith', 'Mary', 'Ann Smith'],
  ['  Rosa ', 'Rosa', ''],
  ['', 'Unknown', ''],
])('the caller name "%s" is split into "%s" and "%s"', (name, first_name, last_name) => {
  expect(splitFirstAndLastName(name)).toEqual({ first_name, last_name })
})

test.each([
  [1, /after 1 second —/],
  [3, /after 3 seconds —/],
  [40, /for this 40s call/],
])(
  'a call of %i seconds without a transcript shows why the transcript is missing',
  (duration_seconds, words) => {
    expect(explainMissingCallContent(createCall(1, { duration_seconds }))).toMatch(words)
  },
)

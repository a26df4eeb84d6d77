import { expect, test } from 'vitest'
import { displayNameOrNotAvailable, joinNameParts } from './names.ts'

test.each([
  [['Joan', ' Milton '], 'Joan Milton'],
  [['Joan', null, '', 7, 'N/A'], 'Joan'],
  [['Norman None'], 'Norman None'],
  [[' Unknown Caller ', '(null)', undefined], ''],
])('the name parts %j are joined as %j', (parts, name) => {
  expect(joinNameParts(...parts)).toBe(name)
  expect(displayNameOrNotAvailable(...parts)).toBe(name || 'Not Available')
})

import { expect, test } from 'vitest'
import { mergeChoices } from './mergeChoices.ts'

test('what somebody else has chosen or taken out meanwhile stays so', () => {
  // Out of 1, 2 and 3 the user takes 1 and adds 9; meanwhile 2 went and 5 came.
  expect(mergeChoices([1, 3, 5], [1, 2, 3], [2, 3, 9])).toEqual([3, 5, 9])
})

import { expect, test } from 'vitest'
import { mergeSelectionWithLatest } from './mergeSelectionWithLatest.ts'

test('merging a user’s selection with a colleague’s keeps what the colleague has added or removed', () => {
  // The user removes 1 and adds 9. In the meantime a colleague has removed 2 and added 5.
  expect(mergeSelectionWithLatest([1, 3, 5], [1, 2, 3], [2, 3, 9])).toEqual([3, 5, 9])
})

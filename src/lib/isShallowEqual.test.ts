import { expect, test } from 'vitest'
import { isShallowEqual } from './isShallowEqual.ts'

const ladder = { id: 1 }

test.each<[boolean, unknown, unknown]>([
  [true, [ladder, 2], [ladder, 2]],
  [false, [ladder], [{ id: 1 }]],
  [false, [1], [1, 2]],
  [true, { ladder, lent: null }, { ladder, lent: null }],
  [false, { ladder: undefined }, { lent: undefined }],
  [false, { ladder }, null],
  [false, {}, []],
  [true, Number.NaN, Number.NaN],
  // Dates aren't compared by their fields. They have none, so all dates would be equal.
  [false, new Date(0), new Date(1)],
])('isShallowEqual is %s for %j and %j', (isSame, one, other) => {
  expect(isShallowEqual(one, other)).toBe(isSame)
})

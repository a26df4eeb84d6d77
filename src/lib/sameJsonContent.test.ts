import { expect, test } from 'vitest'
import { sameJsonContent } from './sameJsonContent.ts'

test.each([
  [{ a: 1, b: undefined }, { a: 1 }, true],
  [{ a: 1, b: { c: [2] } }, { b: { c: [2] }, a: 1 }, true],
  [[1, 2], [2, 1], false],
  [[1], [1, 2], false],
  [{ a: null }, {}, false],
  [{ x: 0 }, { x: -0 }, true],
  [[], {}, false],
])('%j and %j have the same JSON content: %s', (one, other, isSame) => {
  expect(sameJsonContent(one, other)).toBe(isSame)
})

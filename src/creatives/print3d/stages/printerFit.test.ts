import { expect, test } from 'vitest'
import { fittingHeight, isTooLarge } from './printerFit.ts'

test('a model is scaled to the tightest side, larger too', () => {
  expect(fittingHeight([100, 100, 100], [200, 200, 50])).toBe(50)
  expect(fittingHeight([10, 20, 30], [100, 100, 100])).toBe(100)
  expect(fittingHeight([1000, 1, 0.1], [1, 1, 1])).toBeNull()
})

test('only sides that are known can be too small', () => {
  expect(isTooLarge([100, 10, 10], [80, null, null])).toBe(true)
  expect(isTooLarge([100, 10, 10], [null, 20, 20])).toBe(false)
})

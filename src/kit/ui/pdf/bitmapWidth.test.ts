import { expect, test } from 'vitest'
import { bitmapWidth } from './bitmapWidth.ts'

test.each([
  [3000, { width: 600, height: 400 }, 3000],
  [6000, { width: 600, height: 400 }, Math.sqrt(12_000_000)],
  [9000, { width: 3000, height: 100 }, 4096],
])('a page that would take %s pixels of %o gets %s', (wanted, page, given) => {
  expect(bitmapWidth(wanted, page)).toBeCloseTo(given)
})

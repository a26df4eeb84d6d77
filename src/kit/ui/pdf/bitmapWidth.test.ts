/*
 * Checks which limit decides the width of a page's bitmap.
 */
import { expect, test } from 'vitest'
import { limitPageBitmapWidth } from './bitmapWidth.ts'

// The rows cover no limit, the pixel limit (8,000,000 × 600 / 400 = 12,000,000) and the maximum
// width.
test.each([
  [3000, { width: 600, height: 400 }, 3000],
  [6000, { width: 600, height: 400 }, Math.sqrt(12_000_000)],
  [9000, { width: 3000, height: 100 }, 4096],
])(
  'with a preferred width of %s pixels, the bitmap of a PDF page of the size %o is %s pixels wide',
  (preferredWidth, page, width) => {
    expect(limitPageBitmapWidth(preferredWidth, page)).toBeCloseTo(width)
  },
)

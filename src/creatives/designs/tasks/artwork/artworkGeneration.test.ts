/*
 * Checks which aspect ratio a generated picture gets for common page sizes.
 */
import { expect, test } from 'vitest'
import { getClosestArtworkAspectRatio } from './artworkGeneration.ts'

// The last row is slightly wide: 1200 / 1000 is 1.2, which doesn't exceed the limit of 1.3 for
// "16:9", so it counts as square.
test.each([
  [1920, 1080, '16:9'],
  [1080, 1920, '9:16'],
  [1080, 1350, '4:5'],
  [1080, 1080, '1:1'],
  [1200, 1000, '1:1'],
])('a page of %i × %i gets artwork with the aspect ratio %s', (width, height, ratio) => {
  expect(getClosestArtworkAspectRatio({ width, height })).toBe(ratio)
})

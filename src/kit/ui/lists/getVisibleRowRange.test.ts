import { expect, test } from 'vitest'
import { getVisibleRowRange } from './getVisibleRowRange.ts'

test.each([
  ['at the top', 1000, -700, 1500, [0, 50]],
  ['in the middle', 1000, 24_400, 26_600, [475, 550]],
  ['at the end', 1010, 49_300, 51_500, [950, 1025]],
  ['a short list', 3, -700, 1500, [0, 50]],
  ['a list that has become shorter than the scroll position', 30, 9000, 11_000, [0, 50]],
  ['no list', 0, 0, 1000, [0, 50]],
])(
  'a virtual list renders the rows near the visible part: %s',
  (_, count, top, bottom, [from, to]) => {
    const heights = Array.from({ length: count }, () => 50)
    expect(getVisibleRowRange(heights, top, bottom)).toEqual({ from, to })
  },
)

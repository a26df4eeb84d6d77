import { expect, test } from 'vitest'
import { getPopupPosition } from './getPopupPosition.ts'

const view = { width: 400, height: 600 }
const box = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 40 })

test('a popup with the side “above” is placed there if there is room', () => {
  const size = { width: 200, height: 200 }
  expect(getPopupPosition(box(0, 300), size, view, 'start', 'above')).toMatchObject({ top: 96 })
  expect(getPopupPosition(box(0, 100), size, view, 'start', 'above')).toMatchObject({ top: 144 })
})

test.each([
  ['below its anchor', box(100, 100), 200, 'start', { left: 100, top: 144, maxHeight: 448 }],
  ['flush with the end', box(300, 100), 200, 'end', { left: 140, top: 144, maxHeight: 448 }],
  ['above where there is no room below', box(10, 540), 200, 'start', { left: 10, top: 336 }],
  ['never past the right edge', box(350, 0), 200, 'start', { left: 192 }],
  ['never past the left edge', box(0, 0), 200, 'end', { left: 8 }],
  ['cut to the larger room', box(8, 200), 2000, 'start', { top: 244, maxHeight: 348 }],
] as const)('a popup is placed %s', (_, anchor, height, align, place) => {
  expect(getPopupPosition(anchor, { width: 200, height }, view, align)).toMatchObject(place)
})

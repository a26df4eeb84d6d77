/*
 * Checks the placement arithmetic with plain numbers, so no DOM is needed: a fixed window,
 * 40-pixel square anchors and popups 200 wide.
 */
import { expect, test } from 'vitest'
import { getPopupPosition } from './getPopupPosition.ts'

const view = { width: 400, height: 600 }
const createRect = (left: number, top: number) => ({
  left,
  top,
  right: left + 40,
  bottom: top + 40,
})

// Above the anchor there are 300 - 4 - 8 = 288 pixels, enough for 200, so top is 300 - 4 - 200 =
// 96.
test('a popup that should open above its button opens below it if there isn’t enough room above', () => {
  const size = { width: 200, height: 200 }
  expect(getPopupPosition(createRect(0, 300), size, view, 'start', 'above')).toMatchObject({
    top: 96,
  })
  // Here only 88 pixels are left above but 448 below, so the popup flips to 140 + 4.
  expect(getPopupPosition(createRect(0, 100), size, view, 'start', 'above')).toMatchObject({
    top: 144,
  })
})

test.each([
  ['below its anchor', createRect(100, 100), 200, 'start', { left: 100, top: 144, maxHeight: 448 }],
  [
    'at the right edge of its anchor if it is aligned to the end',
    createRect(300, 100),
    200,
    'end',
    { left: 140, top: 144, maxHeight: 448 },
  ],
  ['above where there is no room below', createRect(10, 540), 200, 'start', { left: 10, top: 336 }],
  ['within the right edge of the window', createRect(350, 0), 200, 'start', { left: 192 }],
  ['within the left edge of the window', createRect(0, 0), 200, 'end', { left: 8 }],
  [
    'on the side with more room, and shortened, if it is too tall for both',
    createRect(8, 200),
    2000,
    'start',
    { top: 244, maxHeight: 348 },
  ],
] as const)('a popup is placed %s', (_, anchor, height, align, place) => {
  // The side is left out, so these cases cover the default, `below`; only the listed properties
  // are compared.
  expect(getPopupPosition(anchor, { width: 200, height }, view, align)).toMatchObject(place)
})

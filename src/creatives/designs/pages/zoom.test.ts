/*
 * Checks the steps of the zoom buttons, including both limits, and the labels of the zoom menu.
 */
import { expect, test } from 'vitest'
import { getNextZoomPercent, getZoomOptions } from './zoom.ts'

// 25 is a tie: 2.5 rounds up to 3, so both steps start from 30.
test.each([
  [25, -1, 20],
  [25, 1, 40],
  [37.4, -1, 30],
  [37.4, 1, 50],
  [3200, 1, 3200],
  [10, -1, 10],
] as const)('zooming from %d%% by %d step results in %d%%', (percent, step, next) =>
  expect(getNextZoomPercent(percent, step)).toBe(next),
)

test('the zoom options include the current zoom, even if it is between two steps', () => {
  const labels = getZoomOptions(74.8, 37.4).map(({ label }) => label)
  expect(labels.slice(0, 6)).toEqual(['Fit · 37%', '10%', '25%', '50%', '74.8%', '75%'])
})

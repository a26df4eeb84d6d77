/*
 * Measures on a fake clock when `waitForNextPaint` resolves, using a stand-alone event target as
 * the `document`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { waitForNextPaint } from './waitForNextPaint.ts'

const page = Object.assign(new EventTarget(), { hidden: false })
const hidePage = () => {
  page.hidden = true
  page.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  // All rows share `page`, and some leave it hidden.
  page.hidden = false
  vi.stubGlobal('document', page)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// The first row expects 31 because the timeout inside the frame callback adds a millisecond to the
// 30.
test.each([
  ['after the next frame', 30, 31, () => {}],
  ['immediately in a hidden page', null, 0, hidePage],
  ['as soon as the page is hidden', null, 20, () => void setTimeout(hidePage, 20)],
  ['in a page that gets no frames', null, 500, () => {}],
])('`waitForNextPaint` resolves %s', async (_when, frameMs, expected, prepare) => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => {
    if (frameMs) setTimeout(draw, frameMs)
  })
  prepare()
  const settled = vi.fn()
  void waitForNextPaint().then(settled)
  // Stopping one millisecond early proves that the promise doesn't resolve too soon. When 0 is
  // expected, this only runs pending promise callbacks.
  await vi.advanceTimersByTimeAsync(Math.max(0, expected - 1))
  expect(settled).toHaveBeenCalledTimes(expected ? 0 : 1)
  await vi.advanceTimersByTimeAsync(1)
  expect(settled).toHaveBeenCalledOnce()
})

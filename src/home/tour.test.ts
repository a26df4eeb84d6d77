import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getSession, type SessionData } from '../lib/session.ts'
import { localStore } from '../lib/storage.ts'
import { hasSeenTour, markTourDismissed, tourSeenKey, watchTourDismissal } from './tour.ts'

let respond: () => Promise<Response>
let userId = 100
const requestSpy = vi.fn()

beforeEach(() => {
  // A dismissal is remembered until the page is closed, so each test needs a different user.
  const bootstrap: SessionData = { user: { id: ++userId }, accountId: 3 }
  const window = Object.assign(new EventTarget(), { Quorvin: bootstrap })
  vi.stubGlobal('window', window)
  vi.stubGlobal('fetch', (path: string) => {
    requestSpy(path)
    return respond()
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  requestSpy.mockClear()
})

test('dismissing the tour offline takes effect immediately, and the request is repeated once the device is online', async () => {
  respond = () => Promise.reject(new TypeError('offline'))
  expect(hasSeenTour()).toBe(false)
  const first = markTourDismissed()
  expect(markTourDismissed()).toBe(first)
  await first
  expect(hasSeenTour()).toBe(true)
  expect(requestSpy).toHaveBeenCalledTimes(1)
  const key = tourSeenKey(getSession())!
  expect(localStore.read(key)).toBe('pending')

  // Only a response with `tour_dismissed` confirms that the dismissal was saved.
  respond = async () => Response.json({ success: true })
  const stop = watchTourDismissal()
  await markTourDismissed()
  expect(localStore.read(key)).toBe('pending')
  respond = async () => Response.json({ tour_dismissed: true })
  window.dispatchEvent(new Event('online'))
  await markTourDismissed()
  expect(localStore.read(key)).toBe('saved')
  expect(getSession().user?.getting_started_progress).toEqual({ _tour_dismissed_at: true })
  stop()
  expect(requestSpy).toHaveBeenCalledTimes(3)
})

test.each([
  ['{"_tour_dismissed_at":"2026-01-01"}', true],
  ['[1]', false],
  ['soon', false],
  [{ _tour_dismissed_at: true }, true],
])('with the progress %j, the tour counts as seen: %s', (progress, isSeen) => {
  expect(hasSeenTour({ user: { id: 1, getting_started_progress: progress } })).toBe(isSeen)
})

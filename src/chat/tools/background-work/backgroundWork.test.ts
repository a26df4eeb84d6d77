/*
 * Tests the store of background tasks against a stubbed page, session and network, with fake
 * timers so that a minute of polling passes instantly. A test puts the service's responses into
 * `answers`, subscribes to start the polling, moves the clock, and then checks the state or the
 * number of list requests. The cases for “Cancel all” don't subscribe, so no polling starts and
 * they see only the result of the cancellation.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createBackgroundWorkStore } from './createBackgroundWorkStore.ts'

/**
 * A real event target, so that the store's visibility listener runs when a test dispatches the
 * event. Changing `hidden` alone notifies nobody.
 */
const page = Object.assign(new EventTarget(), { hidden: false })
const fetch = vi.fn<(address: string, options: RequestInit) => Promise<Response>>()
/**
 * Response bodies by the path after the API prefix, with an empty path for the list. A path
 * without an entry gets status 500, which is how a test makes an action fail.
 */
let answers: Record<string, unknown>

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', Object.assign(page, { querySelector: () => null }))
  vi.stubGlobal('window', { Quorvin: { user: { id: 3 }, csrfToken: 'token' } })
  vi.stubGlobal('fetch', fetch)
  fetch.mockImplementation(async (address) => {
    const answer = answers[address.replace('/api/background-work', '')]
    return answer ? Response.json(answer) : new Response('', { status: 500 })
  })
})
// `page` and `fetch` are shared by all tests, so a hidden page or counted calls would otherwise
// carry over into the next test.
afterEach(() => {
  page.hidden = false
  fetch.mockReset()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Counts only requests for the list, since stopping tasks uses POST.
 */
const countRequests = () => fetch.mock.calls.filter(([, { method }]) => method === 'GET').length
/**
 * Advancing by zero still lets pending promises finish, so the response to a request that was just
 * sent reaches the state.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)
const running = { id: 'documents:4', name: 'Letters', state: 'running', can_cancel: true }

test('background tasks are polled more often while one is active, and less often on a hidden page', async () => {
  answers = { '': { items: [running] } }
  const leave = createBackgroundWorkStore().subscribe(() => {})
  await settle()
  expect(countRequests()).toBe(1)
  await vi.advanceTimersByTimeAsync(5000)
  expect(countRequests()).toBe(2)
  answers = { '': { items: [] } }
  // The third request, 10 s after the start, finds no active task, so the next one is due 15 s
  // later, at 25 s. The clock stops 1 ms before that.
  await vi.advanceTimersByTimeAsync(5000 + 14_999)
  expect(countRequests()).toBe(3)
  page.hidden = true
  // The fourth request runs at 25 s. The page is hidden by then, so the next wait is 30 s, and
  // this step ends 1 ms before it's over.
  await vi.advanceTimersByTimeAsync(1 + 29_999)
  expect(countRequests()).toBe(4)
  page.hidden = false
  page.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(countRequests()).toBe(5)
  leave()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(countRequests()).toBe(5)
})

test('a failed request keeps the list of background tasks and shows an error until the next success', async () => {
  answers = { '': { items: [running] } }
  const work = createBackgroundWorkStore()
  const leave = work.subscribe(() => {})
  await settle()
  // A text in place of the list counts as a failure, although the response has status 200.
  answers = { '': { items: 'none' } }
  await vi.advanceTimersByTimeAsync(5000)
  expect(work.getState()).toMatchObject({
    error: 'Status unavailable. Showing the last update.',
    items: [{ name: 'Letters' }],
  })
  work.refresh()
  expect(work.getState().isRefreshing).toBe(true)
  await settle()
  expect(work.getState().isRefreshing).toBe(false)
  answers = { '': { items: [] } }
  // After a failure, no task counts as active, so the next request comes after 15 s instead of 5
  // s.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(work.getState()).toMatchObject({ error: '', items: [] })
  leave()
})

test('stopping a background task updates its status immediately, unless the request fails', async () => {
  answers = { '': { items: [running] } }
  const work = createBackgroundWorkStore()
  const leave = work.subscribe(() => {})
  await settle()
  await work.cancelOrDismiss('documents:4', 'cancel')
  expect(work.getState()).toMatchObject({
    actionError: 'Could not request the stop. Please try again.',
    items: [{ state: 'running', can_cancel: true }],
    busyIds: [],
  })
  // The answer contains only a state, so the name has to come from the old item, and `can_cancel`
  // is set to false by the store.
  answers = { '/documents%3A4/cancel': { item: { state: 'stopping' } } }
  const before = countRequests()
  await work.cancelOrDismiss('documents:4', 'cancel')
  expect(work.getState()).toMatchObject({
    actionError: '',
    items: [{ name: 'Letters', state: 'stopping', can_cancel: false }],
  })
  expect(countRequests()).toBe(before + 1)
  leave()
})

const PARTIAL = 'Some tasks could not be checked or stopped. Refresh and retry Cancel all.'

test.each([
  [
    { requested: 1 },
    'Stop requested for 1 task. A request already in flight may finish first.',
    '',
  ],
  [{ requested: 0 }, 'No additional active tasks to cancel.', ''],
  [{ requested: 0, failed: [1] }, 'Cancellation could not be confirmed for every task.', PARTIAL],
  [
    { requested: 2, unavailable: [1] },
    'Stop requested for 2 tasks. A request already in flight may finish first.',
    PARTIAL,
  ],
  [{}, '', 'Could not confirm cancellation. Refresh to check status, then retry.'],
])(
  '“Cancel all” for background tasks shows the right messages for the response %o',
  async (answer, notice, actionError) => {
    answers = { '/cancel-all': { items: [], failed: [], unavailable: [], ...answer } }
    const work = createBackgroundWorkStore()
    await work.cancelAll()
    expect(work.getState()).toMatchObject({ notice, actionError, isCancellingAll: false })
  },
)

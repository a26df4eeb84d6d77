import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pollUntilStopped } from './poll.ts'

const page = Object.assign(new EventTarget(), { hidden: false })

function setPageHidden(hidden: boolean) {
  page.hidden = hidden
  page.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', page)
  page.hidden = false
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a poll runs one request at a time, and none after it was stopped', async () => {
  const answers: (() => void)[] = []
  const work = vi.fn((_signal: AbortSignal) => new Promise<void>((done) => answers.push(done)))
  const stop = pollUntilStopped(work, { everyMs: 1000 })
  await vi.advanceTimersByTimeAsync(5000)
  expect(work).toHaveBeenCalledTimes(1)
  answers[0]!()
  await vi.advanceTimersByTimeAsync(1000)
  expect(work).toHaveBeenCalledTimes(2)
  stop()
  expect(work.mock.lastCall![0].aborted).toBe(true)
  answers[1]!()
  await vi.advanceTimersByTimeAsync(5000)
  expect(work).toHaveBeenCalledTimes(2)
})

test('polling cancels a request that never finishes, and sends the next one', async () => {
  const work = vi.fn((_signal: AbortSignal) => new Promise<void>(() => {}))
  const stop = pollUntilStopped(work, { everyMs: 1000 })
  await vi.advanceTimersByTimeAsync(32_000)
  expect(work).toHaveBeenCalledTimes(2)
  expect(work.mock.calls[0]![0].aborted).toBe(true)
  stop()
})

test('a poll slows down after repeated failures, and returns to its normal interval after a success', async () => {
  const times: number[] = []
  const start = Date.now()
  const stop = pollUntilStopped(
    () => {
      times.push((Date.now() - start) / 1000)
      if (times.length < 4) throw new Error('down')
    },
    { everyMs: 1000, firstRun: 'later', maxBackOffMs: 4000 },
  )
  await vi.advanceTimersByTimeAsync(13_000)
  expect(times).toEqual([1, 3, 7, 11, 12, 13])
  stop()
})

test('a poll skips requests while the page is hidden, and sends one as soon as it is visible again', async () => {
  const work = vi.fn()
  const stop = pollUntilStopped(work, { everyMs: 1000 })
  await vi.advanceTimersByTimeAsync(0)
  setPageHidden(true)
  await vi.advanceTimersByTimeAsync(9000)
  expect(work).toHaveBeenCalledTimes(1)
  setPageHidden(false)
  setPageHidden(false)
  await vi.advanceTimersByTimeAsync(999)
  expect(work).toHaveBeenCalledTimes(2)
  stop()
  setPageHidden(false)
  await vi.advanceTimersByTimeAsync(9000)
  expect(work).toHaveBeenCalledTimes(2)
})

test('after a minute of failures, a poll reports the lost connection once, and again only if a request has succeeded in between', async () => {
  const onLost = vi.fn()
  let isDown = true
  const work = () => {
    if (isDown) throw new Error('down')
  }
  const stop = pollUntilStopped(work, { everyMs: 10_000, onConnectionLost: onLost })
  await vi.advanceTimersByTimeAsync(59_000)
  // No requests were sent while the page was hidden.
  setPageHidden(true)
  await vi.advanceTimersByTimeAsync(300_000)
  setPageHidden(false)
  await vi.advanceTimersByTimeAsync(59_000)
  expect(onLost).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200_000)
  expect(onLost).toHaveBeenCalledTimes(1)
  isDown = false
  await vi.advanceTimersByTimeAsync(10_000)
  isDown = true
  await vi.advanceTimersByTimeAsync(80_000)
  expect(onLost).toHaveBeenCalledTimes(2)
  stop()
})

test('polling doesn’t report a lost connection just because the device was asleep between two failed requests', async () => {
  const onLost = vi.fn()
  const breaks: (() => void)[] = []
  const work = () => new Promise<void>((_, fail) => breaks.push(() => fail(new Error('down'))))
  const stop = pollUntilStopped(work, { everyMs: 10_000, onConnectionLost: onLost })
  const sleep = () => vi.setSystemTime(Date.now() + 60 * 60_000)
  sleep()
  breaks[0]!()
  await vi.advanceTimersByTimeAsync(5000)
  sleep()
  await vi.advanceTimersByTimeAsync(5000)
  breaks[1]!()
  await vi.advanceTimersByTimeAsync(0)
  expect(onLost).not.toHaveBeenCalled()
  stop()
})

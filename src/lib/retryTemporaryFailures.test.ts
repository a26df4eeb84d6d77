import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { RequestError } from './http.ts'
import {
  retryTemporaryFailures,
  withUploadRetries,
  pollUntilDone,
} from './retryTemporaryFailures.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const advanceTime = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const connectionError = new RequestError('', 'network')

test('a request that failed before the phone went to sleep is retried after the phone wakes up', async () => {
  const ask = vi
    .fn(async () => 'there')
    .mockRejectedValueOnce(connectionError)
    .mockRejectedValueOnce(connectionError)
  const answer = retryTemporaryFailures(ask)
  await advanceTime(0)
  vi.setSystemTime(Date.now() + 30 * 60_000)
  await advanceTime(20_000)
  expect(await answer).toBe('there')
})

test('uploads are still retried after a phone was asleep, even if its connection returns some seconds later', async () => {
  const ask = vi.fn(async () => 'there').mockRejectedValue(connectionError)
  const answer = withUploadRetries(ask)
  await advanceTime(39_000)
  vi.setSystemTime(Date.now() + 45 * 60_000)
  await advanceTime(5000)
  ask.mockResolvedValue('there')
  await advanceTime(10_000)
  expect(await answer).toBe('there')
})

test('waiting for a background task slows down after the rate limit was reached', async () => {
  const limited = new RequestError('', 'http', 429)
  const isDone = vi.fn(async () => false).mockRejectedValueOnce(limited)
  const done = pollUntilDone(isDone, 1000)
  await advanceTime(60_000)
  expect(isDone).toHaveBeenCalledTimes(7)
  isDone.mockResolvedValue(true)
  await advanceTime(10_000)
  await done
})

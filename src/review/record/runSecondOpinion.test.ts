/*
 * Drives runSecondOpinion through a lost connection, with fake timers and a scripted fetch, then
 * checks that a finished run's request id isn't used again.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { runSecondOpinion } from './runSecondOpinion.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('after a gateway timeout, a second opinion waits for the reviewers, even if a request for their progress fails', async () => {
  vi.useFakeTimers()
  const reviewers = (status: string) => Response.json({ reviewers: [{ id: 1, status }] })
  // One reply per call, in order: the request gets 504, the first progress check finds a reviewer
  // at work, a poll fails with 500, the next poll sees completion, and the last reply serves the
  // second request.
  const fetch = vi
    .fn()
    .mockResolvedValueOnce(new Response('', { status: 504 }))
    .mockResolvedValueOnce(reviewers('in_progress'))
    .mockResolvedValueOnce(new Response('', { status: 500 }))
    .mockResolvedValueOnce(reviewers('completed'))
    .mockResolvedValueOnce(Response.json({ ok: true }))
  vi.stubGlobal('fetch', fetch)
  const opinion = runSecondOpinion(1, ['deep'])
  // Fake time moves only when told to, so awaiting the opinion first would hang.
  await vi.advanceTimersByTimeAsync(20_000)
  await opinion
  expect(fetch).toHaveBeenCalledTimes(4)

  // The reviewers have finished, so asking the same ones again is a new request.
  await runSecondOpinion(1, ['deep'])
  const [firstRequestId, , , , newRequestId] = fetch.mock.calls.map(([, options]) =>
    new Headers((options as RequestInit).headers).get('X-Client-Request-Id'),
  )
  expect(firstRequestId).toBeTruthy()
  expect(newRequestId).not.toBe(firstRequestId)
})

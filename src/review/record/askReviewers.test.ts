import { afterEach, expect, test, vi } from 'vitest'
import { askReviewers } from './askReviewers.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('reviewers whose connection broke off are waited for, whatever becomes of a look at them', async () => {
  vi.useFakeTimers()
  const reviewers = (status: string) => Response.json({ reviewers: [{ id: 1, status }] })
  const fetch = vi
    .fn()
    .mockResolvedValueOnce(new Response('', { status: 504 }))
    .mockResolvedValueOnce(reviewers('in_progress'))
    .mockResolvedValueOnce(new Response('', { status: 500 }))
    .mockResolvedValueOnce(reviewers('completed'))
    .mockResolvedValueOnce(Response.json({ ok: true }))
  vi.stubGlobal('fetch', fetch)
  const asked = askReviewers(1, ['deep'])
  await vi.advanceTimersByTimeAsync(20_000)
  await asked
  expect(fetch).toHaveBeenCalledTimes(4)

  // Their end was the answer: the same ones are asked anew.
  await askReviewers(1, ['deep'])
  const idOf = (call: number) =>
    new Headers((fetch.mock.calls[call]?.[1] as RequestInit).headers).get('X-Client-Request-Id')
  expect(idOf(0)).toBeTruthy()
  expect(idOf(4)).not.toBe(idOf(0))
})

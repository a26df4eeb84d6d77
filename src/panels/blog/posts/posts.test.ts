import { afterEach, expect, test, vi } from 'vitest'
import { readPost } from '../records.ts'
import { publishPost } from './posts.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Publishes a post with a request that fails after `seconds`. The post then has the first of
 * `statuses`, and the next one each time it is loaded again.
 */
async function publishWithTimeout(seconds: number, statuses: string[], body = 'Gateway Timeout') {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (address: string) => {
    if (!address.includes('/publish'))
      return Response.json({ post: { id: 7, status: statuses.shift() } })
    await new Promise((done) => setTimeout(done, seconds * 1000))
    return new Response(body, { status: 504 })
  })
  const outcome = publishPost(readPost({ id: 7, status: 'approved' })!).then(
    () => 'online',
    () => 'failed',
  )
  await vi.runAllTimersAsync()
  return outcome
}

test('publishing a post: a timeout is only reported as a failure if the service is no longer publishing it', async () => {
  expect(await publishWithTimeout(60, ['approved', 'approved', 'published'])).toBe('online')
  expect(await publishWithTimeout(60, ['approved', 'failed', 'published'])).toBe('failed')
  expect(await publishWithTimeout(1, ['approved', 'published'])).toBe('failed')
  const reason = '{"error":"WordPress rejected this."}'
  expect(await publishWithTimeout(60, ['approved', 'published'], reason)).toBe('failed')
  expect(await publishWithTimeout(60, ['published'], reason)).toBe('online')
})

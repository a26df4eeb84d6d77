import { afterEach, expect, test, vi } from 'vitest'
import { readPost } from '../blog.ts'
import { publishBlogPost } from './postActions.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Publishes a post with a request that times out after `seconds`, and returns whether the post is
 * reported as online or failed. Each time it is loaded afterwards, it has the next of `statuses`.
 */
async function publishWithTimeout(seconds: number, statuses: string[], body = 'Gateway Timeout') {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (address: string) => {
    if (!address.includes('/publish'))
      return Response.json({ post: { id: 7, status: statuses.shift() } })
    await new Promise((done) => setTimeout(done, seconds * 1000))
    return new Response(body, { status: 504 })
  })
  const outcome = publishBlogPost(readPost({ id: 7, status: 'approved' })!).then(
    () => 'online',
    () => 'failed',
  )
  await vi.runAllTimersAsync()
  return outcome
}

test('publishing a blog post: after a gateway timeout, success is only reported if the service has published the post anyway', async () => {
  expect(await publishWithTimeout(60, ['approved', 'approved', 'published'])).toBe('online')
  expect(await publishWithTimeout(60, ['approved', 'failed', 'published'])).toBe('failed')
  expect(await publishWithTimeout(1, ['approved', 'published'])).toBe('failed')
  const reason = '{"error":"WordPress rejected this."}'
  expect(await publishWithTimeout(60, ['approved', 'published'], reason)).toBe('failed')
  expect(await publishWithTimeout(60, ['published'], reason)).toBe('online')
})

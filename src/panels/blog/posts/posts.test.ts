import { afterEach, expect, test, vi } from 'vitest'
import { readPost } from '../records.ts'
import { publishPost } from './posts.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Publishing fails after `seconds`. Each time the post is loaded after that, it has the next
 * status.
 */
async function publish(seconds: number, statuses: string[], body = 'Gateway Timeout') {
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

test('publishing a post: a timeout only counts as a failure once the service has stopped working on it', async () => {
  expect(await publish(60, ['approved', 'approved', 'published'])).toBe('online')
  expect(await publish(60, ['approved', 'failed', 'published'])).toBe('failed')
  expect(await publish(1, ['approved', 'published'])).toBe('failed')
  const reason = '{"error":"WordPress rejected this."}'
  expect(await publish(60, ['approved', 'published'], reason)).toBe('failed')
  expect(await publish(60, ['published'], reason)).toBe('online')
})

import { afterEach, expect, test, vi } from 'vitest'
import { readPost } from '../records.ts'
import { publishPost } from './posts.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Publishing fails after `seconds`; the post then has these statuses, one at each look. */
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

test('publishing that was cut off has failed only once the service is no longer at it', async () => {
  expect(await publish(60, ['approved', 'approved', 'published'])).toBe('online')
  expect(await publish(60, ['approved', 'failed', 'published'])).toBe('failed')
  expect(await publish(1, ['approved', 'published'])).toBe('failed')
  const reason = '{"error":"WordPress rejected this."}'
  expect(await publish(60, ['approved', 'published'], reason)).toBe('failed')
  expect(await publish(60, ['published'], reason)).toBe('online')
})

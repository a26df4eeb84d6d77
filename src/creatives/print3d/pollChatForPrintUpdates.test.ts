/*
 * Runs the polling against a fake `fetch` and fake timers. The recorded `after_id` values show
 * where each request resumes, and the delivered ids show which messages got through.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pollChatForPrintUpdates } from './pollChatForPrintUpdates.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const createEvent = (message_id: number, thread_id = 3) => ({ message_id, thread_id })

function startPolling(...answers: [status: number, body: object][]) {
  const asked: string[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(String(address).replace(/^.*after_id=/, ''))
    // Once the prepared answers are used up, an empty one keeps the polling idle.
    const [status, body] = answers.shift() ?? [200, {}]
    return Response.json(body, { status })
  })
  const heard: number[] = []
  const stop = pollChatForPrintUpdates(3, ({ message_id }) => void heard.push(message_id))
  return { asked, heard, stop }
}

test('updates about 3D models: polling delivers each message once, and polls again soon if there are more', async () => {
  const { asked, heard, stop } = startPolling(
    [
      200,
      {
        events: [createEvent(5), createEvent(9, 4), createEvent(5), createEvent(7)],
        has_more: true,
      },
    ],
    [200, { events: [createEvent(7), createEvent(8)], active: true }],
  )
  await vi.advanceTimersByTimeAsync(0)
  // Message 9 belongs to conversation 4. It must not move the position forward, or 7 would be
  // skipped as old.
  expect(heard).toEqual([5, 7])
  await vi.advanceTimersByTimeAsync(500)
  expect(heard).toEqual([5, 7, 8])
  // The second answer was `active`, so the third request comes after 4 seconds instead of 15.
  await vi.advanceTimersByTimeAsync(4000)
  expect(asked).toEqual(['0', '7', '8'])
  stop()
})

test('updates about 3D models: polling stops if the conversation isn’t found, but continues after a server error', async () => {
  const { asked } = startPolling([500, {}], [404, {}])
  // A minute is four idle intervals, so a third request would have time to show up.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveLength(2)
})

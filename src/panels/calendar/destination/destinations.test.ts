/*
 * Runs the actions against a stubbed `fetch` that records each request, to check which request
 * keys are reused.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { buildDestinationActions } from './destinations.ts'

afterEach(() => vi.unstubAllGlobals())

test('creating and selecting a calendar creates it only once, even if selecting it fails and is retried', async () => {
  const sent: { route: string; body: Record<string, unknown> }[] = []
  let isRefused = true
  vi.stubGlobal(
    'fetch',
    async (address: string, { method, body }: { method: string; body: string }) => {
      // Keeps only the last path segment, such as `PUT destinations`.
      const route = `${method} ${address.split('/').at(-1)}`
      sent.push({ route, body: JSON.parse(body) as Record<string, unknown> })
      return route === 'PUT destinations' && isRefused
        ? Response.json({ error: 'Changed meanwhile.' }, { status: 409 })
        : Response.json({ id: 31 })
    },
  )
  // All calls must share this instance, because it holds the request IDs.
  const { createAndSelect } = buildDestinationActions()
  const goal = { kind: 'goal', id: '4' } as const
  const create = (name: string) => createAndSelect(goal, name, 'Asia/Tokyo', 0)

  // The trailing space is trimmed before sending, so the retry with `Roofs` counts as the same
  // calendar.
  await expect(create('Roofs ')).rejects.toThrow('Changed meanwhile.')
  isRefused = false
  await create('Roofs')
  await create('Roofs')
  await create('More roofs')

  expect(sent.slice(0, 2)).toEqual([
    {
      route: 'POST calendars',
      body: {
        provider: 'qv',
        calendar_type: 'goal',
        link_id: '4',
        name: 'Roofs',
        timezone: 'Asia/Tokyo',
        request_key: expect.any(String),
      },
    },
    {
      route: 'PUT destinations',
      body: { context_kind: 'goal', context_id: '4', source_key: 'qv:31', revision: 0 },
    },
  ])
  // Requests that select a calendar carry no key and are dropped here. The four calls leave the
  // keys A, A, B and C, hence three distinct ones.
  const keys = sent.flatMap(({ body }) => body['request_key'] ?? [])
  expect(keys[1]).toBe(keys[0])
  // After a success, or with a different name, a new calendar is created.
  expect(new Set(keys).size).toBe(3)
})

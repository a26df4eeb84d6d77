/*
 * Checks when a repeated newsletter write reuses its `client_request_id` and when it gets a new
 * one. `fetch` and `sessionStorage` are replaced: requests are recorded in `sent`, stored ids end
 * up in `saved`, and tests choose the response through `answer`. They send through `write` and
 * compare the recorded ids as small numbers, without having to know the ids themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendNewsletterWriteOnce } from './requests.ts'

const saved = new Map<string, string>()
let isFull = false
const sent: { client_request_id: string }[] = []
/**
 * A function, because the body of a `Response` can only be read once, so each request needs a new
 * one. It isn't reset between tests, so a test that depends on the response must set it first.
 */
let answer = () => Response.json({})

beforeEach(() => {
  saved.clear()
  sent.length = 0
  isFull = false
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => saved.get(key) ?? null,
    removeItem: (key: string) => void saved.delete(key),
    setItem(key: string, value: string) {
      if (isFull) throw new Error('Full')
      saved.set(key, value)
    },
  })
  vi.stubGlobal('fetch', (_address: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body) as { client_request_id: string })
    return Promise.resolve(answer())
  })
})
afterEach(() => vi.unstubAllGlobals())

const write = (json: object, identity: unknown = json, isPaid = false) =>
  sendNewsletterWriteOnce(
    {
      owner: { account_id: '1', user_id: '11' },
      action: 'apply-5',
      address: '/apply',
      json,
      identity,
      isPaid,
      unconfirmedMessage: 'Not verified.',
    },
    ({ made }) => (made ? { made } : null),
  )

/** Returns a number for each request. Requests with the same id have the same number. */
const getRequestNumbers = () => {
  // The number is the position at which an id first occurs, counted from 1. The ids a, a, b
  // therefore give 1, 1, 3 and not 1, 1, 2.
  const ids = sent.map(({ client_request_id: id }) => id)
  return ids.map((id) => ids.indexOf(id) + 1)
}

test.each<[string, () => Response, string, boolean]>([
  [
    'a response without confirmation',
    () => Response.json({ success: true }),
    'Not verified.',
    true,
  ],
  [
    'a response with the status “running”',
    () => Response.json({ status: 'running' }),
    'Not verified.',
    true,
  ],
  ['a server error', () => Response.json({}, { status: 502 }), 'HTTP 502', true],
  ['an HTML response', () => new Response('<html>'), 'Not verified.', true],
  ['a refused request', () => Response.json({ status: 'failed', message: 'No.' }), 'No.', false],
  [
    'a validation error',
    () => Response.json({ error: 'Too long.' }, { status: 422 }),
    'Too',
    false,
  ],
])(
  'retrying a newsletter request after %s only reuses the request id if the result is unknown',
  async (_what, first, reason, isSame) => {
    answer = first
    await expect(write({ alt: 'House' })).rejects.toThrow(reason)
    answer = () => Response.json({ made: 3 })
    await write({ alt: 'House' })
    expect(getRequestNumbers()).toEqual([1, isSame ? 1 : 2])
    // The second write was confirmed, so its id is no longer needed. The entry must be gone, not
    // just contain an empty list.
    expect(saved.size).toBe(0)
  },
)

test('retrying a newsletter image that isn’t ready yet reuses the request id, because each new request costs money', async () => {
  answer = () => Response.json({ success: false, message: 'Not yet.' })
  for (let press = 0; press < 2; press++)
    await expect(write({ prompt: 'House' }, 'House', true)).rejects.toThrow('Not yet.')
  expect(getRequestNumbers()).toEqual([1, 1])
})

test('retrying a newsletter request with a newer revision reuses the request id, while other content gets a new one', async () => {
  answer = () => Response.json({}, { status: 502 })
  await write({ revision: 1 }, 'House').catch(() => {})
  await write({ revision: 2 }, 'House').catch(() => {})
  await write({ revision: 2 }, 'Garden').catch(() => {})
  expect(getRequestNumbers()).toEqual([1, 1, 3])
})

test.each([
  ['is full', () => (isFull = true)],
  ['contains invalid data', () => saved.set('qv-newsletter-1-11-apply-5', 'soon')],
])('no newsletter request is sent if the session storage %s', async (_what, spoil) => {
  spoil()
  await expect(write({})).rejects.toThrow('Enable session storage')
  // The second attempt matters: if the first one had left its id in memory, this one would find it
  // there and send the request.
  await expect(write({})).rejects.toThrow('Enable session storage')
  expect(sent).toEqual([])
})

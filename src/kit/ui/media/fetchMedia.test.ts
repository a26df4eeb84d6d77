/*
 * Checks which responses `fetchMedia` accepts and which error message it gives for the others.
 * Each row replaces the global `fetch` with a fixed response, then compares a one-line summary of
 * the outcome.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fetchMedia } from './fetchMedia.ts'

afterEach(() => vi.unstubAllGlobals())

const respondWith = (body: string, headers: Record<string, string>) => () =>
  Promise.resolve(new Response(body, { headers }))

const messages = { tooLarge: 'too large', unusable: 'unusable', empty: 'empty' }
const video = { 'content-type': 'video/mp4' }

// The limit is 5 bytes, so five characters pass and six don't. In the third row, the body has only
// 2 bytes, but the declared length of 6 is enough for a rejection.
test.each([
  ['12345', video, 'video/mp4, 5 bytes'],
  ['123456', video, 'too large'],
  ['12', { ...video, 'content-length': '6' }, 'too large'],
  ['12', { 'content-type': 'text/html' }, 'unusable'],
  ['', video, 'empty'],
  ['12', { 'content-type': 'application/octet-stream' }, 'application/octet-stream, 2 bytes', true],
])(
  'loading a file with the content %j and the headers %o results in %s',
  async (body, headers, result, anyType = false) => {
    vi.stubGlobal('fetch', respondWith(body, headers))
    const file = fetchMedia(
      '/clip',
      { accept: 'video/*', anyType, limit: 5, messages },
      new AbortController().signal,
    )
    // Turns success and failure into text, so one assertion covers both.
    const seen = file.then(
      ({ type, size }) => `${type}, ${size} bytes`,
      (error: Error) => error.message,
    )
    await expect(seen).resolves.toBe(result)
  },
)

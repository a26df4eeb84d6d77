/*
 * Requests byte ranges of a six-byte file and compares status, body and range headers.
 */
import { expect, test } from 'vitest'
import { createMediaResponse } from './media.ts'

// Positions count from 0 and include the end, so 4-99 is cut to 4-5, "-2" starts at 6 - 2 = 4, and
// 6 is already past the end.
test.each([
  [null, 200, 'abcdef', null],
  ['bytes=0-', 206, 'abcdef', 'bytes 0-5/6'],
  ['bytes=2-3', 206, 'cd', 'bytes 2-3/6'],
  ['bytes=4-99', 206, 'ef', 'bytes 4-5/6'],
  ['bytes=-2', 206, 'ef', 'bytes 4-5/6'],
  ['bytes=6-', 416, '', 'bytes */6'],
])(
  'requesting %s of a six-byte file returns %i with “%s”',
  async (range, status, text, contentRange) => {
    const headers: HeadersInit = range ? { range } : {}
    const answer = createMediaResponse(
      new File(['abcdef'], 'a.mp4'),
      new Request('http://local', { headers }),
    )
    expect([answer.status, await answer.text()]).toEqual([status, text])
    expect(answer.headers.get('content-range')).toBe(contentRange)
    expect(answer.headers.get('content-length')).toBe(String(text.length))
  },
)

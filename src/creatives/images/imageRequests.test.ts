/*
 * Checks how a failed picture request differs from a failed call, using a stubbed global fetch in
 * place of the service.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { loadImageRequest } from './imageRequests.ts'

afterEach(() => vi.unstubAllGlobals())

test('loadImageRequest returns an image request that has failed, and throws an error only if the response contains no request', async () => {
  // Both responses say success: false, but this one has an id, so it is returned.
  const failed = { id: 'a1', status: 'failed', success: false, message: 'The words are too long.' }
  vi.stubGlobal('fetch', async () => Response.json(failed))
  expect(await loadImageRequest('a1')).toMatchObject({
    id: 'a1',
    message: 'The words are too long.',
  })
  vi.stubGlobal('fetch', async () => Response.json({ success: false, message: 'Not now.' }))
  await expect(loadImageRequest('a1')).rejects.toThrow('Not now.')
})

import { expect, test } from 'vitest'
import { RequestError } from '../lib/http.ts'
import { createStorageWithMemoryFallback } from '../lib/storage.ts'
import { createRequestIdStore } from './requestIds.ts'

function createTestIds() {
  const storedValues = new Map<string, string>()
  const storage = {
    getItem: (key: string) => storedValues.get(key) ?? null,
    setItem: (key: string, value: string) => void storedValues.set(key, value),
    removeItem: (key: string) => void storedValues.delete(key),
  } as unknown as Storage
  const files = new Set([7])
  const make = () =>
    createRequestIdStore('1:2', {
      store: createStorageWithMemoryFallback(() => storage),
      doesFileExist: async (id) => files.has(id),
    })
  return { ids: make(), elsewhere: make(), files }
}

const returnId = async (id: string) => id
const failWith = (failure: Error) => async (): Promise<string> => {
  throw failure
}

test('a request with unchanged content is sent with the same ID until the ID is released, even if the panel is reopened', async () => {
  const { ids, elsewhere } = createTestIds()
  const first = await ids.send('media', { prompt: 'a roof' }, returnId)
  expect(await elsewhere.send('media', { prompt: 'a roof' }, returnId)).toBe(first)
  expect(await ids.send('media', { prompt: 'a wet roof' }, returnId)).not.toBe(first)
  const second = ids.getId('media', { prompt: 'a wet roof' })
  elsewhere.release('media')
  expect(ids.has('media')).toBe(false)
  expect(ids.getId('media', { prompt: 'a wet roof' })).not.toBe(second)
})

test('after the file or item created by a request was deleted, the same request is sent with a new ID', async () => {
  const { ids, elsewhere, files } = createTestIds()
  const exportDesign = () => ids.send('export', { revision: 3 }, returnId, () => ({ file: 7 }))
  const file = await exportDesign()
  expect(await exportDesign()).toBe(file)
  files.delete(7)
  expect(await exportDesign()).not.toBe(file)

  const save = () => ids.send('template', { revision: 3 }, returnId, () => ({ item: 12 }))
  const template = await save()
  elsewhere.releaseItem(11)
  expect(await save()).toBe(template)
  const restoreIds = elsewhere.releaseItem(12)
  restoreIds()
  expect(await save()).toBe(template)
  elsewhere.releaseItem(12)
  expect(await save()).not.toBe(template)
})

test.each([
  ['a lost response', new RequestError('', 'network'), true],
  ['a rejected request', new RequestError('', 'http', 422), false],
  ['a response without the result', new RequestError('', 'refused', 200, { success: false }), true],
  [
    'a response with the status “failed”',
    new RequestError('', 'refused', 200, { success: false, status: 'failed' }),
    false,
  ],
  [
    'a response that asks for a new request',
    new RequestError('', 'http', 503, { retryable: true }),
    false,
  ],
])(
  'retrying after %s only reuses the request ID if the first request may have succeeded',
  async (_what, failure, isKept) => {
    const { ids } = createTestIds()
    const id = ids.getId('media', 'a roof')
    await expect(ids.send('media', 'a roof', failWith(failure))).rejects.toBe(failure)
    expect(ids.getId('media', 'a roof') === id).toBe(isKept)
  },
)

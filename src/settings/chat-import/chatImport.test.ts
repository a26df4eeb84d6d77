import { expect, onTestFinished, test, vi } from 'vitest'
import { importThreads, previewExport } from './chatImport.ts'

test('the first conversation of another export is no repetition of a lost import', async () => {
  const ids: (string | null)[] = []
  vi.stubGlobal('fetch', (url: string, { headers }: RequestInit) => {
    if (url.endsWith('/preview')) return Promise.resolve(Response.json({ threads: [{ index: 0 }] }))
    ids.push(new Headers(headers).get('X-Client-Request-Id'))
    return Promise.reject(new TypeError('Lost.'))
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const read = () => previewExport(new File(['[]'], 'chats.json'), new AbortController().signal)
  const importFirst = () => importThreads([0], false).catch(() => {})

  await read()
  await importFirst()
  await importFirst()
  await read()
  await importFirst()
  expect(ids[0]).toMatch(/./)
  expect(ids[1]).toBe(ids[0])
  expect(ids[2]).not.toBe(ids[0])
})

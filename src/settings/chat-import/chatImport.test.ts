/*
 * Checks that a repeated import request reuses its id only within one upload: two lost imports of
 * the same export share an id, while the same selection after another upload gets a different one,
 * with or without a reload in between.
 */
import { expect, onTestFinished, test, vi } from 'vitest'

test.each([
  ['', false],
  [', even after a reload', true],
])(
  'if the response to a chat import was lost, importing another file isn’t treated as a retry%s',
  async (_when, isReloaded) => {
    const storage = new Map<string, string>()
    vi.stubGlobal('sessionStorage', {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem: (key: string, value: string) => void storage.set(key, value),
    })
    const ids: (string | null)[] = []
    vi.stubGlobal('fetch', (url: string, { headers }: RequestInit) => {
      if (url.endsWith('/preview'))
        return Promise.resolve(Response.json({ threads: [{ index: 0 }] }))
      ids.push(new Headers(headers).get('X-Client-Request-Id'))
      return Promise.reject(new TypeError('Lost.'))
    })
    onTestFinished(() => void vi.unstubAllGlobals())
    vi.resetModules()
    let page = await import('./chatImport.ts')
    const uploadExport = () =>
      page.uploadChatExport(new File(['[]'], 'chats.json'), new AbortController().signal)
    const importFirst = () => page.importThreads([0], false).catch(() => {})

    await uploadExport()
    await importFirst()
    await importFirst()
    // Makes the next `import` evaluate the module again, so its variables start over as they would
    // after a reload. The stubbed `sessionStorage` keeps its entries, because the map lives in the
    // test.
    if (isReloaded) vi.resetModules()
    page = await import('./chatImport.ts')
    await uploadExport()
    await importFirst()
    expect(ids[0]).toMatch(/./)
    expect(ids[1]).toBe(ids[0])
    expect(ids[2]).not.toBe(ids[0])
  },
)

import { expect, test } from 'vitest'
import { createStorageWithMemoryFallback } from './storage.ts'

const isText = (value: unknown) => typeof value === 'string'

function createBrowserStorage() {
  const items = new Map<string, string>()
  const storage = {
    isFull: false,
    getItem: (key: string) => items.get(key) ?? null,
    setItem(key: string, value: string) {
      if (storage.isFull) throw new Error('QuotaExceededError')
      items.set(key, value)
    },
    removeItem: (key: string) => void items.delete(key),
  }
  return storage
}

test('a value that doesn’t fit into the browser’s storage can still be read until the page is closed', () => {
  const storage = createBrowserStorage()
  const store = createStorageWithMemoryFallback(() => storage as unknown as Storage)
  expect(store.writeJson('letter', 'Dear')).toBe(true)
  storage.isFull = true
  expect(store.writeJson('letter', 'Dear Joan')).toBe(false)
  expect(store.readJson('letter', isText)).toBe('Dear Joan')

  storage.isFull = false
  expect(store.writeJson('letter', 'Dear Dana')).toBe(true)
  expect(storage.getItem('letter')).toBe('"Dear Dana"')

  storage.isFull = true
  store.writeJson('letter', 'Dear Joan')
  store.remove('letter')
  expect(store.readJson('letter', isText)).toBeNull()
})

test('a browser without storage causes no errors', () => {
  const store = createStorageWithMemoryFallback(() => {
    throw new Error('SecurityError')
  })
  expect(store.write('width', '300')).toBe(false)
  expect(store.read('width')).toBe('300')
  expect(store.readJson('width', isText)).toBeNull()
})

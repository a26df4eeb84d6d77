/**
 * Access to the browser's storage. If it is full, blocked or missing, `write` returns false, and
 * the value is only kept in memory until the page is closed.
 */
export interface KeyValueStorage {
  read(key: string): string | null
  readJson<Value>(key: string, check: (value: unknown) => value is Value): Value | null
  write(key: string, value: string): boolean
  writeJson(key: string, value: unknown): boolean
  remove(key: string): void
}

export const localStore = createStorageWithMemoryFallback(() => globalThis.localStorage)
export const sessionStore = createStorageWithMemoryFallback(() => globalThis.sessionStorage)

export function createStorageWithMemoryFallback(
  getStorage: () => Storage | undefined,
): KeyValueStorage {
  const runWithStorageOrNull = <Result>(work: (storage: Storage) => Result): Result | null => {
    try {
      const storage = getStorage()
      return storage ? work(storage) : null
    } catch {
      return null
    }
  }
  /** Values that the browser couldn't store. */
  const unstoredValues = new Map<string, string>()
  const store: KeyValueStorage = {
    read: (key) =>
      unstoredValues.get(key) ?? runWithStorageOrNull((storage) => storage.getItem(key)),
    readJson(key, check) {
      try {
        const value: unknown = JSON.parse(store.read(key) ?? 'null')
        return check(value) ? value : null
      } catch {
        return null
      }
    },
    write(key, value) {
      const isStored = runWithStorageOrNull((storage) => {
        storage.setItem(key, value)
        return true
      })
      if (isStored) unstoredValues.delete(key)
      else unstoredValues.set(key, value)
      return isStored ?? false
    },
    writeJson: (key, value) => store.write(key, JSON.stringify(value)),
    remove(key) {
      unstoredValues.delete(key)
      runWithStorageOrNull((storage) => storage.removeItem(key))
    },
  }
  return store
}

/** Keys in the browser's storage that several features use. */
export const STORAGE_KEYS = {
  thread: 'quorvin_thread',
  menuSections: 'quorvin_menu_sections',
  model: 'quorvin_model',
  voice: 'quorvin_voice',
} as const

/** Storage may be full, blocked or absent: reading then finds nothing, and writing answers false. */
export interface Store {
  read(key: string): string | null
  readJson<Value>(key: string, check: (value: unknown) => value is Value): Value | null
  write(key: string, value: string): boolean
  writeJson(key: string, value: unknown): boolean
  remove(key: string): void
}

export const localStore = createStore(() => globalThis.localStorage)
export const sessionStore = createStore(() => globalThis.sessionStorage)

export function createStore(open: () => Storage | undefined): Store {
  const attempt = <Result>(work: (storage: Storage) => Result): Result | null => {
    try {
      const storage = open()
      return storage ? work(storage) : null
    } catch {
      return null
    }
  }
  const store: Store = {
    read: (key) => attempt((storage) => storage.getItem(key)),
    readJson(key, check) {
      return attempt((storage) => {
        const value: unknown = JSON.parse(storage.getItem(key) ?? 'null')
        return check(value) ? value : null
      })
    },
    write: (key, value) =>
      attempt((storage) => {
        storage.setItem(key, value)
        return true
      }) ?? false,
    writeJson: (key, value) => store.write(key, JSON.stringify(value)),
    remove: (key) => void attempt((storage) => storage.removeItem(key)),
  }
  return store
}

/** Keys that several features share. */
export const STORAGE_KEYS = {
  thread: 'quorvin_thread',
  menuSections: 'quorvin_menu_sections',
  model: 'quorvin_model',
  voice: 'quorvin_voice',
} as const

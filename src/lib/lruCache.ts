export interface LruCache<Value> {
  get(key: string): Value | undefined
  set(key: string, value: Value): Value
  delete(key: string): void
}

/** Creates a cache that keeps only the `maxEntries` values that were used last. */
export function createLruCache<Value>(maxEntries: number): LruCache<Value> {
  const values = new Map<string, Value>()
  const cache: LruCache<Value> = {
    get(key) {
      const value = values.get(key)
      return value === undefined ? undefined : cache.set(key, value)
    },
    set(key, value) {
      values.delete(key)
      values.set(key, value)
      const [oldest] = values.keys()
      if (values.size > maxEntries && oldest !== undefined) values.delete(oldest)
      return value
    },
    delete: (key) => void values.delete(key),
  }
  return cache
}

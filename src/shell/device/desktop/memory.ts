/**
 * Simulates the storage that a phone keeps while the app is closed. Uses the Cache API, because a
 * logout clears the page's other storage.
 */
const cache = caches.open('phone')
const getCacheUrl = (key: string) => `/phone/${key}`

export const memory = {
  async read(key: string): Promise<string | null> {
    const response = await (await cache).match(getCacheUrl(key))
    return response ? response.text() : null
  },
  async write(key: string, value: string): Promise<void> {
    await (await cache).put(getCacheUrl(key), new Response(value))
  },
  async remove(key: string): Promise<void> {
    await (await cache).delete(getCacheUrl(key))
  },
  /** Reads a value and removes it. */
  async take(key: string): Promise<string | null> {
    const value = await memory.read(key)
    await memory.remove(key)
    return value
  },
}

/**
 * What a phone stores while the app is closed. Uses the cache, because a logout clears the page's
 * storage.
 */
const cache = caches.open('phone')
const addressOf = (key: string) => `/phone/${key}`

export const memory = {
  async read(key: string): Promise<string | null> {
    const kept = await (await cache).match(addressOf(key))
    return kept ? kept.text() : null
  },
  async write(key: string, value: string): Promise<void> {
    await (await cache).put(addressOf(key), new Response(value))
  },
  async remove(key: string): Promise<void> {
    await (await cache).delete(addressOf(key))
  },
  /** Reads a value and removes it. */
  async take(key: string): Promise<string | null> {
    const value = await memory.read(key)
    await memory.remove(key)
    return value
  },
}

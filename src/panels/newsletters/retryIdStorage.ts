import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'

/**
 * Stores request ids in the browser's session storage. If this isn't possible, it throws an error
 * before the request is sent, because a retry after a reload of the page could create a duplicate.
 * `sessionStore` alone would only keep the ids in memory.
 */
export const retryIdStorage: KeyValueStorage = {
  ...sessionStore,
  readJson(key, check) {
    const ids = sessionStore.readJson(key, check)
    // Invalid ids can't be reused, so a new request could create a duplicate.
    const isInvalid = ids === null && sessionStore.read(key) !== null
    if (isInvalid) throw new Error(STORAGE_UNAVAILABLE)
    return ids
  },
  writeJson(key, ids) {
    // No id is left after a completed request. Unlike writing, removing the entry also works if the
    // storage is full.
    if (Array.isArray(ids) && ids.length === 0) {
      sessionStore.remove(key)
      return true
    }
    if (sessionStore.writeJson(key, ids)) return true
    // Remove the ids from memory. The next attempt would otherwise find them there, and send the
    // request.
    sessionStore.remove(key)
    throw new Error(STORAGE_UNAVAILABLE)
  },
}

const STORAGE_UNAVAILABLE =
  'Request recovery storage is unavailable. Enable session storage before creating an image or template.'

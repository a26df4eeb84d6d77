import { createClient, isAccepted, rethrowAsConflict, type CallOptions } from '../../lib/http.ts'
import { textOf, type Fields } from '../../lib/read.ts'
import { createRetryIds, isUnanswered, mayStillCome } from '../../lib/retryIds.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'

/** For templates and drafts that are stored here, and not at the mailing service. */
export const newsletterRequest = createClient({
  errors: ['message', 'error'],
  fallback: (status) => `Newsletter request failed (HTTP ${status}).`,
  xhr: true,
})

/** The owner of the records that a write changes. */
export interface Owner {
  account_id: string
  user_id: string
}

interface Write {
  owner: Owner
  /** Identifies the write, for example "use-12". Each action has one request id at a time. */
  action: string
  address: string
  json: object
  /** Identifies the content of the write, if the request also contains a revision. */
  about?: unknown
  /**
   * Retries reuse the request id until the service responds. For other writes, it expires after an
   * hour.
   */
  isPaid?: boolean
  /** Error message if the response doesn't confirm the write. */
  unproven: string
}

/**
 * Sends a write that costs money or creates something. A retry after a lost response reuses the
 * request id, even after a reload of the page. `receipt` returns the data that confirms the write,
 * or null.
 */
export async function sendOnce<Receipt extends object>(
  { owner, action, address, json, about = json, isPaid = false, unproven }: Write,
  receipt: (answer: Fields) => Receipt | null,
  options: CallOptions = {},
): Promise<Receipt> {
  const key = `qv-newsletter-${owner.account_id}-${owner.user_id}-${action}`
  const keepAfter = isPaid ? mayStillCome : isUnanswered
  const ids = createRetryIds({ store: RECOVERY, key, neverExpires: isPaid, keepAfter })
  const sending = ids.send(action, about, async (id) => {
    const answer = await newsletterRequest(address, {
      method: 'POST',
      json: { ...json, client_request_id: id },
      accept: isAccepted,
      unreadable: unproven,
      ...options,
    })
    const found = receipt(answer)
    if (found) return found
    throw new Error(textOf(answer['message']) || unproven)
  })
  // Most writes contain the version that they are based on.
  return sending.catch(rethrowAsConflict)
}

const NO_STORAGE =
  'Request recovery storage is unavailable. Enable session storage before creating an image or template.'

/**
 * Throws if a request id can't be stored, because a retry after a reload couldn't be recognized.
 */
const RECOVERY: KeyValueStorage = {
  ...sessionStore,
  readJson(key, check) {
    const known = sessionStore.readJson(key, check)
    if (!known && sessionStore.read(key) !== null) throw new Error(NO_STORAGE)
    return known
  },
  writeJson(key, ids) {
    if (Array.isArray(ids) && ids.length === 0) {
      sessionStore.remove(key)
      return true
    }
    if (sessionStore.writeJson(key, ids)) return true
    sessionStore.remove(key)
    throw new Error(NO_STORAGE)
  },
}

import { createClient, isAccepted, rethrowAsConflict, type CallOptions } from '../../lib/http.ts'
import { textOf, type Fields } from '../../lib/read.ts'
import { createRetryIds, isUnanswered, mayStillCome } from '../../lib/retryIds.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'

/** For templates and drafts that are still here. */
export const newsletterRequest = createClient({
  errors: ['message', 'error'],
  fallback: (status) => `Newsletter request failed (HTTP ${status}).`,
  xhr: true,
})

/** Whose records a write is about, as those say themselves. */
export interface Owner {
  account_id: string
  user_id: string
}

interface Write {
  owner: Owner
  /** Each has one id at a time: "use-12". */
  action: string
  address: string
  json: object
  /** What makes it the same write, where what is sent also holds a revision. */
  about?: unknown
  /** It stays the same request until it is answered; others are meant anew after an hour. */
  isPaid?: boolean
  /** Said when nothing tells whether it was done. */
  unproven: string
}

/**
 * Sends a write that costs or makes something. After a lost answer, and a reload of the page too, the
 * same write is the same request. `receipt` finds in the answer what proves that it was done.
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
  // Most of them name the version that they are about.
  return sending.catch(rethrowAsConflict)
}

const NO_STORAGE =
  'Request recovery storage is unavailable. Enable session storage before creating an image or template.'

/** Nothing is sent that couldn't be recognised after a reload. */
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

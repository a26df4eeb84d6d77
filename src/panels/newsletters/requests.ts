import { createHttpClient, isSuccessResponse, type CallOptions } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import { toTextOrEmpty, type Fields } from '../../lib/read.ts'
import {
  createRetryIdStore,
  isRequestOutcomeUnknown,
  canFailedRequestStillComplete,
} from '../../lib/retryIds.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'

/**
 * Client for requests about newsletter templates and drafts that Quorvin itself stores, not those
 * at the mailing service.
 */
export const newsletterRequest = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: (status) => `Newsletter request failed (HTTP ${status}).`,
  sendsXhrHeader: true,
})

/** The account and user to whom the changed records belong. */
export interface Owner {
  account_id: string
  user_id: string
}

interface Write {
  owner: Owner
  /**
   * Identifies what the request does, for example "use-12". Each action has one request id at a
   * time, which retries reuse.
   */
  action: string
  address: string
  json: object
  /**
   * Data by which a retry of the same request is recognized. Defaults to `json`. Set it if `json`
   * also contains a revision number, which can be different in a retry.
   */
  about?: unknown
  /**
   * Whether the request costs money. Retries of a paid request reuse its id until the request has
   * completed or failed. The ids of other requests expire after an hour.
   */
  isPaid?: boolean
  /** Error message if the response doesn't confirm that the change was made. */
  unconfirmedMessage: string
}

/**
 * Sends a write that costs money or creates something. A retry after a lost response reuses the
 * request id, even after a reload of the page. `readReceipt` returns the data that confirms the
 * write, or null if it's missing.
 */
export async function sendNewsletterWriteOnce<Receipt extends object>(
  { owner, action, address, json, about = json, isPaid = false, unconfirmedMessage }: Write,
  readReceipt: (answer: Fields) => Receipt | null,
  options: CallOptions = {},
): Promise<Receipt> {
  const key = `qv-newsletter-${owner.account_id}-${owner.user_id}-${action}`
  const shouldKeepId = isPaid ? canFailedRequestStillComplete : isRequestOutcomeUnknown
  const ids = createRetryIdStore({
    store: RETRY_STORAGE,
    key,
    neverExpires: isPaid,
    shouldKeepId,
  })
  const pendingResponse = ids.send(action, about, async (id) => {
    const answer = await newsletterRequest(address, {
      method: 'POST',
      json: { ...json, client_request_id: id },
      isSuccess: isSuccessResponse,
      unreadable: unconfirmedMessage,
      ...options,
    })
    const receipt = readReceipt(answer)
    if (receipt) return receipt
    throw new Error(toTextOrEmpty(answer['message']) || unconfirmedMessage)
  })
  // Most writes contain the version that they are based on. If someone else has saved a newer one,
  // the service refuses the write, so report that as a conflict.
  return pendingResponse.catch(rethrowVersionErrorAsConflict)
}

const NO_STORAGE =
  'Request recovery storage is unavailable. Enable session storage before creating an image or template.'

/**
 * Session storage for request ids. Throws if an id can't be stored, because a retry after a reload
 * could then create a duplicate.
 */
const RETRY_STORAGE: KeyValueStorage = {
  ...sessionStore,
  readJson(key, check) {
    const storedIds = sessionStore.readJson(key, check)
    if (!storedIds && sessionStore.read(key) !== null) throw new Error(NO_STORAGE)
    return storedIds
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

import { createHttpClient, isSuccessResponse, type CallOptions } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import { toTextOrEmpty, type Fields } from '../../lib/read.ts'
import {
  createRetryIdStore,
  isRequestOutcomeUnknown,
  canFailedRequestStillComplete,
} from '../../lib/retryIds.ts'
import { retryIdStorage } from './retryIdStorage.ts'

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
  identity?: unknown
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
  { owner, action, address, json, identity = json, isPaid = false, unconfirmedMessage }: Write,
  readReceipt: (answer: Fields) => Receipt | null,
  options: CallOptions = {},
): Promise<Receipt> {
  const retryIds = createRetryIdStore({
    store: retryIdStorage,
    storageKey: `qv-newsletter-${owner.account_id}-${owner.user_id}-${action}`,
    neverExpires: isPaid,
    // A paid request may still be completed after the service has refused a retry, for example
    // because it is already processing the first attempt.
    shouldKeepId: isPaid ? canFailedRequestStillComplete : isRequestOutcomeUnknown,
  })
  // `storageKey` already contains the action, so its name here only fills a required argument.
  const pendingResponse = retryIds.send(action, identity, async (id) => {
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

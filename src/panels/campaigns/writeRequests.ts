import { isSuccessResponse } from '../../lib/http.ts'
import { object, type Reader } from '../../lib/read.ts'
import { createIdempotentClient, type IdempotentOptions } from '../../lib/retryIds.ts'
import { campaignRequest } from './campaigns.ts'

interface WriteOptions<Answer> extends IdempotentOptions {
  /** Reads the part of the response that proves that the request has worked. */
  readConfirmation: Reader<Answer>
  /**
   * Error message if the response doesn't confirm that the request has worked. Clicking again then
   * retries the same request instead of sending a new one.
   */
  unconfirmedMessage: string
}

const idempotentRequest = createIdempotentClient(campaignRequest)

/** Sends a request that creates something. A retry after a lost response doesn't create it twice. */
export const sendCreateRequest = <Answer>(address: string, options: WriteOptions<Answer>) =>
  idempotentRequest.create(address, toRequestOptions(options))

/** Sends a request that changes something that exists. */
export const sendUpdateRequest = <Answer>(address: string, options: WriteOptions<Answer>) =>
  idempotentRequest.update(address, toRequestOptions(options))

/**
 * Deletes a record. This also succeeds if the record no longer exists, because requests with the
 * method DELETE treat a 404 as success.
 */
export const sendDeleteRequest = (
  address: string,
  messages: { unconfirmedMessage: string; fallbackMessage: string },
) => sendUpdateRequest(address, { method: 'DELETE', readConfirmation: readSuccess, ...messages })

const toRequestOptions = <Answer>({
  readConfirmation,
  unconfirmedMessage,
  ...options
}: WriteOptions<Answer>) => ({
  formatId: (id: string) => `campaign-panel-${id}`,
  isSuccess: isSuccessResponse,
  unreadable: unconfirmedMessage,
  ...options,
  read: readConfirmation,
})

/**
 * Reads a field that has to be true. Otherwise, it returns undefined, so that the whole response is
 * rejected and the request fails with its `unconfirmedMessage`.
 */
export const mustBeTrue: Reader<true | undefined> = (value) => (value === true ? true : undefined)
export const readSuccess = object({ success: mustBeTrue })

import { createRetryIdStore, type RetryIdOptions } from '../lib/retryIds.ts'
import { creativesApi, type CreativesOptions, type CreativesRequest } from './api.ts'

/** A request that creates or changes something. */
export interface Write<Answer> extends Pick<CreativesOptions, 'isSuccess' | 'takesLong'> {
  path: string
  body: object
  /**
   * Identifies what the user wants to do, to recognize retries: if the response to the last attempt
   * was lost and this value is still the same, the same request ID is sent again. Defaults to
   * `body`.
   *
   * Set it if the body can change until the retry. Example: to restore version 3 of a design, the
   * body also contains the latest revision, so `identity` is only 3.
   */
  identity?: unknown
  /**
   * Reads the response. If this throws, the write counts as failed, and the next click repeats the
   * same request.
   */
  read: (answer: object) => Answer
}

/**
 * Creates functions that send writes which are safe to retry: after a lost response, the next click
 * sends the same request ID again, so that the service doesn't process the write twice.
 */
export function createRetryableWriteClient(
  request: CreativesRequest = creativesApi,
  options?: RetryIdOptions,
) {
  const retryIds = createRetryIdStore(options)
  return {
    /**
     * Creates, orders or sends something. A retry is recognized even if other writes were sent in
     * between.
     */
    create: <Answer>(write: Write<Answer>): Promise<Answer> => {
      const { path, identity = write.body } = write
      return retryIds.sendCreation([path, identity], (requestId) =>
        sendWrite(write, requestId, request),
      )
    },
    /**
     * Sets a state, such as "archived". A retry is only recognized until another write changes the
     * same item, because setting the earlier state again is then a new request:
     *
     * archive (no response) → archive: the second write is a retry
     * archive (no response) → restore → archive: the last write is a new request
     *
     * Usually, `path` identifies the changed item. Set `changedItem` if it doesn't.
     */
    update: <Answer>(write: Write<Answer>, changedItem: unknown = write.path): Promise<Answer> => {
      const { identity = write.body } = write
      return retryIds.send(JSON.stringify(changedItem), identity, (requestId) =>
        sendWrite(write, requestId, request),
      )
    },
  }
}

/**
 * Sends a write with the given request ID. Use this for IDs that are kept after the response: see
 * `createRequestIdStore`.
 */
export async function sendWrite<Answer>(
  write: Write<Answer>,
  client_request_id: string,
  request = creativesApi,
): Promise<Answer> {
  // `identity` only selects the request ID, so it isn't sent.
  const { path, body, read, identity: _, ...requestOptions } = write
  return read(await request(path, { ...body, client_request_id }, requestOptions))
}

const writesWithStoredIds = createRetryableWriteClient(creativesApi, {
  storageKey: 'qv_creative_writes',
})
const writesWithoutStoredIds = createRetryableWriteClient()

/** The client for most writes. */
export const writeOnce = {
  /** Recognizes a retry even after the page was reloaded. */
  create: writesWithStoredIds.create,
  /**
   * Doesn't recognize a retry after a reload: the state may have been changed elsewhere since, and
   * setting it again is then a new request.
   */
  update: writesWithoutStoredIds.update,
}

import { createHttpClient, isNotFoundError } from '../lib/http.ts'
import { createUuid } from '../lib/ids.ts'
import { isObjectWithFields, type Fields } from '../lib/read.ts'
import { canFailedRequestStillComplete, reusePendingRequestOrSend } from '../lib/retryIds.ts'
import { sessionStore, type KeyValueStorage } from '../lib/storage.ts'
import { path } from '../lib/urls.ts'
import { canSucceedAsNewRequest } from './api.ts'

/**
 * Request IDs that stay valid after the response, so that clicking "Create picture" again with the
 * same settings doesn't buy a second picture. All other writes use `createIdempotentClient`.
 *
 * The ID of the last request for each action is stored in a slot with the name of the action, such
 * as "export". It is discarded when the request's content changes, when `release` is called, or
 * when the file or item that it produced is deleted.
 */
export interface RequestIds {
  /**
   * Sends a request with a request ID. Sending the same content again reuses the ID, so that the
   * service returns the existing result instead of creating a new one.
   *
   * `getResult` returns the created file or item from the response. If it is deleted later, the
   * request gets a new ID.
   */
  send<Answer>(
    slot: string,
    content: unknown,
    write: (client_request_id: string) => Promise<Answer>,
    getResult?: (answer: Answer) => RequestResult,
  ): Promise<Answer>
  /** Returns the stored request ID if the content is unchanged, or else a new one. */
  getId(slot: string, content: unknown): string
  /**
   * Returns whether a request ID is stored for this action. If so, the user has to click "New
   * variation" to generate something else with the same settings.
   */
  has(slot: string): boolean
  /** Discards the stored ID of an action, so that the next click sends a new request. */
  release(slot: string): void
  /**
   * Discards the ID of the request that created this file, so that the same request can create a
   * new file. Requests without a response keep their IDs.
   */
  releaseFile(fileId: number): void
  /**
   * Discards the IDs of the requests that created this item, because the item is being deleted.
   * Returns a function that restores the IDs if deleting fails.
   */
  releaseItem(itemId: number): () => void
}

/** What a request has created: a file in My Files, or a saved item such as a template. */
interface RequestResult {
  file?: number | null | undefined
  item?: number | null | undefined
}

interface StoredRequestId extends RequestResult {
  id: string
  /** The request's content as JSON. */
  content: string
}

interface RequestIdOptions {
  store?: KeyValueStorage
  doesFileExist?: (id: number) => Promise<boolean>
}

/**
 * Creates the store of request IDs for an account and user (the `scope` of `useStudio`). All
 * instances with the same scope share their IDs, even after a reload.
 */
export function createRequestIdStore(
  scope: string,
  { store = sessionStore, doesFileExist = checkFileExists }: RequestIdOptions = {},
): RequestIds {
  const key = `qv_creative_requests_${scope}`
  // Read the stored IDs each time, because another instance of the panel may have changed them.
  const readStoredRequestIds = () => store.readJson(key, areStoredRequestIds) ?? {}
  const storeRequestId = (slot: string, storedRequest: StoredRequestId) =>
    store.writeJson(key, { ...readStoredRequestIds(), [slot]: storedRequest })
  const removeMatchingRequestIds = (
    shouldRemove: (slot: string, storedRequest: StoredRequestId) => boolean,
  ) => {
    const remainingIds = Object.entries(readStoredRequestIds()).filter(
      ([slot, storedRequest]) => !shouldRemove(slot, storedRequest),
    )
    store.writeJson(key, Object.fromEntries(remainingIds))
  }

  const ids: RequestIds = {
    async send(slot, content, write, getResult) {
      const contentJson = JSON.stringify(content)
      const lastRequest = readStoredRequestIds()[slot]
      const previousFile = lastRequest?.content === contentJson ? lastRequest.file : null
      // If the file was deleted since, use a new ID. With the old one, the service would return the
      // same missing file again.
      if (previousFile && !(await doesFileExist(previousFile))) ids.release(slot)

      const requestId = ids.getId(slot, content)
      const isIdStillStored = () => readStoredRequestIds()[slot]?.id === requestId
      try {
        const answer = await reusePendingRequestOrSend(requestId, write)
        if (isIdStillStored())
          storeRequestId(slot, { id: requestId, content: contentJson, ...getResult?.(answer) })
        return answer
      } catch (failure) {
        // After some errors, the action may succeed later, but only as a new request.
        const needsNewId =
          !canFailedRequestStillComplete(failure) || canSucceedAsNewRequest(failure)
        if (needsNewId && isIdStillStored()) ids.release(slot)
        throw failure
      }
    },
    getId(slot, content) {
      const contentJson = JSON.stringify(content)
      const storedRequest = readStoredRequestIds()[slot]
      if (storedRequest?.content === contentJson) return storedRequest.id
      const id = createUuid()
      storeRequestId(slot, { id, content: contentJson })
      return id
    },
    has: (slot) => slot in readStoredRequestIds(),
    release: (slot) => removeMatchingRequestIds((name) => name === slot),
    releaseFile: (fileId) => removeMatchingRequestIds((_slot, { file }) => file === fileId),
    releaseItem(itemId) {
      const removedIds = Object.entries(readStoredRequestIds()).filter(
        ([, { item }]) => item === itemId,
      )
      removeMatchingRequestIds((_slot, { item }) => item === itemId)
      return () =>
        store.writeJson(key, { ...Object.fromEntries(removedIds), ...readStoredRequestIds() })
    },
  }
  return ids
}

const sendRequest = createHttpClient({ fallbackMessage: 'The file could not be found.' })

/**
 * Returns whether a generated file still exists. If the check fails with anything but a "not found"
 * error, assumes that the file exists, so that the stored request ID is reused.
 */
async function checkFileExists(id: number): Promise<boolean> {
  try {
    await sendRequest(path`/api/files/${id}/metadata`, { timeoutMs: 10_000 })
    return true
  } catch (failure) {
    return !isNotFoundError(failure)
  }
}

const areStoredRequestIds = (value: unknown): value is Record<string, StoredRequestId> =>
  isObjectWithFields(value) && Object.values(value).every(isStoredRequestId)

const isStoredRequestId = (storedRequest: unknown): storedRequest is Fields & StoredRequestId =>
  isObjectWithFields(storedRequest) &&
  typeof storedRequest['id'] === 'string' &&
  typeof storedRequest['content'] === 'string'

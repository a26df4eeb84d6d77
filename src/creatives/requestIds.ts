import { createClient, isNotFound } from '../lib/http.ts'
import { createUuid } from '../lib/ids.ts'
import { isFields, type Fields } from '../lib/read.ts'
import { canOrderStillComplete, sharePendingResponse } from '../lib/retryIds.ts'
import { sessionStore, type KeyValueStorage } from '../lib/storage.ts'
import { path } from '../lib/urls.ts'
import { isRetryable } from './api.ts'

/**
 * Request ids that stay valid after the response, so that clicking "Create picture" again with the
 * same settings doesn't buy a second picture. All other writes use `createIdempotentClient`.
 *
 * A slot is named after an action, such as "export", and stores the id of its last content. The id
 * is dropped when the content changes, when `release` is called, or when the file or item that it
 * produced is deleted.
 */
export interface RequestIds {
  /**
   * Sends the request with the id that belongs to this content. `getResult` returns the file or
   * item that was created. When that is deleted, the id is dropped.
   */
  send<Answer>(
    slot: string,
    content: unknown,
    write: (client_request_id: string) => Promise<Answer>,
    getResult?: (answer: Answer) => RequestResult,
  ): Promise<Answer>
  /** Returns the stored id if the content is unchanged, or else a new one. */
  getId(slot: string, content: unknown): string
  /**
   * Returns whether a request id is stored for this action. Only then is "New variation" needed to
   * generate something else.
   */
  has(slot: string): boolean
  /** Drops the id, so that the next click sends a new request. */
  release(slot: string): void
  /**
   * Drops the id of the request that created this file, so that the same request can create a new
   * file. Requests without a response keep their ids.
   */
  releaseFile(id: number): void
  /**
   * Drops the ids of the requests that created this item, because it is being deleted. Returns a
   * function that restores the ids if deleting fails.
   */
  releaseItem(id: number): () => void
}

/** The result of a request: a file in My Files, or a saved item such as a template. */
interface RequestResult {
  file?: number | null | undefined
  item?: number | null | undefined
}

interface StoredRequestId extends RequestResult {
  id: string
  content: string
}

interface RequestIdOptions {
  store?: KeyValueStorage
  doesFileExist?: (id: number) => Promise<boolean>
}

/**
 * Creates the request ids for a `scope` of `useStudio`. All instances with the same scope share
 * their ids, even after a reload.
 */
export function createRequestIds(
  scope: string,
  { store = sessionStore, doesFileExist = checkFileExists }: RequestIdOptions = {},
): RequestIds {
  const key = `qv_creative_requests_${scope}`
  // Read the ids each time, because another studio may have changed them.
  const readStoredIds = () => store.readJson(key, areStoredRequestIds) ?? {}
  const storeId = (slot: string, storedRequest: StoredRequestId) =>
    store.writeJson(key, { ...readStoredIds(), [slot]: storedRequest })
  const removeIds = (shouldRemove: (slot: string, storedRequest: StoredRequestId) => boolean) => {
    const kept = Object.entries(readStoredIds()).filter(
      ([slot, storedRequest]) => !shouldRemove(slot, storedRequest),
    )
    store.writeJson(key, Object.fromEntries(kept))
  }

  const ids: RequestIds = {
    async send(slot, content, request, getResult) {
      const text = JSON.stringify(content)
      const storedRequest = readStoredIds()[slot]
      // If the file was deleted, use a new id. With the old one, the service would return the same
      // missing file again.
      if (
        storedRequest?.content === text &&
        storedRequest.file &&
        !(await doesFileExist(storedRequest.file))
      )
        ids.release(slot)
      const id = ids.getId(slot, content)
      const isCurrent = () => readStoredIds()[slot]?.id === id
      try {
        const answer = await sharePendingResponse(id, request)
        if (isCurrent()) storeId(slot, { id, content: text, ...getResult?.(answer) })
        return answer
      } catch (failure) {
        if (isCurrent() && (!canOrderStillComplete(failure) || isRetryable(failure)))
          ids.release(slot)
        throw failure
      }
    },
    getId(slot, content) {
      const text = JSON.stringify(content)
      const storedRequest = readStoredIds()[slot]
      if (storedRequest?.content === text) return storedRequest.id
      const id = createUuid()
      storeId(slot, { id, content: text })
      return id
    },
    has: (slot) => slot in readStoredIds(),
    release: (slot) => removeIds((name) => name === slot),
    releaseFile: (id) => removeIds((_slot, { file }) => file === id),
    releaseItem(id) {
      const dropped = Object.entries(readStoredIds()).filter(([, { item }]) => item === id)
      removeIds((_slot, { item }) => item === id)
      return () => store.writeJson(key, { ...Object.fromEntries(dropped), ...readStoredIds() })
    },
  }
  return ids
}

const sendRequest = createClient({ fallback: 'The file could not be found.' })

/**
 * Returns false only if the service says that the file is gone. After any other error, the request
 * is sent with its old id.
 */
async function checkFileExists(id: number): Promise<boolean> {
  try {
    await sendRequest(path`/api/files/${id}/metadata`, { timeoutMs: 10_000 })
    return true
  } catch (failure) {
    return !isNotFound(failure)
  }
}

const areStoredRequestIds = (value: unknown): value is Record<string, StoredRequestId> =>
  isFields(value) && Object.values(value).every(isStoredRequestId)

const isStoredRequestId = (storedRequest: unknown): storedRequest is Fields & StoredRequestId =>
  isFields(storedRequest) &&
  typeof storedRequest['id'] === 'string' &&
  typeof storedRequest['content'] === 'string'

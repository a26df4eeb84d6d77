import type { CallOptions, Client } from './http.ts'
import { createRetryIdStore } from './retryIdStore.ts'

export * from './requestOutcome.ts'
export * from './retryIdStore.ts'
export * from './reusePendingRequestOrSend.ts'

export interface IdempotentOptions extends CallOptions {
  /**
   * Identifies the request in place of its content. Needed if the content also includes a version
   * or a new file, which may change between two attempts.
   */
  identity?: unknown
  /**
   * Converts the request's id to the format that the service expects:
   * `(id) => \`plan-create-${id}\``.
   */
  formatId?: (id: string) => string
  /**
   * Identifies what `update` changes. Defaults to the address of the request. Needed if requests to
   * this address also change other things, or if requests to other addresses change the same thing.
   */
  changedItem?: unknown
}

/** Sends writes that can be repeated safely. Both methods send a POST, unless `method` is set. */
export interface IdempotentClient {
  /**
   * Sends a request that creates, orders or sends something. If there is no response, a retry with
   * the same content reuses the id, even if other requests were sent in between.
   */
  create: Client<IdempotentOptions>
  /**
   * Sets a state, such as "archived". A retry after a lost response reuses the request's id, but
   * setting the same state again later counts as a new request.
   */
  update: Client<IdempotentOptions>
}

/**
 * The ids of requests that create something. All features share them, and the browser stores them,
 * so that nothing is created twice after a reload.
 */
const creationIds = createRetryIdStore({ storageKey: 'qv_orders' })

/**
 * Creates a client for writes that must not be processed twice:
 * `idempotentRequest.create('/create', { json })`. If a response is lost, the next click repeats the
 * same request instead of creating a second record. The request's id is sent as a header or, if
 * `idField` is set, in this field of the body.
 */
export function createIdempotentClient(request: Client, idField?: string): IdempotentClient {
  /** The ids of requests that set a state: the last one for each `changedItem`. */
  const stateIds = createRetryIdStore()

  const create = (address: string, options: IdempotentOptions = {}) =>
    creationIds.sendCreation(getContent(address, options), (id) => sendWithId(address, options, id))

  const update = (address: string, options: IdempotentOptions = {}) => {
    const slot = JSON.stringify(options.changedItem ?? address)
    return stateIds.send(slot, getContent(address, options), (id) =>
      sendWithId(address, options, id),
    )
  }

  /** Returns what identifies the request: a retry has the same content. */
  function getContent(address: string, options: IdempotentOptions) {
    const { method = 'POST', query, json, form, identity } = options
    const formEntries = form && [...form].map(toComparableFormEntry)
    return [method, `${request.base ?? ''}${address}`, identity ?? [query, json, formEntries]]
  }

  function sendWithId(address: string, options: IdempotentOptions, requestId: string) {
    const { identity: _, changedItem: __, formatId, ...callOptions } = options
    // Shorten the id, because the service stores at most a hundred characters.
    const id = (formatId?.(requestId) ?? requestId).slice(0, 100)
    return request(address, addRequestId({ method: 'POST', ...callOptions }, id, idField))
  }

  return { create, update } as IdempotentClient
}

function addRequestId(options: CallOptions, id: string, idField?: string): CallOptions {
  const { headers, form, json } = options
  if (!idField) return { ...options, headers: { ...headers, ...getRequestIdHeader(id) } }
  if (!form) return { ...options, json: { ...(json as object), [idField]: id } }
  form.set(idField, id)
  return options
}

/**
 * Returns the header with the id of a request. Only use it for the few writes that manage their ids
 * themselves, because they need the same id again even after a response.
 */
export const getRequestIdHeader = (id: string) => ({ 'X-Client-Request-Id': id })

/**
 * Describes one entry of a form, to find out whether two requests are the same. Uses the name, size
 * and date of files, because all files look the same as JSON.
 */
const toComparableFormEntry = ([field, value]: [string, FormDataEntryValue]) =>
  typeof value === 'string' ? [field, value] : [field, value.name, value.size, value.lastModified]

import { createHttpClient, getDefaultErrorMessageOptions, type Query } from '../../lib/http.ts'
import type { Fields, Reader } from '../../lib/read.ts'
import { createIdempotentClient, createRetryIdStore } from '../../lib/retryIds.ts'

/**
 * Sends the requests of the market research panel that load data: `marketRequest('/api/mi/plans')`.
 */
export const marketRequest = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error', 'message'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

/**
 * Returns request options that replace every error message with `errorMessage`. Use them for data
 * that loads automatically, without a click by the user.
 */
export const getOptionsToReplaceErrorMessages = (errorMessage: string) => ({
  ...getDefaultErrorMessageOptions(errorMessage),
  errorMessageSources: [],
})

export const SAVED_RESEARCH_ERROR_OPTIONS = getOptionsToReplaceErrorMessages(
  'Could not load your saved research. Please try again.',
)

interface WriteOptions<Answer> {
  method?: 'POST' | 'PATCH' | 'DELETE'
  /** Whether the service expects the request id in a header or in the body. */
  requestIdIn?: 'header' | 'body'
  /** Text at the start of the request id, for example "nearby-". */
  prefix?: string
  read?: Reader<Answer>
}

interface UpdateOptions<Answer> extends WriteOptions<Answer> {
  /** Identifies the record that the request changes, if the URL doesn't contain its id. */
  changedItem?: unknown
}

const clientWithIdInHeader = createIdempotentClient(marketRequest)
const clientWithIdInBody = createIdempotentClient(marketRequest, 'client_request_id')

const getIdempotentClient = ({ requestIdIn = 'header' }: WriteOptions<unknown> = {}) =>
  requestIdIn === 'header' ? clientWithIdInHeader : clientWithIdInBody

const getRequestOptions = <Answer>(
  body: object,
  { method = 'POST', prefix = '', read = (answer) => answer as Answer }: WriteOptions<Answer> = {},
) => ({
  method,
  json: body,
  identity: body,
  formatId: (id: string) => prefix + id,
  isSuccess,
  read,
})

const isSuccess = ({ success }: Fields) => success !== false

/**
 * Sends changes to the service. A retry after a lost response has the same request id, so that
 * nothing is created or charged twice.
 */
export const idempotentRequest = {
  /**
   * Creates or starts something. Sending the same content again after a lost response is a retry.
   */
  create: <Answer = unknown>(address: string, body: object = {}, options?: WriteOptions<Answer>) =>
    getIdempotentClient(options).create(address, getRequestOptions(body, options)),

  /**
   * Changes something. Sending the same change again after a lost response is only a retry if the
   * record wasn't changed in between.
   */
  update: <Answer = unknown>(address: string, body: object, options?: UpdateOptions<Answer>) =>
    getIdempotentClient(options).update(address, {
      ...getRequestOptions(body, options),
      changedItem: options?.changedItem,
    }),

  remove: (address: string) => idempotentRequest.update(address, {}, { method: 'DELETE' }),

  /** Creates something from a file. A retry is recognized by the same `identity`. */
  upload: <Answer>(address: string, form: FormData, identity: object, read: Reader<Answer>) =>
    clientWithIdInHeader.create(address, { form, identity, isSuccess, read }),
}

/**
 * Ids of the requests that start research. They are kept until there is a response, because
 * research costs money.
 */
const researchRequestIds = createRetryIdStore({ storageKey: 'qv_mi_orders', neverExpires: true })

/** Like `idempotentRequest.create`, for research that is started with a GET request. */
export const startResearch = <Answer>(address: string, query: Query, read: Reader<Answer>) =>
  researchRequestIds.sendCreation([address, query], (client_request_id) =>
    marketRequest(address, { query: { ...query, client_request_id }, read }),
  )

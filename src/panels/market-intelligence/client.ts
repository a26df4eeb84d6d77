import { createHttpClient, getDefaultErrorMessageOptions, type Query } from '../../lib/http.ts'
import type { Reader } from '../../lib/read.ts'
import {
  createIdempotentClient,
  createRetryIdStore,
  type IdempotentClient,
} from '../../lib/retryIds.ts'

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
  /**
   * Form data to send instead of `body`. `body` is then only used to recognize a retry of the same
   * request.
   */
  form?: FormData
  /**
   * Identifies the record that the request changes, if the URL doesn't contain its id. Only used by
   * `write.update`.
   */
  changedItem?: unknown
  read?: Reader<Answer>
}

const clientWithIdInHeader = createIdempotentClient(marketRequest)
const clientWithIdInBody = createIdempotentClient(marketRequest, 'client_request_id')

const createWriter =
  (kind: keyof IdempotentClient) =>
  <Answer = unknown>(
    address: string,
    body: object = {},
    {
      method = 'POST',
      requestIdIn = 'header',
      prefix = '',
      form,
      changedItem,
      read = (answer) => answer as Answer,
    }: WriteOptions<Answer> = {},
  ) => {
    const client = requestIdIn === 'header' ? clientWithIdInHeader : clientWithIdInBody
    return client[kind](address, {
      method,
      isSuccess: ({ success }) => success !== false,
      formatId: (id) => prefix + id,
      identity: body,
      ...(kind === 'update' && { changedItem }),
      read,
      ...(form ? { form } : { json: body }),
    })
  }

const update = createWriter('update')

/**
 * Sends changes to the service. A retry after a lost response has the same request id, so that
 * nothing is created or charged twice.
 */
export const write = {
  create: createWriter('create'),
  update,
  remove: (address: string) => update(address, {}, { method: 'DELETE' }),
}

/**
 * Ids of the requests that start research. They are kept until there is a response, because
 * research costs money.
 */
const researchRequestIds = createRetryIdStore({ storageKey: 'qv_mi_orders', neverExpires: true })

/** Like `write.create`, for research that is started with a GET request. */
export const startResearch = <Answer>(address: string, query: Query, read: Reader<Answer>) =>
  researchRequestIds.sendCreation([address, query], (client_request_id) =>
    marketRequest(address, { query: { ...query, client_request_id }, read }),
  )

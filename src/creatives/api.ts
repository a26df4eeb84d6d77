import { createHttpClient, RequestError, type CallOptions } from '../lib/http.ts'
import {
  toObjectOrEmpty,
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  type Fields,
  type Reader,
} from '../lib/read.ts'

export interface CreativesOptions extends Pick<
  CallOptions,
  'isSuccess' | 'fallbackMessage' | 'treats404AsSuccess' | 'read' | 'signal'
> {
  /**
   * Sets the timeout to 10 minutes instead of 30 seconds, for requests that generate something or
   * transfer large files.
   */
  takesLong?: boolean
}

/**
 * Sends a request to the service's API for creative work. `path` is relative to `/api/creatives/`.
 * With a `body`, the request is a POST, otherwise a GET.
 */
export interface CreativesRequest {
  <Answer>(
    path: string,
    body: object | null,
    options: CreativesOptions & { read: Reader<Answer> },
  ): Promise<Exclude<Answer, undefined>>
  <Answer = Fields>(path: string, body?: object | null, options?: CreativesOptions): Promise<Answer>
}

/** Version of the data format of designs and saved items. It is sent when they are saved. */
export const EDITOR_VERSION = 7

const SECONDS = 1000

const sendRequest = createHttpClient({
  base: '/api/creatives/',
  errorMessageSources: ['firstFieldError', 'message', 'response', 'error'],
  fallbackMessage: (status) => `Creatives request failed (${status}).`,
})

export const creativesApi: CreativesRequest = (
  path: string,
  body?: object | null,
  { takesLong = false, ...options }: CreativesOptions = {},
) =>
  sendRequest(path, {
    timeoutMs: (takesLong ? 600 : 30) * SECONDS,
    ...options,
    ...(body && {
      method: 'POST',
      // Saving or removing an item requires the editor's version.
      json: path === 'workspace' ? { ...body, editor_version: EDITOR_VERSION } : body,
    }),
  })

/**
 * Creates an `isSuccess` check for requests that return a record, such as a job. `success: false`
 * only counts as a failed request if the response doesn't contain `recordField`. Otherwise, it
 * means that the job has failed.
 */
export const createSuccessCheck =
  (recordField: string) =>
  (answer: Fields): boolean =>
    Boolean(answer[recordField]) || answer['success'] !== false

/**
 * Whether the service says that the same action may succeed later, if it is sent as a new request.
 */
export const canSucceedAsNewRequest = (failure: unknown): boolean =>
  failure instanceof RequestError && toObjectOrEmpty(failure.body)['retryable'] === true

/**
 * Loads all pages of a list. Returns the first response, with the records of all pages in its list.
 */
export async function loadAllPages<Answer extends object = Fields>(
  request: CreativesRequest,
  path: string,
  listName: string,
  signal = new AbortController().signal,
): Promise<Answer> {
  const loadPage = (page: number): Promise<Fields> =>
    request(`${path}${path.includes('?') ? '&' : '?'}page=${page}&per_page=200`, null, { signal })

  const firstResponse = await loadPage(1)
  let { records, nextPage } = readPage(firstResponse, listName, 1)
  while (nextPage !== null) {
    const page = readPage(await loadPage(nextPage), listName, nextPage)
    // A record that has moved to this page since the previous request would appear twice. Keep only
    // its newer version.
    const recordsById = new Map(
      [...records, ...page.records].map((record) => [record.id, record] as const),
    )
    // Stop at a page without new records, because the service might report more pages forever.
    nextPage = recordsById.size > records.length ? page.nextPage : null
    records = [...recordsById.values()]
  }
  return { ...firstResponse, [listName]: records } as Answer
}

interface ListPage {
  records: (Fields & { id: number })[]
  /** Null if this is the last page. */
  nextPage: number | null
}

function readPage(response: Fields, listName: string, page: number): ListPage {
  if (!Array.isArray(response[listName]))
    throw new Error('The library could not be read. Your current list is kept.')
  const records = toArrayOrEmpty(response[listName]).flatMap((record) => {
    const id = isObjectWithFields(record) && parseNumericId(record['id'])
    return id ? [{ ...(record as Fields), id }] : []
  })
  const { has_more, next_page } = toObjectOrEmpty(response['pagination'])
  if (has_more !== true) return { records, nextPage: null }
  if (!Number.isInteger(next_page) || Number(next_page) <= page || records.length === 0)
    throw new Error('The library could not finish loading. Refresh to try again.')
  return { records, nextPage: Number(next_page) }
}

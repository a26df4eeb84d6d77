import {
  createHttpClient,
  getDefaultErrorMessageOptions,
  addQueryToPath,
  type Query,
} from '../../lib/http.ts'
import { createUuid } from '../../lib/ids.ts'
import {
  anyId,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  withSent,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import {
  createIdempotentClient,
  createRetryIdStore,
  type IdempotentClient,
} from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import type { DiveRun } from './search/searchTab.ts'
import {
  readBusiness,
  readCompany,
  readDeepDive,
  readOpenedList,
  readPreferences,
  readProgress,
  readRun,
  readSavedList,
  type Business,
  type NotificationPreferences,
} from './records.ts'

/**
 * Client for all requests of the market research panel. Example: `marketRequest('/api/mi/plans')`.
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

export const SAVED_FAILED = getOptionsToReplaceErrorMessages(
  'Could not load your saved research. Please try again.',
)

/**
 * Ids of the requests that start research. A retry after a lost response reuses the id of the first
 * request, so that the research isn't charged twice.
 */
const retryIds = createRetryIdStore({ key: 'qv_mi_orders', neverExpires: true })

interface WriteOptions<Answer> {
  method?: 'POST' | 'PATCH' | 'DELETE'
  /** Whether the service expects the request id in a header or in the body. */
  requestIdIn?: 'head' | 'body'
  /** Text at the start of the request id, for example "nearby-". */
  prefix?: string
  /**
   * Form data to send instead of `body`. `body` is then only used to recognize a retry of the same
   * request.
   */
  form?: FormData
  /** Identifies the record that the request changes, if the URL doesn't contain its id. */
  subject?: unknown
  read?: Reader<Answer>
}

const clients = {
  head: createIdempotentClient(marketRequest),
  body: createIdempotentClient(marketRequest, 'client_request_id'),
}

const createWriter =
  (kind: keyof IdempotentClient) =>
  <Answer = unknown>(
    address: string,
    body: object = {},
    {
      method = 'POST',
      requestIdIn = 'head',
      prefix = '',
      form,
      subject,
      read = (answer) => answer as Answer,
    }: WriteOptions<Answer> = {},
  ) =>
    clients[requestIdIn][kind](address, {
      method,
      isSuccess: ({ success }) => success !== false,
      formatId: (id) => prefix + id,
      identity: body,
      ...(kind === 'update' && { subject }),
      read,
      ...(form ? { form } : { json: body }),
    })

/**
 * Sends changes to the service. A retry after a lost response has the same request id. `add`
 * creates something, and `set` changes a state.
 */
export const write = { create: createWriter('create'), update: createWriter('update') }

/**
 * Starts research with a GET request. Like with `write.create`, a retry after a lost response has the
 * same request id.
 */
export const startResearch = <Answer>(address: string, query: Query, read: Reader<Answer>) =>
  retryIds.add([address, query], (client_request_id) =>
    marketRequest(address, { query: { ...query, client_request_id }, read }),
  )

/**
 * Returns a new id for a search. Searches cost money, and the id tells the service that this is a
 * new one and not a retry.
 */
const createRequestIdField = () => ({ client_request_id: createUuid() })

export const loadActiveCompanies = () =>
  marketRequest('/api/companies', {
    query: { status: 'active' },
    read: (answer) =>
      list(readCompany)(Array.isArray(answer) ? answer : toObjectOrEmpty(answer)['companies']),
  })

/** Returns the ID of the current user's company, or null if there is none or the request fails. */
export const loadOwnCompanyId = (): Promise<number | null> =>
  marketRequest('/api/my-company', { read: object({ company_id: optional(id) }) }).then(
    ({ company_id }) => company_id,
    () => null,
  )

export type Mode = 'competitive' | 'prospecting'

export const readPage = object({
  results: list(withSent(readBusiness)),
  has_more: flag,
  total: number,
})
export type SearchPage = Read<typeof readPage>

export const searchPlaces = (searchText: string, mode: Mode, company_id: number | null) =>
  marketRequest('/api/mi/search', {
    read: readPage,
    query: { ...createRequestIdField(), q: searchText, limit: 20, mode, company_id },
  })

export const searchBusinessDirectory = (filters: Query, mode: Mode, page: number) =>
  marketRequest('/api/mi/search-b2b', {
    read: readPage,
    query: { ...filters, ...createRequestIdField(), limit: 25, mode, page },
  })

/** Response after a list of businesses was saved. `job_id` is the id of the new list. */
export const readSavedListId = object({ job_id: id })

export const saveBusinessSearchResults = ({
  results,
  ...others
}: {
  results: readonly Business[]
  query: string
  mode: Mode
  company_id?: number | undefined
  source: 'apollo' | 'combined'
}) => {
  const body = { results: results.map(({ sent }) => sent), ...others }
  return write.create('/api/mi/save', body, { requestIdIn: 'body', read: readSavedListId })
}

export const loadBusinessList = (list_id: number, signal?: AbortSignal) =>
  marketRequest(path`/api/mi/jobs/${list_id}`, { signal, read: readOpenedList })

export const loadListResearchProgress = (list_id: number, signal: AbortSignal) =>
  marketRequest(path`/api/mi/jobs/${list_id}/progress`, { signal, read: readProgress })

export async function loadSavedBusinessLists(company_id: number | null) {
  const { jobs } = await marketRequest('/api/mi/jobs', {
    query: { company_id },
    read: object({ jobs: list(readSavedList) }),
    ...SAVED_FAILED,
  })
  return jobs
}

export async function loadCompetitiveSummary(list_id: number, refresh = false) {
  const address = addQueryToPath(
    path`/api/mi/competitive-summary/${list_id}`,
    refresh ? { refresh } : {},
  )
  const { summary } = await marketRequest(address, { read: object({ summary: text }) })
  return summary
}

export async function loadResearchRuns(signal: AbortSignal) {
  const { runs } = await marketRequest('/api/mi/runs?include_areas=1', {
    signal,
    read: object({ runs: list(readRun) }),
  })
  return runs
}

export const loadNotificationPreferences = () =>
  marketRequest('/api/mi/notifications', { read: readPreferences })

export const saveNotificationPreferences = (json: Partial<NotificationPreferences>) =>
  marketRequest('/api/mi/notifications', { method: 'POST', json, read: readPreferences })

export const startDeepDive = (body: {
  result_ids: readonly number[]
  job_id: number
  company_id: number | null
  research_focus: string | null
  force: boolean
}) =>
  write.create('/api/mi/deep-dive', body, {
    requestIdIn: 'body',
    read: object({ deep_dive_ids: list(anyId) }),
  })

const readDiveProgress = object({
  status: text,
  note: text,
  complete: number,
  total: number,
  failed: number,
})

export const loadDeepDiveProgress = (diveIds: NonNullable<DiveRun['ids']>, signal: AbortSignal) =>
  marketRequest('/api/mi/deep-dive/status', {
    query: { ids: diveIds.join() },
    signal,
    read: readDiveProgress,
  })

export async function loadSavedDeepDives(job_id: number, companyId: number | null) {
  const { dives } = await marketRequest('/api/mi/deep-dive/results', {
    query: { job_id, company_id: companyId ?? 0, include_focuses: 1 },
    read: object({ dives: list(readDeepDive) }),
    ...getOptionsToReplaceErrorMessages(
      'Saved deep research could not be loaded. Reopen the list to try again.',
    ),
  })
  return dives
}

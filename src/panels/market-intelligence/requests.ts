import { addQueryToPath, type Query } from '../../lib/http.ts'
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
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import {
  getOptionsToReplaceErrorMessages,
  marketRequest,
  SAVED_RESEARCH_ERROR_OPTIONS,
  idempotentRequest,
} from './client.ts'
import type { DeepDiveRun } from './search/searchTab.ts'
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
 * Returns the field with the request id of a search. Searches cost money, and a new id tells the
 * service that this is a new one and not a retry.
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

/** Response after a list of businesses was saved. The service calls saved lists "jobs." */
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
  // `sent` is the business as the service sent it with the search results.
  const body = { results: results.map(({ sent }) => sent), ...others }
  return idempotentRequest.create('/api/mi/save', body, {
    requestIdIn: 'body',
    read: readSavedListId,
  })
}

export const loadBusinessList = (listId: number, signal?: AbortSignal) =>
  marketRequest(path`/api/mi/jobs/${listId}`, { signal, read: readOpenedList })

export const loadListResearchProgress = (listId: number, signal: AbortSignal) =>
  marketRequest(path`/api/mi/jobs/${listId}/progress`, { signal, read: readProgress })

export async function loadSavedBusinessLists(company_id: number | null) {
  const { jobs } = await marketRequest('/api/mi/jobs', {
    query: { company_id },
    read: object({ jobs: list(readSavedList) }),
    ...SAVED_RESEARCH_ERROR_OPTIONS,
  })
  return jobs
}

export async function loadCompetitiveSummary(listId: number, refresh = false) {
  const address = addQueryToPath(
    path`/api/mi/competitive-summary/${listId}`,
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
  idempotentRequest.create('/api/mi/deep-dive', body, {
    requestIdIn: 'body',
    read: object({ deep_dive_ids: list(anyId) }),
  })

/** How many of the requested deep dives have been completed, and how many have failed. */
const readDeepDiveStatus = object({
  status: text,
  note: text,
  complete: number,
  total: number,
  failed: number,
})
export type DeepDiveStatus = Read<typeof readDeepDiveStatus>

export const loadDeepDiveProgress = (
  deepDiveIds: NonNullable<DeepDiveRun['ids']>,
  signal: AbortSignal,
) =>
  marketRequest('/api/mi/deep-dive/status', {
    query: { ids: deepDiveIds.join() },
    signal,
    read: readDeepDiveStatus,
  })

export async function loadSavedDeepDives(listId: number, companyId: number | null) {
  const { dives } = await marketRequest('/api/mi/deep-dive/results', {
    query: { job_id: listId, company_id: companyId ?? 0, include_focuses: 1 },
    read: object({ dives: list(readDeepDive) }),
    ...getOptionsToReplaceErrorMessages(
      'Saved deep research could not be loaded. Reopen the list to try again.',
    ),
  })
  return dives
}

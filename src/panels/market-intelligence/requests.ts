import { createClient, saying, withQuery, type Query } from '../../lib/http.ts'
import { uuid } from '../../lib/ids.ts'
import { createOnce, createRetryIds } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import type {
  Business,
  Company,
  DeepDive,
  NotificationPreferences,
  OpenedList,
  Progress,
  ResearchRun,
  SavedList,
} from './records.ts'

/** `market('/api/mi/plans')`: all requests of the panel. */
export const market = createClient({
  xhr: true,
  errors: ['error', 'message'],
  fallback: (status) => `HTTP ${status}`,
})

/** For what is loaded by itself: one sentence, whatever went wrong. */
export const onlySaying = (sentence: string) => ({ ...saying(sentence), errors: [] })

export const SAVED_FAILED = onlySaying('Could not load your saved research. Please try again.')

/** So that a press after a lost answer isn't paid for twice. */
const ids = createRetryIds()

interface WriteOptions {
  method?: 'POST' | 'PATCH' | 'DELETE'
  /** Which fields of the body the service reads its id from; by default it stands in the head. */
  idIn?: 'head' | 'body'
  /** What the id begins with. */
  prefix?: string
  /** What is sent in place of the body, which then only tells what it is about. */
  form?: FormData
}

const idIn = { head: createOnce(market), body: createOnce(market, 'client_request_id') }

/** A write that keeps its id while nobody knows what became of it. */
export const write = <Answer = Record<string, unknown>>(
  address: string,
  body: object = {},
  { method = 'POST', idIn: place = 'head', prefix = '', form }: WriteOptions = {},
): Promise<Answer> =>
  idIn[place]<Answer>(address, {
    method,
    accept: ({ success }) => success !== false,
    idAs: (id) => prefix + id,
    about: body,
    ...(form ? { form } : { json: body }),
  })

/** The same for what begins by being asked for. */
export const start = <Answer>(address: string, query: Query): Promise<Answer> =>
  ids.send(`GET ${address}`, query, (client_request_id) =>
    market<Answer>(address, { query: { ...query, client_request_id } }),
  )

/** A search costs the service something, too; each is a new one. */
const searchId = () => ({ client_request_id: uuid() })

export async function loadCompanies(): Promise<Company[]> {
  const answer = await market<{ companies?: Company[] } | Company[]>('/api/companies', {
    query: { status: 'active' },
  })
  const found = Array.isArray(answer) ? answer : answer.companies
  return Array.isArray(found) ? found : []
}

/** The company of whoever is signed in; not everybody has one. */
export const loadOwnCompany = async (): Promise<number | null> =>
  market<{ company_id?: number }>('/api/my-company').then(
    ({ company_id }) => Number(company_id) || null,
    () => null,
  )

export type Mode = 'competitive' | 'prospecting'

export interface SearchPage {
  results?: Business[]
  has_more?: boolean
  total?: number
}

export const searchPlaces = (q: string, mode: Mode, company_id: number | null) =>
  market<SearchPage>('/api/mi/search', {
    query: { ...searchId(), q, limit: 20, mode, company_id },
  })

export const searchDirectory = (filters: Query, mode: Mode, page: number) =>
  market<SearchPage>('/api/mi/search-b2b', {
    query: { ...filters, ...searchId(), limit: 25, mode, page },
  })

export const saveResults = (body: {
  results: readonly Business[]
  query: string
  mode: Mode
  company_id?: number | undefined
  source: 'apollo' | 'combined'
}) => write<{ job_id: number }>('/api/mi/save', body, { idIn: 'body' })

export const loadList = (id: number, signal?: AbortSignal) =>
  market<OpenedList>(path`/api/mi/jobs/${id}`, { signal })

export const loadProgress = (id: number, signal: AbortSignal) =>
  market<Progress>(path`/api/mi/jobs/${id}/progress`, { signal })

export const loadLists = async (company_id: number | null): Promise<SavedList[]> =>
  (await market<{ jobs?: SavedList[] }>('/api/mi/jobs', { query: { company_id }, ...SAVED_FAILED }))
    .jobs ?? []

export const loadSummary = async (id: number, refresh = false): Promise<string> => {
  const address = withQuery(path`/api/mi/competitive-summary/${id}`, refresh ? { refresh } : {})
  return (await market<{ summary?: string | null }>(address)).summary ?? ''
}

export const loadRuns = async (signal: AbortSignal): Promise<ResearchRun[]> =>
  (await market<{ runs?: ResearchRun[] }>('/api/mi/runs?include_areas=1', { signal })).runs ?? []

export const loadPreferences = () => market<NotificationPreferences>('/api/mi/notifications')

export const savePreferences = (preferences: NotificationPreferences) =>
  market<NotificationPreferences>('/api/mi/notifications', { method: 'POST', json: preferences })

export const startDeepDive = (body: {
  result_ids: readonly number[]
  job_id: number
  company_id: number | null
  research_focus: string | null
  force: boolean
}) => write<{ deep_dive_ids?: number[] }>('/api/mi/deep-dive', body, { idIn: 'body' })

export interface DeepDiveProgress {
  status: string
  note?: string | null
  complete: number
  total: number
  failed: number
}

export const loadDeepDiveProgress = (runs: readonly number[], signal: AbortSignal) =>
  market<DeepDiveProgress>('/api/mi/deep-dive/status', { query: { ids: runs.join() }, signal })

export const loadDeepDives = async (
  job_id: number,
  company: number | null,
): Promise<DeepDive[]> => {
  const options = {
    query: { job_id, company_id: company ?? 0, include_focuses: 1 },
    ...onlySaying('Saved deep research could not be loaded. Reopen the list to try again.'),
  }
  return (await market<{ dives?: DeepDive[] }>('/api/mi/deep-dive/results', options)).dives ?? []
}

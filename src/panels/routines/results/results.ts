import { ellipsis } from '../../../lib/text.ts'
import { localDate, parseServiceTime } from '../../../lib/time.ts'
import type { ReportedResult } from '../report/RoutineFindingsReport.tsx'
import { confirmed, request } from '../routines.ts'

/** What a run has left in the assistant's memory. */
export interface RoutineResult extends ReportedResult {
  memory_id: number
  routine_status?: string | null
  significance?: string | null
  result_title?: string | null
  owner_name?: string | null
  memory_user_id?: number | null
  /** "account" for a routine of the team. */
  memory_scope?: string | null
  memory_audience?: string | null
  has_embedding?: boolean | number | null
}

export interface RoutineResultsQuery {
  significance: string
  q: string
  routine_id: number
  from: string
  to: string
  scope: 'user' | 'account'
  per_page: number
  page: number
  include_archived: boolean
}

export const FIRST_QUERY: RoutineResultsQuery = {
  significance: 'all',
  q: '',
  routine_id: 0,
  from: '',
  to: '',
  scope: 'user',
  per_page: 25,
  page: 1,
  include_archived: false,
}

export interface RoutineOption {
  id: number
  name: string
  status?: string | null
  deleted_at?: string | null
}

export interface RoutineResultsPage {
  findings: readonly RoutineResult[]
  stats: Record<
    'total' | 'major_count' | 'minor_count' | 'routine_count' | 'routines_producing',
    number
  >
  pagination: PageFacts
  routine_options: readonly RoutineOption[]
  allowed_per_page: readonly number[]
  has_team_routines_visible: boolean
  current_user_id: number | null
}

export interface PageFacts {
  total: number
  first_item: number
  last_item: number
  current_page: number
  last_page: number
}

export const NO_PAGE: PageFacts = {
  total: 0,
  first_item: 0,
  last_item: 0,
  current_page: 1,
  last_page: 1,
}

const EMPTY: RoutineResultsPage = {
  findings: [],
  stats: { total: 0, major_count: 0, minor_count: 0, routine_count: 0, routines_producing: 0 },
  pagination: NO_PAGE,
  routine_options: [],
  allowed_per_page: [25],
  has_team_routines_visible: false,
  current_user_id: null,
}

const parametersOf = (query: RoutineResultsQuery) => ({
  significance: query.significance,
  q: query.q.trim() || null,
  routine_id: query.routine_id || null,
  from: query.from || null,
  to: query.to || null,
  scope: query.scope,
  per_page: query.per_page === 25 ? null : query.per_page,
  page: query.page === 1 ? null : query.page,
  include_archived: query.include_archived ? 1 : null,
})

export async function loadResults(
  query: RoutineResultsQuery,
  signal: AbortSignal,
): Promise<RoutineResultsPage> {
  const page = await request<Partial<RoutineResultsPage>>('/results', {
    query: parametersOf(query),
    signal,
  })
  return {
    ...EMPTY,
    ...page,
    stats: { ...EMPTY.stats, ...page.stats },
    pagination: { ...NO_PAGE, ...page.pagination },
  }
}

interface Chosen {
  token: string
  count: number
}

/** The service says how many results a bulk change is about, and keeps them until it is confirmed. */
export const selectResults = (
  query: RoutineResultsQuery,
  ids: readonly number[],
  all_matching: boolean,
) =>
  request<Chosen>('/results/selection', {
    method: 'POST',
    query: parametersOf(query),
    json: { ids, all_matching },
    errors: ['error', 'message'],
    fallback: 'Could not select these results.',
    accept: ({ token }) => token,
  })

export const changeSelected = ({ token }: Chosen, restore: boolean) =>
  request<{ changed?: number }>('/results/archive', {
    method: 'POST',
    json: { token, restore },
    errors: ['error', 'message'],
    fallback: 'Could not update these results.',
    ...confirmed,
  })

const LONGEST_TITLE = 105

/** A result's own title, else its first heading, else how it begins. */
export function routineResultTitle(result: RoutineResult): string {
  const own = result.result_title?.trim()
  if (own) return own
  const heading = result.memory_value
    ?.split('\n')
    .map((line) => line.trim())
    .find((line) => /^##? /.test(line))
    ?.replace(/^\S+\s+/, '')
  const [line = ''] = (result.summary ?? '').split('\n')
  const title = (heading ?? line).replaceAll(/\*\*|__/g, '').trim()
  if (!title) return 'Result'
  if (title.length <= LONGEST_TITLE) return title
  const cut = title.slice(0, LONGEST_TITLE)
  const end = cut.lastIndexOf(' ')
  return end > 60 ? `${cut.slice(0, end)}…` : ellipsis(title, LONGEST_TITLE + 1)
}

export interface ResultDay {
  day: string
  results: readonly RoutineResult[]
}

/** Results in their order, by the reader's days. */
export function byDay(results: readonly RoutineResult[]): ResultDay[] {
  const days: { day: string; results: RoutineResult[] }[] = []
  for (const result of results) {
    const time = parseServiceTime(result.created_at)
    const day = time ? localDate(time) : ''
    const last = days.at(-1)
    if (last?.day === day) last.results.push(result)
    else days.push({ day, results: [result] })
  }
  return days
}

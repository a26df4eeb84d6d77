import {
  flag,
  id,
  list,
  maybe,
  number,
  record,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { ellipsis } from '../../../lib/text.ts'
import { localDate, parseServiceTime } from '../../../lib/time.ts'
import { reported } from '../report/reportedResult.ts'
import { confirmed, request } from '../routines.ts'

/** What a run has left in the assistant's memory. */
export const readResult = record({
  ...reported,
  memory_id: id,
  routine_status: text,
  significance: text,
  result_title: text,
  owner_name: text,
  memory_user_id: maybe(id),
  /** "account" for a routine of the team. */
  memory_scope: text,
  memory_audience: text,
  has_embedding: flag,
})

export type RoutineResult = Read<typeof readResult>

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

const readOption = record({ id, name: text, status: text, deleted_at: text })

export type RoutineOption = Read<typeof readOption>

const atLeastOne = (value: unknown) => Math.max(1, number(value))

export const readPageFacts = record({
  total: number,
  first_item: number,
  last_item: number,
  current_page: atLeastOne,
  last_page: atLeastOne,
})

/** How many may stand on a page. */
export function readPageSizes(value: unknown): number[] {
  const sizes = list(number)(value)
  return sizes.length > 0 ? sizes : [25]
}

const readResults = record({
  findings: list(readResult),
  stats: record({
    total: number,
    major_count: number,
    minor_count: number,
    routine_count: number,
    routines_producing: number,
  }),
  pagination: readPageFacts,
  routine_options: list(readOption),
  allowed_per_page: readPageSizes,
  has_team_routines_visible: flag,
  current_user_id: maybe(id),
})

export type RoutineResultsPage = Read<typeof readResults>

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

export const loadResults = (query: RoutineResultsQuery, signal: AbortSignal) =>
  request('/results', { query: parametersOf(query), signal, read: readResults })

const readChosen = record({ token: textId, count: number })

type Chosen = Read<typeof readChosen>

/** The service says how many results a bulk change is about, and keeps them until it is confirmed. */
export const selectResults = (
  query: RoutineResultsQuery,
  ids: readonly number[],
  all_matching: boolean,
) =>
  request('/results/selection', {
    method: 'POST',
    query: parametersOf(query),
    json: { ids, all_matching },
    errors: ['error', 'message'],
    fallback: 'Could not select these results.',
    read: readChosen,
  })

export const changeSelected = ({ token }: Chosen, restore: boolean) =>
  request('/results/archive', {
    method: 'POST',
    json: { token, restore },
    errors: ['error', 'message'],
    fallback: 'Could not update these results.',
    read: record({ changed: maybe(number) }),
    ...confirmed,
  })

const MAX_TITLE_LENGTH = 105

/** A result's own title, else its first heading, else how it begins. */
export function routineResultTitle(result: RoutineResult): string {
  const own = result.result_title.trim()
  if (own) return own
  const heading = result.memory_value
    .split('\n')
    .map((line) => line.trim())
    .find((line) => /^##? /.test(line))
    ?.replace(/^\S+\s+/, '')
  const [line = ''] = result.summary.split('\n')
  const title = (heading ?? line).replaceAll(/\*\*|__/g, '').trim()
  if (!title) return 'Result'
  if (title.length <= MAX_TITLE_LENGTH) return title
  const cut = title.slice(0, MAX_TITLE_LENGTH)
  const end = cut.lastIndexOf(' ')
  return end > 60 ? `${cut.slice(0, end)}…` : ellipsis(title, MAX_TITLE_LENGTH + 1)
}

export interface ResultDay {
  /** Stays the same when its first result goes: whoever is in it stays there. */
  key: string
  day: string
  results: RoutineResult[]
}

/** Results in their order, by the reader's days. */
export function byDay(results: readonly RoutineResult[]): ResultDay[] {
  const days: ResultDay[] = []
  for (const result of results) {
    const time = parseServiceTime(result.created_at)
    const day = time ? localDate(time) : ''
    const last = days.at(-1)
    if (last?.day === day) last.results.push(result)
    else {
      const before = days.filter((other) => other.day === day).length
      days.push({ key: `${day} ${before}`, day, results: [result] })
    }
  }
  return days
}

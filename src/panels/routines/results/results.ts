import {
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { formatLocalIsoDate, parseTimeFromService } from '../../../lib/time.ts'
import { reportFields } from '../report/reportedResult.ts'
import { requireOk, request } from '../request.ts'

/**
 * A result that a run has saved to the assistant's memory. The service also calls it a "finding." Its
 * full text is the `memory_value`.
 */
export const readResult = object({
  ...reportFields,
  memory_id: id,
  routine_status: text,
  significance: text,
  result_title: text,
  owner_name: text,
  memory_user_id: optional(id),
  /** Who the result belongs to: "account" if the routine belongs to the team. */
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

export const DEFAULT_QUERY: RoutineResultsQuery = {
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

const readOption = object({ id, name: text, status: text, deleted_at: text })

export type RoutineOption = Read<typeof readOption>

const readNumberAtLeastOne = (value: unknown) => Math.max(1, number(value))

export const readPagination = object({
  total: number,
  first_item: number,
  last_item: number,
  current_page: readNumberAtLeastOne,
  last_page: readNumberAtLeastOne,
})

/**
 * Reads how many results per page the user can choose. If the response contains no choices, returns
 * only 25.
 */
export function readPageSizes(value: unknown): number[] {
  const sizes = list(number)(value)
  return sizes.length > 0 ? sizes : [25]
}

const readResults = object({
  findings: list(readResult),
  stats: object({
    total: number,
    major_count: number,
    minor_count: number,
    routine_count: number,
    routines_producing: number,
  }),
  pagination: readPagination,
  routine_options: list(readOption),
  allowed_per_page: readPageSizes,
  has_team_routines_visible: flag,
  current_user_id: optional(id),
})

export type RoutineResultsPage = Read<typeof readResults>

const getResultsQueryParameters = (query: RoutineResultsQuery) => ({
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

export const loadRoutineResults = (query: RoutineResultsQuery, signal: AbortSignal) =>
  request('/results', { query: getResultsQueryParameters(query), signal, read: readResults })

const readBulkSelection = object({ token: textId, count: number })

type BulkSelection = Read<typeof readBulkSelection>

/**
 * Asks the service to select the results that will be archived or restored together. The response
 * contains their number, and a token that `archiveOrRestoreSelectedResults` needs.
 */
export const requestResultSelectionToken = (
  query: RoutineResultsQuery,
  ids: readonly number[],
  all_matching: boolean,
) =>
  request('/results/selection', {
    method: 'POST',
    query: getResultsQueryParameters(query),
    json: { ids, all_matching },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'Could not select these results.',
    read: readBulkSelection,
  })

export const archiveOrRestoreSelectedResults = (
  { token }: BulkSelection,
  change: 'archive' | 'restore',
) =>
  request('/results/archive', {
    method: 'POST',
    json: { token, restore: change === 'restore' },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'Could not update these results.',
    read: object({ changed: optional(number) }),
    ...requireOk,
  })

const MAX_TITLE_LENGTH = 105
/** A long title is only cut at a space if more characters than this remain. */
const MIN_LENGTH_FOR_CUT_AT_SPACE = 60

/**
 * Returns the title of a result. If it has none, returns the first heading of its report, or else
 * the first line of its summary.
 */
export function routineResultTitle(result: RoutineResult): string {
  const own = result.result_title.trim()
  if (own) return own
  const heading = result.memory_value
    .split('\n')
    .map((line) => line.trim())
    .find((line) => /^##? /.test(line))
    ?.replace(/^\S+\s+/, '')
  const [line = ''] = result.summary.split('\n')
  const titleWithoutMarkdown = (heading ?? line).replaceAll(/\*\*|__/g, '').trim()
  if (!titleWithoutMarkdown) return 'Result'
  if (titleWithoutMarkdown.length <= MAX_TITLE_LENGTH) return titleWithoutMarkdown
  const cut = titleWithoutMarkdown.slice(0, MAX_TITLE_LENGTH)
  const lastSpace = cut.lastIndexOf(' ')
  return lastSpace > MIN_LENGTH_FOR_CUT_AT_SPACE
    ? `${cut.slice(0, lastSpace)}…`
    : truncateWithEllipsis(titleWithoutMarkdown, MAX_TITLE_LENGTH + 1)
}

export interface ResultDay {
  /**
   * React key for the results of one day. It doesn't depend on these results, because deleting one
   * must not remount the others and lose the focus.
   */
  key: string
  day: string
  results: RoutineResult[]
}

/** Groups the results by day in the user's time zone, and keeps their order. */
export function groupResultsByDay(results: readonly RoutineResult[]): ResultDay[] {
  const days: ResultDay[] = []
  for (const result of results) {
    const time = parseTimeFromService(result.created_at)
    const day = time ? formatLocalIsoDate(time) : ''
    const last = days.at(-1)
    if (last?.day === day) last.results.push(result)
    else {
      // The service sorts the results, so a day can occur again further down.
      const earlierGroupCount = days.filter((other) => other.day === day).length
      days.push({ key: `${day} ${earlierGroupCount}`, day, results: [result] })
    }
  }
  return days
}

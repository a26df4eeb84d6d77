import {
  anyId,
  readAnyValue,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { awaitWithErrorPrefix, request } from '../request.ts'
import { setRoutineResultArchived, setRunArchived, startRoutineRun } from '../runRequests.ts'
import { readPagination, readPageSizes } from '../results/results.ts'

const idempotentRequest = createIdempotentClient(request)

/** One run of a routine. */
export const readRun = object({
  run_id: id,
  run_status: text,
  significance: text,
  started_at: text,
  elapsed_ms: number,
  input_tokens: number,
  output_tokens: number,
  trigger_source: text,
  summary: text,
  output_preview: text,
  /** The full report of the run, as Markdown. */
  memory_value: text,
  rendered_output: text,
  /**
   * Why the run failed. For other runs, it can contain a prefix such as "[partial_result]" instead.
   */
  error_message: text,
  memory_id: optional(id),
  archived_at: text,
  has_embedding: flag,
  run_archived_at: text,
  /** The AI models that the run has tried, as a list or as JSON. */
  fallback_chain: readAnyValue,
  conformance_artifact_id: optional(anyId),
  conformance_annotation_status: text,
  conformance_output_file_id: optional(id),
  conformance_annotation_error: text,
  conformance_findings_status: text,
  conformance_degradation_level: text,
  conformance_degradation_reason: text,
  conformance_anchored_count: number,
  conformance_log_only_count: number,
  conformance_invalid_count: number,
  conformance_matrix_status: text,
})

export type RoutineRun = Read<typeof readRun>

const readHistory = object({
  subagent: optional(object({ id, name: text, status: text, review_depth: text })),
  runs: list(readRun),
  pagination: readPagination,
  counts: object({
    total: optional(number),
    major_count: optional(number),
    minor_count: optional(number),
    routine_count: optional(number),
    failed_count: optional(number),
  }),
  allowed_per_page: readPageSizes,
})

export type RoutineRunHistory = Read<typeof readHistory>

export interface RunsQuery {
  q: string
  significance: string
  from: string
  to: string
  per_page: number
  page: number
  include_archived: boolean
}

export const DEFAULT_RUNS_QUERY: RunsQuery = {
  q: '',
  significance: 'all',
  from: '',
  to: '',
  per_page: 25,
  page: 1,
  include_archived: false,
}

const getRunFilterParameters = ({ q, significance, from, to }: RunsQuery) => ({
  q: q.trim() || null,
  significance: significance === 'all' ? null : significance,
  from: from || null,
  to: to || null,
})

/**
 * Returns the query parameters for the list of runs. Default values are null, which leaves them out
 * of the URL.
 */
export const buildRunsQuery = (query: RunsQuery) => ({
  ...getRunFilterParameters(query),
  per_page: query.per_page === DEFAULT_RUNS_QUERY.per_page ? null : query.per_page,
  page: query.page === DEFAULT_RUNS_QUERY.page ? null : query.page,
  include_archived: query.include_archived ? 1 : null,
})

export const buildRunsCsvExportQuery = (query: RunsQuery) => ({
  ...getRunFilterParameters(query),
  export: 'csv',
})

export const loadRuns = (routineId: number, query: RunsQuery, signal: AbortSignal) =>
  request(path`/${routineId}/runs`, {
    query: buildRunsQuery(query),
    read: readHistory,
    signal,
  })

export const requestRunAgain = (
  routineId: number,
  { knownRunCount }: { knownRunCount: number | null },
) =>
  awaitWithErrorPrefix(
    'Could not run this routine again',
    startRoutineRun(routineId, { isDryRun: false, knownRunCount }),
  )

/** Creates the annotated PDF, even if there already is one. */
export const createAnnotatedTarget = ({ run_id, conformance_output_file_id }: RoutineRun) =>
  awaitWithErrorPrefix(
    'Could not generate the annotated target',
    idempotentRequest.create(path`/runs/${run_id}/annotate-target`, {
      json: { force: true },
      // Identify the request by the run's current output file. Until there is a new file, another
      // click counts as a retry, in case the response was lost. After that, a click is a new
      // request.
      identity: conformance_output_file_id,
      fallbackMessage: (status) => `Annotation request failed (HTTP ${status})`,
    }),
  )

export const archiveOrRestoreRun = ({ run_id, run_archived_at }: RoutineRun) =>
  awaitWithErrorPrefix(
    `Could not ${run_archived_at ? 'unarchive' : 'archive'} this run`,
    setRunArchived(run_id, !run_archived_at),
  )

export const archiveOrRestoreFinding = ({ memory_id, archived_at }: RoutineRun) =>
  awaitWithErrorPrefix(
    `Could not ${archived_at ? 'unarchive' : 'archive'} this finding`,
    setRoutineResultArchived(memory_id ?? 0, !archived_at),
  )

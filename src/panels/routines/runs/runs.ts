import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { explaining, request, setResultDeleted, setRunDeleted, startRun } from '../routines.ts'
import { NO_PAGE, type PageFacts } from '../results/results.ts'

const once = createOnce(request)

/** One run of a routine. */
export interface RoutineRun {
  run_id: number
  run_status: string
  significance?: string | null
  started_at?: string | null
  elapsed_ms?: number | null
  input_tokens?: number | null
  output_tokens?: number | null
  trigger_source?: string | null
  summary?: string | null
  output_preview?: string | null
  /** The report that it has saved. */
  memory_value?: string | null
  rendered_output?: string | null
  /** Why it failed, or a marker for what else there is to know. */
  error_message?: string | null
  memory_id?: number | null
  archived_at?: string | null
  has_embedding?: boolean | number | null
  run_archived_at?: string | null
  /** The models that were tried, as JSON. */
  fallback_chain?: unknown
  conformance_artifact_id?: number | string | null
  conformance_annotation_status?: string | null
  conformance_output_file_id?: number | string | null
  conformance_annotation_error?: string | null
  conformance_findings_status?: string | null
  conformance_degradation_level?: string | null
  conformance_degradation_reason?: string | null
  conformance_anchored_count?: number | null
  conformance_log_only_count?: number | null
  conformance_invalid_count?: number | null
  conformance_matrix_status?: string | null
}

export interface RoutineRunHistory {
  routine: { id: number; name?: string; status?: string; review_depth?: string | null } | null
  runs: readonly RoutineRun[]
  pagination: PageFacts
  counts: Record<'total' | 'major_count' | 'minor_count' | 'routine_count' | 'failed_count', number>
  allowed_per_page: readonly number[]
}

export interface RunsQuery {
  q: string
  significance: string
  from: string
  to: string
  per_page: number
  page: number
  include_archived: boolean
}

export const FIRST_RUNS: RunsQuery = {
  q: '',
  significance: 'all',
  from: '',
  to: '',
  per_page: 25,
  page: 1,
  include_archived: false,
}

const filtersOf = ({ q, significance, from, to }: RunsQuery) => ({
  q: q.trim() || null,
  significance: significance === 'all' ? null : significance,
  from: from || null,
  to: to || null,
})

/** Only what differs from the first question is asked. */
export const buildRunsQuery = (query: RunsQuery) => ({
  ...filtersOf(query),
  per_page: query.per_page === 25 ? null : query.per_page,
  page: query.page === 1 ? null : query.page,
  include_archived: query.include_archived ? 1 : null,
})

export const exportQuery = (query: RunsQuery) => ({ ...filtersOf(query), export: 'csv' })

export async function loadRuns(
  routineId: number,
  query: RunsQuery,
  signal: AbortSignal,
): Promise<RoutineRunHistory> {
  const reply = await request<
    Partial<RoutineRunHistory> & { subagent?: RoutineRunHistory['routine'] }
  >(path`/${routineId}/runs`, { query: buildRunsQuery(query), signal })
  return {
    routine: reply.subagent ?? null,
    runs: reply.runs ?? [],
    pagination: { ...NO_PAGE, ...reply.pagination },
    counts: {
      total: 0,
      major_count: 0,
      minor_count: 0,
      routine_count: 0,
      failed_count: 0,
      ...reply.counts,
    },
    allowed_per_page: reply.allowed_per_page ?? [25],
  }
}

export const runAgain = (routineId: number) =>
  explaining('Could not run this routine again', startRun(routineId, false))

/** Draws the clouds around what deviates, once more where there are some already. */
export const requestAnnotatedTarget = (runId: number) =>
  explaining(
    'Could not generate the annotated target',
    once(path`/runs/${runId}/annotate-target`, {
      json: { force: true },
      fallback: (status) => `Annotation request failed (HTTP ${status})`,
    }),
  )

export const toggleRunDeleted = ({ run_id, run_archived_at }: RoutineRun) =>
  explaining(
    `Could not ${run_archived_at ? 'unarchive' : 'archive'} this run`,
    setRunDeleted(run_id, !run_archived_at),
  )

export const toggleFindingDeleted = ({ memory_id, archived_at }: RoutineRun) =>
  explaining(
    `Could not ${archived_at ? 'unarchive' : 'archive'} this finding`,
    setResultDeleted(memory_id ?? 0, !archived_at),
  )

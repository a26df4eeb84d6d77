import { idOf, isFields, listOf, textOf, type Fields } from '../../../lib/read.ts'
import type { DeepResearchStatus, PlannedSearch, ResearchSource } from '../records.ts'

/** Reads a run from a response. Missing values are replaced by those of a new run. */
export function readResearch(run: Fields): DeepResearchStatus {
  const { coverage_score: score, answer, termination_reason: reason, saved_pdf: pdf } = run
  const verified = countOf(run['verified_source_count'])
  const status = textOf(run['status']) || 'queued'
  return {
    operation_uuid: textOf(run['operation_uuid']).trim(),
    thread_id: idOf(run['thread_id']) ?? 0,
    thread_title: optional(run['thread_title']),
    status,
    stage: textOf(run['stage']) || 'queued',
    stage_label: textOf(run['stage_label']) || (isFinished({ status }) ? '' : 'Preparing research'),
    processed_source_count: countOf(run['processed_source_count'], verified),
    verified_source_count: verified,
    eligible_source_count: countOf(run['eligible_source_count'], verified),
    selected_source_count: countOf(run['selected_source_count']),
    coverage_supported_count: countOf(run['coverage_supported_count']),
    coverage_partially_supported_count: countOf(run['coverage_partially_supported_count']),
    coverage_aspect_count: countOf(run['coverage_aspect_count']),
    coverage_score: typeof score === 'number' ? score : null,
    coverage_complete: run['coverage_complete'] === true,
    elapsed_seconds: countOf(run['elapsed_seconds']),
    eta: readEta(run['eta']),
    current_activity: readActivity(run['current_activity']),
    planned_searches: listOf(run['planned_searches']).filter(isFields).map(readSearch),
    source_progress: listOf(run['source_progress']).filter(isFields).map(readSource),
    authoritative_sources: listOf(run['authoritative_sources']),
    coverage_supported: listOf(run['coverage_supported']).map(String),
    coverage_partially_supported: listOf(run['coverage_partially_supported']).map(String),
    coverage_missing: listOf(run['coverage_missing']).map(String),
    last_activity_at: optional(run['last_activity_at']),
    started_at: optional(run['started_at']),
    cancel_requested: run['cancel_requested'] === true,
    cancel_requested_at: optional(run['cancel_requested_at']),
    cancel_summary_requested: run['cancel_summary_requested'] !== false,
    cancellation_phase: optional(run['cancellation_phase']),
    ...(textOf(answer) && { answer: textOf(answer) }),
    ...(textOf(reason) && { termination_reason: textOf(reason) }),
    ...(typeof run['can_save_pdf'] === 'boolean' && { can_save_pdf: run['can_save_pdf'] }),
    ...(isFields(pdf) && { saved_pdf: pdf }),
  }
}

export const isFinished = ({ status }: Pick<DeepResearchStatus, 'status'>) =>
  ['succeeded', 'partial', 'failed', 'cancelled'].includes(status)

function readSearch({ query, page, status, result_count: leads }: Fields): PlannedSearch {
  return {
    query: textOf(query),
    page: Number(page) || 1,
    status: textOf(status),
    result_count: typeof leads === 'number' ? leads : null,
  }
}

function readSource(source: Fields): ResearchSource {
  const text = (field: keyof ResearchSource) => textOf(source[field])
  return {
    url: text('url'),
    title: text('title'),
    host: text('host'),
    status: text('status'),
    eligibility_reason: text('eligibility_reason'),
  }
}

const optional = (value: unknown) => textOf(value) || null

function countOf(value: unknown, otherwise = 0): number {
  const count = Number(value ?? otherwise)
  return Number.isFinite(count) ? Math.max(0, count) : otherwise
}

function readEta(eta: unknown): DeepResearchStatus['eta'] {
  if (!isFields(eta) || !(Number(eta['minimum_minutes']) > 0)) return null
  return {
    minimum_minutes: Number(eta['minimum_minutes']),
    maximum_minutes: Number(eta['maximum_minutes']),
    basis: textOf(eta['basis']),
  }
}

function readActivity(activity: unknown): DeepResearchStatus['current_activity'] {
  if (!isFields(activity) || !textOf(activity['line']).trim()) return null
  const { stamp, line, at } = activity
  return { stamp: textOf(stamp), line: textOf(line), at: optional(at) }
}

import { parseId, isFields, toList, toText, type Fields } from '../../../lib/read.ts'
import type { DeepResearchStatus, PlannedSearch, ResearchSource } from '../records.ts'

/** Reads a deep research run from a response. Missing values are replaced by those of a new run. */
export function readResearchRun(run: Fields): DeepResearchStatus {
  const { coverage_score: score, answer, termination_reason: reason, saved_pdf: pdf } = run
  const verified = readCount(run['verified_source_count'])
  const status = toText(run['status']) || 'queued'
  return {
    operation_uuid: toText(run['operation_uuid']).trim(),
    thread_id: parseId(run['thread_id']) ?? 0,
    thread_title: readOptionalText(run['thread_title']),
    status,
    stage: toText(run['stage']) || 'queued',
    stage_label:
      toText(run['stage_label']) || (isResearchFinished({ status }) ? '' : 'Preparing research'),
    processed_source_count: readCount(run['processed_source_count'], verified),
    verified_source_count: verified,
    eligible_source_count: readCount(run['eligible_source_count'], verified),
    selected_source_count: readCount(run['selected_source_count']),
    coverage_supported_count: readCount(run['coverage_supported_count']),
    coverage_partially_supported_count: readCount(run['coverage_partially_supported_count']),
    coverage_aspect_count: readCount(run['coverage_aspect_count']),
    coverage_score: typeof score === 'number' ? score : null,
    coverage_complete: run['coverage_complete'] === true,
    elapsed_seconds: readCount(run['elapsed_seconds']),
    eta: readEta(run['eta']),
    current_activity: readActivity(run['current_activity']),
    planned_searches: toList(run['planned_searches']).filter(isFields).map(readSearch),
    source_progress: toList(run['source_progress']).filter(isFields).map(readSource),
    authoritative_sources: toList(run['authoritative_sources']),
    coverage_supported: toList(run['coverage_supported']).map(String),
    coverage_partially_supported: toList(run['coverage_partially_supported']).map(String),
    coverage_missing: toList(run['coverage_missing']).map(String),
    last_activity_at: readOptionalText(run['last_activity_at']),
    started_at: readOptionalText(run['started_at']),
    cancel_requested: run['cancel_requested'] === true,
    cancel_requested_at: readOptionalText(run['cancel_requested_at']),
    cancel_summary_requested: run['cancel_summary_requested'] !== false,
    cancellation_phase: readOptionalText(run['cancellation_phase']),
    ...(toText(answer) && { answer: toText(answer) }),
    ...(toText(reason) && { termination_reason: toText(reason) }),
    ...(typeof run['can_save_pdf'] === 'boolean' && { can_save_pdf: run['can_save_pdf'] }),
    ...(isFields(pdf) && { saved_pdf: pdf }),
  }
}

export const isResearchFinished = ({ status }: Pick<DeepResearchStatus, 'status'>) =>
  ['succeeded', 'partial', 'failed', 'cancelled'].includes(status)

function readSearch({ query, page, status, result_count: leads }: Fields): PlannedSearch {
  return {
    query: toText(query),
    page: Number(page) || 1,
    status: toText(status),
    result_count: typeof leads === 'number' ? leads : null,
  }
}

function readSource(source: Fields): ResearchSource {
  const getText = (field: keyof ResearchSource) => toText(source[field])
  return {
    url: getText('url'),
    title: getText('title'),
    host: getText('host'),
    status: getText('status'),
    eligibility_reason: getText('eligibility_reason'),
  }
}

const readOptionalText = (value: unknown) => toText(value) || null

function readCount(value: unknown, fallback = 0): number {
  const count = Number(value ?? fallback)
  return Number.isFinite(count) ? Math.max(0, count) : fallback
}

function readEta(eta: unknown): DeepResearchStatus['eta'] {
  if (!isFields(eta) || !(Number(eta['minimum_minutes']) > 0)) return null
  return {
    minimum_minutes: Number(eta['minimum_minutes']),
    maximum_minutes: Number(eta['maximum_minutes']),
    basis: toText(eta['basis']),
  }
}

function readActivity(activity: unknown): DeepResearchStatus['current_activity'] {
  if (!isFields(activity) || !toText(activity['line']).trim()) return null
  const { stamp, line, at } = activity
  return { stamp: toText(stamp), line: toText(line), at: readOptionalText(at) }
}

/*
 * Converts loosely typed research responses into complete records that the rest of the research
 * code can use without checking fields again. A list response is split into pending runs and
 * reports, and entries that lack what is needed to track or display them are dropped. Single runs
 * take the same path through `readResearchRun`, whether they come from the list, a details request
 * or a local change. Bad values lead to defaults or null here instead of errors.
 */
import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import type {
  DeepResearchStatus,
  HistoryMessage,
  PlannedSearch,
  ResearchSource,
} from '../records.ts'

/** The report of a finished research run, as a message that can be added to the conversation. */
export interface ResearchReport {
  /**
   * The same ID is in the message as `operation_uuid`.
   */
  runId: string
  message: HistoryMessage
}

/** Reads the service's list of pending research runs, and the reports of those that have finished. */
export function readResearchList({ active, completions }: Fields) {
  // A missing conversation ID has been read as 0, so the filter below drops such runs along with
  // those without an ID. Both values are needed to map a run to its conversation.
  const runs = readObjects(active, readResearchRun)
  return {
    runs: runs.filter(({ operation_uuid, thread_id }) => operation_uuid && thread_id),
    reports: readObjects(completions, readResearchReport).filter((report) => report !== null),
  }
}

/** Reads each object of a list with `read`. Skips values that aren't objects. */
const readObjects = <Result>(list: unknown, read: (fields: Fields) => Result): Result[] =>
  toArrayOrEmpty<unknown>(list).filter(isObjectWithFields).map(read)

/**
 * Returns null for a completion without a run ID, a message ID or visible text, which
 * `readResearchList` then filters out.
 */
function readResearchReport(completion: Fields): ResearchReport | null {
  const runId = toTextOrEmpty(completion['operation_uuid']).trim()
  const id = parseNumericId(completion['id'])
  // The text is trimmed only for the check, so the message keeps its original whitespace.
  const text = toTextOrEmpty(completion['content'])
  if (!runId || !id || !text.trim()) return null
  // A missing status becomes `partial`, which counts as finished, because a run with a report must
  // not look as if it were still running.
  const message: HistoryMessage = {
    id,
    role: 'assistant',
    message: text,
    created_at: toTextOrEmpty(completion['created_at']),
    operation_uuid: runId,
    web_research_background_status: toTextOrEmpty(completion['status']) || 'partial',
  }
  return { runId, message }
}

/** Reads a deep research run from a response. Missing values are replaced by those of a new run. */
export function readResearchRun(run: Fields): DeepResearchStatus {
  // Must also accept its own results: `updateRun` merges changes into a run that was already read,
  // and reads it again.
  const { coverage_score: score, answer, termination_reason: reason, saved_pdf: pdf } = run
  // Read first because it is the fallback for two other counts. With 4 verified sources, a missing
  // processed count becomes 4, but an explicit 0 stays 0.
  const verifiedCount = readCount(run['verified_source_count'])
  const status = toTextOrEmpty(run['status']) || 'queued'
  // Some defaults carry meaning: `cancel_summary_requested` is true unless the service sends
  // false, while the other flags need an explicit true. The last four fields are left out entirely
  // when they have no usable value, since spreading an empty text or false adds nothing.
  return {
    operation_uuid: toTextOrEmpty(run['operation_uuid']).trim(),
    thread_id: parseNumericId(run['thread_id']) ?? 0,
    thread_title: toTextOrNull(run['thread_title']),
    status,
    stage: toTextOrEmpty(run['stage']) || 'queued',
    stage_label:
      toTextOrEmpty(run['stage_label']) ||
      (isResearchFinished({ status }) ? '' : 'Preparing research'),
    // If the number of processed or eligible sources is missing, use that of the verified ones.
    processed_source_count: readCount(run['processed_source_count'], verifiedCount),
    verified_source_count: verifiedCount,
    eligible_source_count: readCount(run['eligible_source_count'], verifiedCount),
    selected_source_count: readCount(run['selected_source_count']),
    coverage_supported_count: readCount(run['coverage_supported_count']),
    coverage_partially_supported_count: readCount(run['coverage_partially_supported_count']),
    coverage_aspect_count: readCount(run['coverage_aspect_count']),
    coverage_score: typeof score === 'number' ? score : null,
    coverage_complete: run['coverage_complete'] === true,
    elapsed_seconds: readCount(run['elapsed_seconds']),
    eta: readEstimatedDuration(run['eta']),
    current_activity: readCurrentActivity(run['current_activity']),
    planned_searches: readObjects(run['planned_searches'], readPlannedSearch),
    source_progress: readObjects(run['source_progress'], readResearchSource),
    authoritative_sources: toArrayOrEmpty(run['authoritative_sources']),
    coverage_supported: toArrayOrEmpty(run['coverage_supported']).map(String),
    coverage_partially_supported: toArrayOrEmpty(run['coverage_partially_supported']).map(String),
    coverage_missing: toArrayOrEmpty(run['coverage_missing']).map(String),
    last_activity_at: toTextOrNull(run['last_activity_at']),
    started_at: toTextOrNull(run['started_at']),
    cancel_requested: run['cancel_requested'] === true,
    cancel_requested_at: toTextOrNull(run['cancel_requested_at']),
    cancel_summary_requested: run['cancel_summary_requested'] !== false,
    cancellation_phase: toTextOrNull(run['cancellation_phase']),
    ...(toTextOrEmpty(answer) && { answer: toTextOrEmpty(answer) }),
    ...(toTextOrEmpty(reason) && { termination_reason: toTextOrEmpty(reason) }),
    ...(typeof run['can_save_pdf'] === 'boolean' && { can_save_pdf: run['can_save_pdf'] }),
    ...(isObjectWithFields(pdf) && { saved_pdf: pdf }),
  }
}

function readPlannedSearch(search: Fields): PlannedSearch {
  // A page that is missing, 0 or not a number becomes 1. An unknown result count stays null, so
  // that it differs from a search that found 0 results.
  const { query, page, status, result_count: resultCount } = search
  return {
    query: toTextOrEmpty(query),
    page: Number(page) || 1,
    status: toTextOrEmpty(status),
    result_count: typeof resultCount === 'number' ? resultCount : null,
  }
}

function readResearchSource(source: Fields): ResearchSource {
  // Typing the parameter as a key of `ResearchSource` lets the compiler reject misspelled field
  // names.
  const getSourceFieldText = (field: keyof ResearchSource) => toTextOrEmpty(source[field])
  return {
    url: getSourceFieldText('url'),
    title: getSourceFieldText('title'),
    host: getSourceFieldText('host'),
    status: getSourceFieldText('status'),
    eligibility_reason: getSourceFieldText('eligibility_reason'),
  }
}

/**
 * Empty text becomes null too, so callers have one value for "missing".
 */
const toTextOrNull = (value: unknown) => toTextOrEmpty(value) || null

/**
 * Reads a number of at least 0. Numeric text is accepted: "12" gives 12, and -3 gives 0.
 */
function readCount(value: unknown, fallback = 0): number {
  // The fallback is used for null and undefined here, and below for values that aren't finite
  // numbers, such as "abc".
  const count = Number(value ?? fallback)
  return Number.isFinite(count) ? Math.max(0, count) : fallback
}

function readEstimatedDuration(eta: unknown): DeepResearchStatus['eta'] {
  // Negating the comparison also rejects a missing minimum, because NaN > 0 is false.
  if (!isObjectWithFields(eta) || !(Number(eta['minimum_minutes']) > 0)) return null
  return {
    minimum_minutes: Number(eta['minimum_minutes']),
    maximum_minutes: Number(eta['maximum_minutes']),
    basis: toTextOrEmpty(eta['basis']),
  }
}

function readCurrentActivity(activity: unknown): DeepResearchStatus['current_activity'] {
  // An activity without a visible line counts as none, even if it has a stamp or a time.
  if (!isObjectWithFields(activity) || !toTextOrEmpty(activity['line']).trim()) return null
  const { stamp, line, at } = activity
  return { stamp: toTextOrEmpty(stamp), line: toTextOrEmpty(line), at: toTextOrNull(at) }
}

/**
 * Any other status, including `cancelling` and unknown ones, counts as unfinished, so a selected
 * run with it continues to be tracked.
 */
export const isResearchFinished = ({ status }: Pick<DeepResearchStatus, 'status'>) =>
  ['succeeded', 'partial', 'failed', 'cancelled'].includes(status)

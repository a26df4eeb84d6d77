import { isPartialRoutineRun } from '../report/partialRuns.ts'
import { RESEARCH_COVERAGE_MARKER } from '../report/reportText.ts'
import type { RoutineRun } from './runs.ts'

export type RunState =
  | 'in_flight'
  /** The steps are planned, but still have to run. */
  | 'planning_complete'
  | 'cancelled'
  /** Stopped at a cost, time or step limit, but every other step is completed. */
  | 'usable_results'
  /** Research that is incomplete, but not because of an execution problem. */
  | 'research'
  /** Completed, but a review of the result has found problems. */
  | 'unresolved'
  | 'failed_with_results'
  | 'failed'
  | 'stopped_with_results'
  | 'stopped'
  | 'completed'

const IN_FLIGHT_RUN_STATUSES = new Set(['queued', 'in_progress', 'running'])
const STOPPED_STATUSES = new Set(['aborted_cost', 'aborted_time', 'aborted_iterations'])

// The service puts these markers at the start of a run's `error_message`. The app evaluates them,
// but doesn't display them.
const UNRESOLVED_MARKER = '[review_unresolved]'
const PARTIAL_MARKER = '[partial_result]'
/** Not to be confused with `RESEARCH_COVERAGE_MARKER`, which is in the report. */
const RESEARCH_MESSAGE_MARKER = '[research_coverage]'
const DELIVERY_MARKER = /^\[delivery:[^\]]*\]\s*/
const ALL_MARKERS =
  /^(?:\[(?:review_unresolved|partial_result|research_coverage|delivery:[^\]]*)\]\s*)+/

export function getRunState(run: RoutineRun): RunState {
  const { run_status: status, error_message: error } = run
  if (IN_FLIGHT_RUN_STATUSES.has(status)) return 'in_flight'
  if (status === 'planning_complete' || status === 'cancelled') return status
  if (status === 'success') return error.startsWith(UNRESOLVED_MARKER) ? 'unresolved' : 'completed'
  if (hasUsableResults(run)) return 'usable_results'

  const hasFailed = status === 'failure'
  if (!hasFailed && !STOPPED_STATUSES.has(status)) return 'completed'
  if (!error.startsWith(PARTIAL_MARKER)) return hasFailed ? 'failed' : 'stopped'
  if (isResearchWithoutProblems(run)) return 'research'
  return hasFailed ? 'failed_with_results' : 'stopped_with_results'
}

function hasUsableResults(run: RoutineRun): boolean {
  // An incomplete comparison of documents always has to be reviewed.
  if (run.conformance_artifact_id) return false
  const report = run.memory_value || run.output_preview
  return isPartialRoutineRun(run.run_status, run.error_message, report)
}

const isResearchWithoutProblems = ({ error_message, memory_value: report }: RoutineRun) =>
  error_message.slice(PARTIAL_MARKER.length).trim().startsWith(RESEARCH_MESSAGE_MARKER) &&
  report.includes(RESEARCH_COVERAGE_MARKER) &&
  !report.includes('An execution problem also interrupted this run.')

/**
 * Whether the run can still change: it is queued or running, its steps are planned but still have
 * to run, or its annotated PDF is being created.
 */
export const canRunStillChange = (run: RoutineRun): boolean =>
  IN_FLIGHT_RUN_STATUSES.has(run.run_status) ||
  run.run_status === 'planning_complete' ||
  /^(queued|processing)$/.test(run.conformance_annotation_status)

/** Returns the service's message about a run, without the markers at its start. */
export const getMessageWithoutMarkers = ({ error_message }: RoutineRun): string =>
  error_message.replace(ALL_MARKERS, '')

/** Returns why the results of a run couldn't be sent to their destination, or null if they were. */
export const getDeliveryProblem = ({ error_message: error }: RoutineRun): string | null =>
  DELIVERY_MARKER.test(error) ? error.replace(DELIVERY_MARKER, '') : null

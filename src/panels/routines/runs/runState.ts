import { isPartialRoutineRun, LIMIT_STATUSES } from '../report/partialRuns.ts'
import { RESEARCH_COVERAGE_MARKER } from '../report/reportText.ts'
import type { RoutineRun } from './runs.ts'

export type RunState =
  | 'in_flight'
  /** The steps are planned, but still have to run. */
  | 'planning_complete'
  | 'cancelled'
  | 'completed'
  /** Completed, but a review of the result has found problems. */
  | 'unresolved'
  /** Stopped at a cost, time or step limit, without results. */
  | 'stopped'
  /** Stopped at a limit, with results that the user has to review. */
  | 'stopped_with_results_to_review'
  /** Stopped at a limit, but the results need no review, because no step has failed. */
  | 'stopped_with_usable_results'
  | 'failed'
  | 'failed_with_results'
  /**
   * Stopped or failed research with results. Only some answers are missing; there was no execution
   * problem.
   */
  | 'incomplete_research'

const IN_FLIGHT_RUN_STATUSES = new Set(['queued', 'in_progress', 'running'])

// The service puts prefixes at the start of a run's `error_message`, for example
// "[partial_result] [research_coverage] Two of three suppliers answered." The app evaluates them, but
// doesn't display them.
const UNRESOLVED_PREFIX = '[review_unresolved]'
/** A stopped or failed run has results. */
const HAS_RESULTS_PREFIX = '[partial_result]'
const RESEARCH_PREFIX = '[research_coverage]'
const FIXED_PREFIXES = [UNRESOLVED_PREFIX, HAS_RESULTS_PREFIX, RESEARCH_PREFIX]
/** The results couldn't be sent. The text after the colon differs. */
const DELIVERY_PREFIX = /^\[delivery:[^\]]*\]\s*/

export function getRunState(run: RoutineRun): RunState {
  const { run_status: status, error_message: message } = run
  if (IN_FLIGHT_RUN_STATUSES.has(status)) return 'in_flight'
  if (status === 'planning_complete' || status === 'cancelled') return status
  if (status === 'failure') return getStateOfFailedRun(run)
  if (LIMIT_STATUSES.has(status)) return getStateOfStoppedRun(run)
  if (status === 'success' && message.startsWith(UNRESOLVED_PREFIX)) return 'unresolved'
  // A status that this version of the app doesn't know shouldn't look like an error.
  return 'completed'
}

function getStateOfFailedRun(run: RoutineRun): RunState {
  if (!hasResults(run)) return 'failed'
  return isResearchWithoutExecutionProblem(run) ? 'incomplete_research' : 'failed_with_results'
}

/** Returns the state of a run that has stopped at a cost, time or step limit. */
function getStateOfStoppedRun(run: RoutineRun): RunState {
  const report = run.memory_value || run.output_preview
  const areResultsUsable = isPartialRoutineRun(run.run_status, run.error_message, report)
  // An incomplete comparison of documents always has to be reviewed.
  const isComparison = Boolean(run.conformance_artifact_id)
  if (areResultsUsable && !isComparison) return 'stopped_with_usable_results'
  if (!hasResults(run)) return 'stopped'
  return isResearchWithoutExecutionProblem(run)
    ? 'incomplete_research'
    : 'stopped_with_results_to_review'
}

const hasResults = ({ error_message }: RoutineRun) => error_message.startsWith(HAS_RESULTS_PREFIX)

const isResearchWithoutExecutionProblem = ({ error_message, memory_value: report }: RoutineRun) =>
  error_message.slice(HAS_RESULTS_PREFIX.length).trim().startsWith(RESEARCH_PREFIX) &&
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

/** Returns the service's message about a run, without the prefixes that are only for the app. */
export const getMessageWithoutPrefixes = (run: RoutineRun): string =>
  removePrefixes(run.error_message)

function removePrefixes(message: string): string {
  const prefix =
    FIXED_PREFIXES.find((each) => message.startsWith(each)) ?? DELIVERY_PREFIX.exec(message)?.[0]
  return prefix ? removePrefixes(message.slice(prefix.length).trimStart()) : message
}

/** Returns why the results of a run couldn't be sent to their destination, or null if they were. */
export const getDeliveryProblem = ({ error_message: error }: RoutineRun): string | null =>
  DELIVERY_PREFIX.test(error) ? error.replace(DELIVERY_PREFIX, '') : null

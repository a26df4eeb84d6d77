import type { IconName } from '../../../kit/icons/index.ts'
import type { Tone } from '../../../kit/ui/index.ts'
import { stripMarkdown } from '../../../lib/stripMarkdown.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { isPartialRoutineRun } from '../report/partialRuns.ts'
import { plainReportSummary, RESEARCH_COVERAGE_MARKER } from '../report/reportText.ts'
import type { RoutineRun } from './runs.ts'

/** Status and result of a run, as its card and its report display them. */
export interface RunOutcome {
  badge: { label: string; icon: IconName; tone: Tone; title?: string }
  /** What the run has found, or why it has found nothing. */
  line: string
  /**
   * Whether `line` is a message about the run itself instead of a finding. It is then displayed in
   * a muted color.
   */
  isQuiet: boolean
  note: string | null
  isInFlight: boolean
  hasFailed: boolean
  /** Whether the run stopped early at a cost, time or step limit, but still has results. */
  hasPartialResults: boolean
  /**
   * The service's message about the run, without technical markers such as "[partial_result]" at
   * its beginning.
   */
  message: string
  /** Why the results couldn't be sent to their destination. */
  deliveryProblem: string | null
}

const IN_FLIGHT_RUN_STATUSES: Record<string, string | undefined> = {
  queued: '⏳ Queued — waiting for the worker to pick this up.',
  in_progress: '▶ In progress — running now.',
  running: '▶ Running — single-step routine in flight.',
}

const isInFlight = ({ run_status }: RoutineRun) => run_status in IN_FLIGHT_RUN_STATUSES

/**
 * Whether the run can still change: it is queued or running, its steps are planned but still have
 * to run, or its annotated PDF is being created.
 */
export const canRunStillChange = (run: RoutineRun) =>
  isInFlight(run) ||
  run.run_status === 'planning_complete' ||
  /^(queued|processing)$/.test(run.conformance_annotation_status)

type RunState =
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

const STOPPED_STATUSES = new Set(['aborted_cost', 'aborted_time', 'aborted_iterations'])
const UNRESOLVED_MARKER = '[review_unresolved]'
const PARTIAL_MARKER = '[partial_result]'
const DELIVERY_MARKER = /^\[delivery:[^\]]*\]\s*/
/**
 * Matches the markers at the start of an error message, such as "[partial_result]". The app
 * evaluates them, but doesn't display them.
 */
const LEADING_MARKERS =
  /^(?:\[(?:review_unresolved|partial_result|research_coverage|delivery:[^\]]*)\]\s*)+/

export function getRunOutcome(run: RoutineRun): RunOutcome {
  const { error_message: error } = run
  const state = getRunState(run)
  const message = error.replace(LEADING_MARKERS, '')
  const hasFailed = state === 'failed' || state === 'failed_with_results'
  const hasPartialResults = state === 'usable_results'
  return {
    badge: state === 'completed' ? getSignificanceBadge(run) : BADGES[state],
    ...getRunSummaryLine(run, state, message),
    note: hasPartialResults ? 'Coverage limited · See source notes and run details.' : null,
    isInFlight: state === 'in_flight',
    hasFailed,
    hasPartialResults,
    message,
    deliveryProblem:
      !hasFailed && DELIVERY_MARKER.test(error) ? error.replace(DELIVERY_MARKER, '') : null,
  }
}

function getRunState(run: RoutineRun): RunState {
  const { run_status: status, error_message: error, conformance_artifact_id } = run
  if (isInFlight(run)) return 'in_flight'
  if (status === 'planning_complete' || status === 'cancelled') return status
  if (status === 'success') return error.startsWith(UNRESOLVED_MARKER) ? 'unresolved' : 'completed'

  const report = run.memory_value || run.output_preview
  if (!conformance_artifact_id && isPartialRoutineRun(status, error, report))
    return 'usable_results'
  const hasFailed = status === 'failure'
  if (!hasFailed && !STOPPED_STATUSES.has(status)) return 'completed'
  if (!error.startsWith(PARTIAL_MARKER)) return hasFailed ? 'failed' : 'stopped'
  if (isResearchWithoutProblems(run)) return 'research'
  return hasFailed ? 'failed_with_results' : 'stopped_with_results'
}

const isResearchWithoutProblems = ({ error_message, memory_value: report }: RoutineRun) =>
  error_message.slice(PARTIAL_MARKER.length).trim().startsWith('[research_coverage]') &&
  report.includes(RESEARCH_COVERAGE_MARKER) &&
  !report.includes('An execution problem also interrupted this run.')

const BADGES: Record<Exclude<RunState, 'completed'>, RunOutcome['badge']> = {
  in_flight: { label: 'Inflight', icon: 'play', tone: 'info' },
  planning_complete: { label: 'Planning', icon: 'clock', tone: 'info' },
  cancelled: { label: 'Cancelled', icon: 'stop', tone: 'warning' },
  usable_results: { label: 'Results available', icon: 'file', tone: 'neutral' },
  research: { label: 'Research results', icon: 'clock', tone: 'neutral' },
  unresolved: {
    label: 'Review notes',
    icon: 'clock',
    tone: 'warning',
    title: 'Completed with unresolved findings',
  },
  failed_with_results: { label: 'Needs attention', icon: 'warning', tone: 'error' },
  failed: { label: 'Error', icon: 'close', tone: 'error' },
  stopped_with_results: { label: 'Results need review', icon: 'clock', tone: 'warning' },
  stopped: { label: 'Stopped at limit', icon: 'clock', tone: 'warning' },
}

/** The badge of a completed run says how significant its findings are. */
function getSignificanceBadge({ significance }: RoutineRun): RunOutcome['badge'] {
  if (!significance || significance === 'routine')
    return { label: 'Completed', icon: 'check', tone: 'neutral' }
  const label = significance.charAt(0).toUpperCase() + significance.slice(1)
  if (significance === 'major') return { label, icon: 'star', tone: 'accent' }
  return { label, icon: significance === 'minor' ? 'dot' : 'check', tone: 'neutral' }
}

/** Displayed before the service's message about a run. */
const MESSAGE_PREFIXES: Partial<Record<RunState, string>> = {
  unresolved: 'Review notes',
  failed_with_results: 'Needs attention',
  failed: 'Needs attention',
  stopped_with_results: 'Results need review',
  stopped: 'Limit reached',
}

function getRunSummaryLine(
  run: RoutineRun,
  state: RunState,
  message: string,
): Pick<RunOutcome, 'line' | 'isQuiet'> {
  const { run_status, summary, output_preview, memory_value, error_message } = run
  const createQuietLine = (line: string) => ({ line, isQuiet: true })
  const createFindingLine = (line: string) => ({
    line: truncateWithEllipsis(line, 180),
    isQuiet: false,
  })
  if (state === 'in_flight') return createQuietLine(IN_FLIGHT_RUN_STATUSES[run_status] ?? '')
  if (state === 'planning_complete')
    return createQuietLine('Multi-step decomposition complete — awaiting dispatcher to fire steps.')
  if (state === 'cancelled')
    return createQuietLine(
      error_message
        ? `Cancelled by user · ${truncateWithEllipsis(error_message, 140)}`
        : 'Cancelled by user',
    )
  if (state === 'usable_results')
    return createFindingLine(
      plainReportSummary(memory_value || output_preview || summary || 'Findings collected'),
    )
  if (state === 'research')
    return createFindingLine(
      stripMarkdown(summary || output_preview || 'Research results available'),
    )
  const prefix = MESSAGE_PREFIXES[state]
  if (prefix && message) return createQuietLine(`${prefix}: ${truncateWithEllipsis(message, 140)}`)
  const finding = summary || output_preview
  return finding
    ? createFindingLine(stripMarkdown(finding))
    : createQuietLine('No summary — click to view full output')
}

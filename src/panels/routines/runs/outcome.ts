import type { IconName } from '../../../kit/icons/index.ts'
import type { Tone } from '../../../kit/ui/index.ts'
import { stripMarkdown } from '../../../lib/stripMarkdown.ts'
import { list, parseJsonObjectOrNull, record, text, type Read } from '../../../lib/read.ts'
import { truncateWithEllipsis, formatCount } from '../../../lib/text.ts'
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

const STOPPED_STATUSES = new Set(['aborted_cost', 'aborted_time', 'aborted_iterations'])
const UNRESOLVED = '[review_unresolved]'
const PARTIAL = '[partial_result]'
const DELIVERY = /^\[delivery:[^\]]*\]\s*/
/**
 * Matches the markers at the start of an error message, such as "[partial_result]". The app
 * evaluates them, but doesn't display them.
 */
const MARKERS =
  /^(?:\[(?:review_unresolved|partial_result|research_coverage|delivery:[^\]]*)\]\s*)+/

export function getRunOutcome(run: RoutineRun): RunOutcome {
  const state = parseRunState(run)
  return {
    badge: getRunStatusBadge(run, state),
    ...getRunSummaryLine(run, state),
    note: state.isLimited ? 'Coverage limited · See source notes and run details.' : null,
    isInFlight: state.isInFlight,
    hasFailed: state.hasFailed,
    hasPartialResults: state.isLimited,
    message: state.message,
    deliveryProblem: state.deliveryProblem,
  }
}

type RunState = ReturnType<typeof parseRunState>

function parseRunState(run: RoutineRun) {
  const { run_status: status, output_preview, conformance_artifact_id } = run
  const { error_message: error, memory_value: report } = run
  const isStopped = STOPPED_STATUSES.has(status)
  const isUnresolved = status === 'success' && error.startsWith(UNRESOLVED)
  const isPartialRun = (isStopped || status === 'failure') && error.startsWith(PARTIAL)
  const isResearch =
    isPartialRun &&
    error.slice(PARTIAL.length).trim().startsWith('[research_coverage]') &&
    report.includes(RESEARCH_COVERAGE_MARKER) &&
    !report.includes('An execution problem also interrupted this run.')
  const hasFailed = !isResearch && status === 'failure'
  return {
    isStopped,
    isUnresolved,
    isPartial: isPartialRun,
    message: error.replace(MARKERS, ''),
    isResearch,
    hasFailed,
    isLimited:
      !conformance_artifact_id && isPartialRoutineRun(status, error, report || output_preview),
    isInFlight: isInFlight(run),
    deliveryProblem: !hasFailed && DELIVERY.test(error) ? error.replace(DELIVERY, '') : null,
  }
}

function getRunStatusBadge(run: RoutineRun, state: RunState): RunOutcome['badge'] {
  if (state.isLimited) return { label: 'Results available', icon: 'file', tone: 'neutral' }
  if (state.isResearch) return { label: 'Research results', icon: 'clock', tone: 'neutral' }
  if (state.isUnresolved)
    return {
      label: 'Review notes',
      icon: 'clock',
      tone: 'warning',
      title: 'Completed with unresolved findings',
    }
  if (state.isPartial || state.isStopped) {
    if (state.hasFailed) return { label: 'Needs attention', icon: 'warning', tone: 'error' }
    const label = state.isPartial ? 'Results need review' : 'Stopped at limit'
    return { label, icon: 'clock', tone: 'warning' }
  }
  if (state.hasFailed) return { label: 'Error', icon: 'close', tone: 'error' }
  if (run.run_status === 'cancelled') return { label: 'Cancelled', icon: 'stop', tone: 'warning' }
  if (state.isInFlight) return { label: 'Inflight', icon: 'play', tone: 'info' }
  if (run.run_status === 'planning_complete')
    return { label: 'Planning', icon: 'clock', tone: 'info' }
  const significance = run.significance || 'routine'
  if (significance === 'routine') return { label: 'Completed', icon: 'check', tone: 'neutral' }
  const label = significance.charAt(0).toUpperCase() + significance.slice(1)
  if (significance === 'major') return { label, icon: 'star', tone: 'accent' }
  return { label, icon: significance === 'minor' ? 'dot' : 'check', tone: 'neutral' }
}

function getRunMessagePrefix(state: RunState): string | null {
  if (state.isUnresolved) return 'Review notes'
  if (state.hasFailed) return 'Needs attention'
  if (state.isPartial) return 'Results need review'
  return state.isStopped ? 'Limit reached' : null
}

function getRunSummaryLine(run: RoutineRun, state: RunState): Pick<RunOutcome, 'line' | 'isQuiet'> {
  const { run_status: status, summary, output_preview, memory_value, error_message } = run
  const createQuietLine = (line: string) => ({ line, isQuiet: true })
  const createFindingLine = (line: string) => ({
    line: truncateWithEllipsis(line, 180),
    isQuiet: false,
  })
  if (state.isInFlight) return createQuietLine(IN_FLIGHT_RUN_STATUSES[status] ?? '')
  if (state.isLimited)
    return createFindingLine(
      plainReportSummary(memory_value || output_preview || summary || 'Findings collected'),
    )
  if (state.isResearch)
    return createFindingLine(
      stripMarkdown(summary || output_preview || 'Research results available'),
    )
  const prefix = getRunMessagePrefix(state)
  if (prefix && state.message)
    return createQuietLine(`${prefix}: ${truncateWithEllipsis(state.message, 140)}`)
  if (status === 'planning_complete')
    return createQuietLine('Multi-step decomposition complete — awaiting dispatcher to fire steps.')
  if (status === 'cancelled')
    return createQuietLine(
      error_message
        ? `Cancelled by user · ${truncateWithEllipsis(error_message, 140)}`
        : 'Cancelled by user',
    )
  const words = summary || output_preview
  return words
    ? createFindingLine(stripMarkdown(words))
    : createQuietLine('No summary — click to view full output')
}

const readAttempt = record({ model: text, status: text, error: text })

export type ModelAttempt = Read<typeof readAttempt>

/**
 * Returns the AI models that a run has tried one after the other, or an empty list if there was
 * only one attempt.
 */
export function getModelAttemptsIfSeveral({
  fallback_chain: chain,
}: RoutineRun): readonly ModelAttempt[] {
  const found =
    typeof chain === 'string' ? parseJsonObjectOrNull(`{"all":${chain}}`)?.['all'] : chain
  const attempts = list(readAttempt)(found)
  return attempts.length > 1 ? attempts : []
}

/**
 * Returns the technical details of a run in one line, for example "Run #4 · 42.3s · 13,800 tokens ·
 * schedule · Searchable in memory".
 */
export function describeRunStatistics(run: RoutineRun): string {
  const { run_id, elapsed_ms, input_tokens, output_tokens, trigger_source, has_embedding } = run
  const tokens = input_tokens + output_tokens
  return [
    `Run #${run_id}`,
    elapsed_ms > 0 && `${Math.round(elapsed_ms / 100) / 10}s`,
    tokens > 0 && `${formatCount(tokens)} tokens`,
    trigger_source,
    has_embedding && 'Searchable in memory',
  ]
    .filter(Boolean)
    .join(' · ')
}

import type { IconName } from '../../../kit/icons/index.ts'
import type { Tone } from '../../../kit/ui/index.ts'
import { stripMarkdown } from '../../../lib/stripMarkdown.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { plainReportSummary } from '../report/reportText.ts'
import type { RoutineRun } from './runs.ts'
import {
  getDeliveryProblem,
  getMessageWithoutPrefixes,
  getRunState,
  type RunState,
} from './runState.ts'

/** Status and result of a run, as its card and its report display them. */
export interface RunOutcome {
  badge: { label: string; icon: IconName; tone: Tone; title?: string }
  /** What the run has found, or why it has found nothing. */
  summaryLine: string
  /**
   * Whether `summaryLine` is a message about the run itself instead of a finding. It is then
   * displayed in a muted color.
   */
  isSummaryAboutRun: boolean
  /** Says that the results may be incomplete, because the run stopped early. */
  coverageNote: string | null
  /** Whether the run is queued or running. */
  isInFlight: boolean
  /** Also false between planning and running the steps, when the run isn't in flight either. */
  hasEnded: boolean
  hasFailed: boolean
  /**
   * Whether the run stopped early at a cost, time or step limit, but its results can be used
   * without a review.
   */
  isPartial: boolean
  /**
   * The service's message about the run, without technical prefixes such as "[partial_result]".
   */
  message: string
  /** Why the results couldn't be sent to their destination. */
  deliveryProblem: string | null
}

/** What is displayed for a run that is queued or running, by its status. */
const IN_FLIGHT_MESSAGES: Record<string, string | undefined> = {
  queued: '⏳ Queued — waiting for the worker to pick this up.',
  in_progress: '▶ In progress — running now.',
  running: '▶ Running — single-step routine in flight.',
}

export function getRunOutcome(run: RoutineRun): RunOutcome {
  const state = getRunState(run)
  const message = getMessageWithoutPrefixes(run)
  const hasFailed = state === 'failed' || state === 'failed_with_results'
  const isPartial = state === 'stopped_with_usable_results'
  return {
    badge: state === 'completed' ? getSignificanceBadge(run) : BADGES[state],
    ...getRunSummaryLine(run, state, message),
    coverageNote: isPartial ? 'Coverage limited · See source notes and run details.' : null,
    isInFlight: state === 'in_flight',
    hasEnded: state !== 'in_flight' && state !== 'planning_complete',
    hasFailed,
    isPartial,
    message,
    deliveryProblem: hasFailed ? null : getDeliveryProblem(run),
  }
}

const BADGES: Record<Exclude<RunState, 'completed'>, RunOutcome['badge']> = {
  in_flight: { label: 'Inflight', icon: 'play', tone: 'info' },
  planning_complete: { label: 'Planning', icon: 'clock', tone: 'info' },
  cancelled: { label: 'Cancelled', icon: 'stop', tone: 'warning' },
  stopped_with_usable_results: { label: 'Results available', icon: 'file', tone: 'neutral' },
  incomplete_research: { label: 'Research results', icon: 'clock', tone: 'neutral' },
  unresolved: {
    label: 'Review notes',
    icon: 'clock',
    tone: 'warning',
    title: 'Completed with unresolved findings',
  },
  failed_with_results: { label: 'Needs attention', icon: 'warning', tone: 'error' },
  failed: { label: 'Error', icon: 'close', tone: 'error' },
  stopped_with_results_to_review: { label: 'Results need review', icon: 'clock', tone: 'warning' },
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

/** In these states, the service's message about the run is displayed after this label. */
const MESSAGE_LABELS: Partial<Record<RunState, string>> = {
  unresolved: 'Review notes',
  failed_with_results: 'Needs attention',
  failed: 'Needs attention',
  stopped_with_results_to_review: 'Results need review',
  stopped: 'Limit reached',
}

type SummaryLine = Pick<RunOutcome, 'summaryLine' | 'isSummaryAboutRun'>

function getRunSummaryLine(run: RoutineRun, state: RunState, message: string): SummaryLine {
  const { summary, output_preview, memory_value, error_message } = run
  switch (state) {
    case 'in_flight':
      return createMessageLine(IN_FLIGHT_MESSAGES[run.run_status] ?? '')
    case 'planning_complete':
      return createMessageLine(
        'Multi-step decomposition complete — awaiting dispatcher to fire steps.',
      )
    case 'cancelled': {
      const reason = error_message && ` · ${truncateWithEllipsis(error_message, 140)}`
      return createMessageLine(`Cancelled by user${reason}`)
    }
    case 'stopped_with_usable_results':
      return createFindingLine(
        plainReportSummary(memory_value || output_preview || summary || 'Findings collected'),
      )
    case 'incomplete_research':
      return createFindingLine(
        stripMarkdown(summary || output_preview || 'Research results available'),
      )
    default: {
      const label = MESSAGE_LABELS[state]
      if (label && message)
        return createMessageLine(`${label}: ${truncateWithEllipsis(message, 140)}`)
      const finding = summary || output_preview
      return finding
        ? createFindingLine(stripMarkdown(finding))
        : createMessageLine('No summary — click to view full output')
    }
  }
}

/** A message about the run itself. */
const createMessageLine = (line: string): SummaryLine => ({
  summaryLine: line,
  isSummaryAboutRun: true,
})

const createFindingLine = (line: string): SummaryLine => ({
  summaryLine: truncateWithEllipsis(line, 180),
  isSummaryAboutRun: false,
})

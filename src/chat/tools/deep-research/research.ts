import { isResearchFinished } from '../../engine/background/researchStatus.ts'
import type { DeepResearchStatus } from '../../engine/records.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'

type Run = DeepResearchStatus

export const DEEP_RESEARCH_STEPS = [
  'Plan & discover',
  'Select sources',
  'Verify & close gaps',
  'Compose report',
  'Deliver',
] as const

const hasResearchReport = (run: Run) => isResearchFinished(run) && Boolean(run.answer)

/**
 * For each stage that the service reports, the step to display, from 1 to 5. Stages that aren't
 * listed belong to the first step.
 */
const STEP_OF_STAGE: Readonly<Record<string, number>> = {
  source_selection: 2,
  source_verification: 3,
  focused_follow_up_search: 3,
  focused_follow_up_selection: 3,
  focused_follow_up: 3,
  coverage_converged: 3,
  answer_composition: 4,
  cancellation_summary: 4,
}

/** Returns the current step of a research run, from 1 to 5. */
export const deepResearchStep = (run: Run): number =>
  hasResearchReport(run) ? 5 : (STEP_OF_STAGE[run.stage] ?? 1)

type StepState = 'done' | 'current' | 'halted' | 'pending'

export function getResearchStepStates(run: Run): StepState[] {
  const currentStep = deepResearchStep(run)
  return DEEP_RESEARCH_STEPS.map((_, index) => {
    if (index + 1 < currentStep || hasResearchReport(run)) return 'done'
    if (index + 1 > currentStep) return 'pending'
    return isResearchFinished(run) ? 'halted' : 'current'
  })
}

export function deepResearchEtaText({ stage, eta }: Run): string {
  if (stage === 'answer_composition') return 'Finishing the answer'
  const { minimum_minutes: minMinutes = 0, maximum_minutes: maxMinutes = 0 } = eta ?? {}
  if (minMinutes < 1 || maxMinutes < minMinutes) return 'Overall time still being estimated'
  return minMinutes === maxMinutes
    ? `Current source pass: about ${minMinutes} min`
    : `Current source pass: ${minMinutes}–${maxMinutes} min`
}

/** How many sources of the current round have been checked. */
export function getSourceCheckProgress(run: Run): {
  examined: number
  total: number
  percentage: number
} {
  const examined = Math.max(run.verified_source_count, run.processed_source_count)
  const selected = run.selected_source_count
  return {
    examined,
    total: selected || examined,
    percentage: selected ? Math.min(100, Math.round((examined / selected) * 100)) : 0,
  }
}

const STATUS_LINES: Readonly<Record<string, string>> = {
  succeeded: 'Deep Research complete',
  cancelled: 'Deep Research stopped',
  failed: 'Deep Research could not finish',
}

const isInterrupted = ({ termination_reason: reason }: Run) => reason === 'interrupted'

export function getResearchStatusLine(run: Run, isStopping: boolean): string {
  if (!isResearchFinished(run)) return `Deep Research ${isStopping ? 'stopping' : 'running'}`
  if (run.status === 'partial' && isInterrupted(run))
    return 'Deep Research interrupted · Partial report'
  return STATUS_LINES[run.status] ?? 'Deep Research complete with limitations'
}

export function getResearchSubtitle(run: Run): string {
  const updated = parseTimeFromService(run.last_activity_at)
  const time = updated && formatDateWithOptions(updated, { hour: 'numeric', minute: '2-digit' })
  return [getResearchStageText(run), time && `Updated ${time}`].filter(Boolean).join(' · ')
}

function getResearchStageText(run: Run): string {
  const { stage_label: stage, answer } = run
  if (!isResearchFinished(run)) return `${stage} · ${deepResearchEtaText(run)}`
  if (!stage) return answer ? 'Report ready' : 'Progress preserved'
  return isInterrupted(run) ? `Interrupted during ${stage}` : stage
}

type SourceTone = 'success' | 'info' | 'error' | 'neutral' | 'warning'

const SOURCE_STATUSES: Readonly<Record<string, readonly [tone: SourceTone, label: string]>> = {
  verified: ['success', 'verified'],
  substituted: ['info', 'retained as a flagged substitution'],
  unavailable: ['error', 'unavailable'],
  eligible_no_evidence: ['neutral', 'eligible, no relevant passage selected'],
  no_relevant_evidence: ['neutral', 'opened, no relevant evidence selected'],
  eligibility_unresolved: ['warning', 'retained; source-rule eligibility unresolved'],
  provider_evidence: ['warning', 'structured provider evidence'],
  deferred: ['warning', 'deferred after source selection'],
}

export const deepResearchSourceTone = (status: string): SourceTone =>
  SOURCE_STATUSES[status]?.[0] ?? 'warning'

export const deepResearchSourceLabel = (status: string): string =>
  SOURCE_STATUSES[status]?.[1] ?? status.replaceAll('_', ' ')

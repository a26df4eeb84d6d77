import type { ResearchState } from '../contract.ts'
import type { DeepResearchStatus } from '../records.ts'
import { isResearchFinished } from './researchStatus.ts'

/**
 * Returns the latest known state of a research run: from the list of active runs if it's running,
 * otherwise from its details.
 */
export function findResearchRun(
  { active, selectedRun }: ResearchState,
  runId: string | null,
): DeepResearchStatus | null {
  const matchesRunId = (run: DeepResearchStatus | null) => run?.operation_uuid === runId
  return active.find(matchesRunId) ?? (matchesRunId(selectedRun) ? selectedRun : null)
}

/** Whether a research run is known and hasn't ended. */
export function isResearchUnfinished(state: ResearchState, runId: string): boolean {
  const run = findResearchRun(state, runId)
  return run !== null && !isResearchFinished(run)
}

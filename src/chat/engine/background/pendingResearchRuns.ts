import type { DeepResearchStatus } from '../records.ts'

/**
 * The research runs that may still be running, in all conversations. Maps the ID of each run, which
 * the service calls `operation_uuid`, to the ID of its conversation.
 */
export type PendingResearchRuns = Map<string, number>

/**
 * Adds the runs that the service has listed. Removes and returns the runs of the conversation that
 * are no longer listed, because they have ended. `expectedRunIds` are the runs that were pending
 * when the list was requested: later ones can't be in it yet.
 */
export function updatePendingRuns(
  pendingRuns: PendingResearchRuns,
  threadId: number,
  listedRuns: readonly DeepResearchStatus[],
  expectedRunIds: readonly string[],
): readonly string[] {
  for (const run of listedRuns) pendingRuns.set(run.operation_uuid, run.thread_id)
  const endedRunIds = expectedRunIds.filter(
    (runId) =>
      pendingRuns.get(runId) === threadId &&
      !listedRuns.some(({ operation_uuid }) => operation_uuid === runId),
  )
  for (const runId of endedRunIds) pendingRuns.delete(runId)
  return endedRunIds
}

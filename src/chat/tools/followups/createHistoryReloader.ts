import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { getFollowupsNotRemoved, hasStoredAnswer, isFollowupRunning } from './runs.ts'

/**
 * Reloads the history when it contains something that this page lacks: an answer that was rewritten
 * to include follow-ups, one that didn't arrive completely, or a message from another device.
 *
 * A run is the assistant's work on one message. Its ID is the `clientRequestId` of this message and
 * of the answer.
 */
export function createHistoryReloader(getOpenChat: () => ChatStore) {
  /** The status of each run when the history was last loaded, by run ID. */
  const statusesAtLastLoad = new Map<string, string | undefined>()

  function shouldReloadHistory(run: FollowupRun): boolean {
    const { run_id, status } = run
    if (status === statusesAtLastLoad.get(run_id)) return false
    // If the message was sent from another device, load it, so that the user can see it before
    // sending follow-ups to it.
    if (isFollowupRunning(run)) return !isUserMessageLoaded(run_id)
    // If the run has follow-ups, its answer may have been rewritten to include them.
    if (getFollowupsNotRemoved(run).length > 0) return true
    if (mayAnswerBeIncomplete(run_id)) return true
    // A stopped run may have no answer, so don't wait for one.
    return status !== 'stopped' && !hasStoredAnswer(getMessages(), run_id)
  }

  /** Whether the message list contains the complete answer of a run. */
  const isAnswered = (runId: string) =>
    !mayAnswerBeIncomplete(runId) && hasStoredAnswer(getMessages(), runId)

  /** Whether the history may have been loaded when it contained only the beginning of the answer. */
  function mayAnswerBeIncomplete(runId: string): boolean {
    const wasRunningAtLastLoad = statusesAtLastLoad.get(runId) === 'running'
    return wasRunningAtLastLoad && !isAnswerStreamedHere(runId)
  }

  /**
   * Whether the message was sent from this page, and its answer is streaming, complete or stopped,
   * but hasn't failed.
   */
  const isAnswerStreamedHere = (runId: string) =>
    getMessages().some(
      ({ role, clientRequestId, locallySubmittedAt, hasFailed }) =>
        role === 'assistant' && clientRequestId === runId && locallySubmittedAt && !hasFailed,
    )

  const isUserMessageLoaded = (runId: string) =>
    getMessages().some(({ clientRequestId }) => clientRequestId === runId)

  const getMessages = () => getOpenChat().getState().messages

  /**
   * Call this when the history has loaded. Stores the current status of each run, to detect later
   * changes.
   */
  function recordStatuses(runs: readonly FollowupRun[]) {
    for (const { run_id, status } of runs) statusesAtLastLoad.set(run_id, status)
  }

  return {
    isAnswered,

    recordStatuses,

    /**
     * Reloads the history if it may lack the final answer of a run that has ended, or a message
     * that was sent from another device. If reloading fails, the next call tries again.
     */
    async reloadIfNeeded(runs: readonly FollowupRun[]) {
      const { isSending, historyLoading } = getOpenChat().getState()
      if (isSending || historyLoading) return
      const changedRuns = runs.filter(shouldReloadHistory)
      if (changedRuns.length === 0) return
      // Record the statuses before reloading, because the reload calls this function again.
      const previousStatuses = new Map(statusesAtLastLoad)
      recordStatuses(changedRuns)
      if (await getOpenChat().refresh()) return
      for (const { run_id } of changedRuns)
        statusesAtLastLoad.set(run_id, previousStatuses.get(run_id))
    },
  }
}

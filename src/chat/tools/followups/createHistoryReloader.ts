import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { getNonRemovedFollowups, hasStoredAnswer, isFollowupRunning } from './runs.ts'

/**
 * Reloads the history when it contains something that this page lacks: an answer that was rewritten
 * to include follow-ups, one that didn't arrive completely, or a message from another device.
 */
export function createHistoryReloader(getOpenChat: () => ChatStore) {
  /** Status of each run when the history was last loaded. */
  const statuses = new Map<string, string | undefined>()

  /**
   * Whether the message was sent from this page, and its answer is streaming, complete or stopped,
   * but hasn't failed.
   */
  const isAnsweredInThisTab = (runId: string) =>
    getOpenChat()
      .getState()
      .messages.some(
        ({ role, clientRequestId, locallySubmittedAt, hasFailed }) =>
          role === 'assistant' && clientRequestId === runId && locallySubmittedAt && !hasFailed,
      )

  /**
   * Whether the loaded history may contain only the beginning of the answer, because the run
   * hadn't ended at that time.
   */
  const mayAnswerBeIncomplete = (runId: string) =>
    statuses.get(runId) === 'running' && !isAnsweredInThisTab(runId)
  const hasCompleteAnswer = (runId: string) =>
    !mayAnswerBeIncomplete(runId) && hasStoredAnswer(getOpenChat().getState().messages, runId)

  /**
   * Whether this page doesn't display the user's message yet, because it was sent from another
   * device. The history is then reloaded, so that the user can see the message before sending
   * follow-ups to it.
   */
  const isQuestionMissingInChat = ({ run_id }: FollowupRun) =>
    !getOpenChat()
      .getState()
      .messages.some(({ clientRequestId }) => clientRequestId === run_id)

  function shouldReloadHistory(run: FollowupRun): boolean {
    const { run_id: runId, status } = run
    if (statuses.get(runId) === status) return false
    if (isFollowupRunning(run)) return isQuestionMissingInChat(run)
    // The run has ended. If it has follow-ups, its answer may have been rewritten to include them.
    if (getNonRemovedFollowups(run).length > 0 || mayAnswerBeIncomplete(runId)) return true
    return status !== 'stopped' && !hasCompleteAnswer(runId)
  }

  return {
    /** Whether the message list contains the complete answer of a run. */
    isAnswered: hasCompleteAnswer,

    /**
     * Call this when the history has loaded. Stores the current status of each run, to detect
     * later changes.
     */
    recordStatuses(runs: readonly FollowupRun[]) {
      for (const { run_id, status } of runs) statuses.set(run_id, status)
    },

    /**
     * Reloads the history if it may lack the final answer of a run that has ended, or a message
     * that was sent from another device. If reloading fails, the next call tries again.
     */
    async reloadIfNeeded(runs: readonly FollowupRun[]) {
      const { isSending, historyLoading } = getOpenChat().getState()
      const changedRuns = isSending || historyLoading ? [] : runs.filter(shouldReloadHistory)
      if (changedRuns.length === 0) return
      const previousStatuses = new Map(statuses)
      for (const { run_id, status } of changedRuns) statuses.set(run_id, status)
      if (await getOpenChat().refresh()) return
      for (const { run_id } of changedRuns) statuses.set(run_id, previousStatuses.get(run_id))
    },
  }
}

import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { getNonRemovedFollowups, hasStoredAnswer, isFollowupRunning } from './runs.ts'

/**
 * Reloads the history when it contains something that this page lacks: an answer that was rewritten
 * to include follow-ups, one that didn't arrive completely, or a message from another device.
 */
export function createHistoryReloader(getOpenChat: () => ChatStore) {
  /** Status of each request when the history was last loaded. */
  const statuses = new Map<string, string | undefined>()

  /** Whether this page receives the answer itself, or has stopped it. */
  const isAnsweredInThisTab = (runId: string) =>
    getOpenChat()
      .getState()
      .messages.some(
        ({ role, clientRequestId, locallySubmittedAt, hasFailed }) =>
          role === 'assistant' && clientRequestId === runId && locallySubmittedAt && !hasFailed,
      )

  /**
   * Whether the loaded history may contain only the beginning of the answer, because the request
   * was still running at that time.
   */
  const isRunUnfinished = (runId: string) =>
    statuses.get(runId) === 'running' && !isAnsweredInThisTab(runId)
  const isRunAnswered = (runId: string) =>
    !isRunUnfinished(runId) && hasStoredAnswer(getOpenChat().getState().messages, runId)

  /**
   * Whether the user has sent the message from another device, so that this page doesn't display it
   * yet. The user can send follow-ups to it here, and therefore has to see it.
   */
  const isQuestionMissingInChat = ({ run_id }: FollowupRun) =>
    !getOpenChat()
      .getState()
      .messages.some(({ clientRequestId }) => clientRequestId === run_id)

  const shouldReloadHistory = (run: FollowupRun) =>
    statuses.get(run.run_id) !== run.status &&
    (isFollowupRunning(run)
      ? isQuestionMissingInChat(run)
      : getNonRemovedFollowups(run).length > 0 ||
        isRunUnfinished(run.run_id) ||
        (run.status !== 'stopped' && !isRunAnswered(run.run_id)))

  return {
    /** Whether the message list contains the complete answer to a request. */
    isAnswered: isRunAnswered,

    /** Called when the history has loaded, with the status of each request at that time. */
    recordStatuses(runs: readonly FollowupRun[]) {
      for (const { run_id, status } of runs) statuses.set(run_id, status)
    },

    /**
     * Reloads the history once for requests that have ended or were started elsewhere. After a
     * failure, the next call tries again.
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

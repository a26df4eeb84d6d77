import type { FollowupRun } from '../../engine/records.ts'
import { getNonRemovedFollowups, isFollowupRunning } from './runs.ts'

const START_TIMEOUT_MS = 20 * 60_000

export type FollowupTarget = ReturnType<typeof createFollowupTarget>

/**
 * Finds the request to which the next follow-up belongs. `isAnswered` returns whether the complete
 * answer to a request is already displayed.
 */
export function createFollowupTarget(
  getOpenThreadId: () => number | null,
  isAnswered: (runId: string) => boolean,
) {
  /** The last message that was sent from this device. */
  let localRun: { runId: string; threadId: number; startedAt: number } | null = null
  /** Requests that the user has stopped. The service may still list them as running. */
  const stoppedRunIds = new Set<string>()

  /**
   * Whether a request accepts follow-ups. If its complete answer is already displayed and it has no
   * follow-ups, it doesn't, even though the service may still list it as running for a moment.
   */
  const canAcceptFollowups = (run: FollowupRun) =>
    isFollowupRunning(run) &&
    !stoppedRunIds.has(run.run_id) &&
    (getNonRemovedFollowups(run).length > 0 || !isAnswered(run.run_id))

  /**
   * Returns the request ID of the last message that was sent from this device, as long as the
   * service neither lists nor has answered that request. Gives up after 20 minutes and returns
   * null.
   */
  function getUnlistedLocalRunId(listedRuns: readonly FollowupRun[]): string | null {
    if (!localRun || localRun.threadId !== getOpenThreadId()) return null
    const { runId, startedAt } = localRun
    if (isAnswered(runId) || listedRuns.some(({ run_id }) => run_id === runId)) return null
    return Date.now() - startedAt > START_TIMEOUT_MS ? null : runId
  }

  return {
    canAcceptFollowups,
    getUnlistedLocalRunId,

    getCurrentRunId: (listedRuns: readonly FollowupRun[]): string | null =>
      listedRuns.find(canAcceptFollowups)?.run_id ?? getUnlistedLocalRunId(listedRuns),

    recordSentMessage(runId: string, threadId: number) {
      localRun = { runId, threadId, startedAt: Date.now() }
    },

    setStopped(runId: string, isStopped: boolean) {
      if (isStopped) stoppedRunIds.add(runId)
      else stoppedRunIds.delete(runId)
    },
  }
}

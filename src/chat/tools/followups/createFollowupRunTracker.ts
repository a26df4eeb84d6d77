import type { FollowupRun } from '../../engine/records.ts'
import { getFollowupsNotRemoved, isFollowupRunning } from './runs.ts'

/**
 * How long to wait until the service lists a run, in ms. Without a limit, the app would poll forever
 * for the run of a message that never arrived.
 */
const START_TIMEOUT_MS = 20 * 60_000

/**
 * Finds the run to which the next follow-up belongs. A run is the assistant's work on one message.
 * `isAnswered` returns whether the complete answer of a run is already displayed.
 */
export function createFollowupRunTracker(
  getOpenThreadId: () => number | null,
  isAnswered: (runId: string) => boolean,
) {
  /** The run of the last message that was sent from this device. */
  let localRun: { runId: string; threadId: number; startedAt: number } | null = null
  /** Runs that the user has stopped. The service may still list them as running. */
  const stoppedRunIds = new Set<string>()

  function canAcceptFollowups(run: FollowupRun): boolean {
    if (!isFollowupRunning(run) || stoppedRunIds.has(run.run_id)) return false
    if (!isAnswered(run.run_id)) return true
    // The service may list a run as running for a moment after its complete answer is displayed. It
    // then only accepts more follow-ups if it already has some, because the answer can still be
    // rewritten to include them.
    return getFollowupsNotRemoved(run).length > 0
  }

  /**
   * Returns the ID of the run that was last started from this device, as long as it has no answer
   * and the service doesn't list it yet.
   */
  function getUnlistedLocalRunId(listedRuns: readonly FollowupRun[]): string | null {
    if (!localRun || localRun.threadId !== getOpenThreadId()) return null
    const { runId, startedAt } = localRun
    const isListed = listedRuns.some(({ run_id }) => run_id === runId)
    const isTooOld = Date.now() - startedAt > START_TIMEOUT_MS
    return isAnswered(runId) || isListed || isTooOld ? null : runId
  }

  return {
    /** Returns the ID of the run to which the next follow-up belongs, or null if there is none. */
    getCurrentRunId: (listedRuns: readonly FollowupRun[]): string | null =>
      listedRuns.find(canAcceptFollowups)?.run_id ?? getUnlistedLocalRunId(listedRuns),
    canAcceptFollowups,
    getUnlistedLocalRunId,

    recordSentMessage(runId: string, threadId: number) {
      localRun = { runId, threadId, startedAt: Date.now() }
    },

    setStopped(runId: string, isStopped: boolean) {
      if (isStopped) stoppedRunIds.add(runId)
      else stoppedRunIds.delete(runId)
    },
  }
}

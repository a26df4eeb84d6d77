import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { canUseFollowups } from './canUseFollowups.ts'
import type { FollowupsCore } from './createFollowupsCore.ts'
import { loadRuns } from './requests.ts'
import { isFollowupRunning } from './runs.ts'
import { startRunPolling } from './startRunPolling.ts'

/** Keeps the runs of the open conversation up to date. */
export function createRunRefresher(core: FollowupsCore, getOpenChat: () => ChatStore) {
  const { getState, updateState, runTracker } = core
  const refreshes = createLatestRequestTracker()

  async function refreshRuns() {
    const isNewest = refreshes.start()
    try {
      const { enabled, runs } = await loadRuns(core.getOpenThreadId())
      if (!isNewest()) return
      updateState({ enabled: enabled === true })
      core.mergeRuns(runs)
      reloadHistoryIfNeeded()
    } catch {
      // Ignore the error, and keep the known runs until the list can be loaded again.
    }
  }

  function reloadHistoryIfNeeded() {
    const { enabled, runs } = getState()
    if (enabled) void core.historyReloader.reloadIfNeeded(runs)
  }

  /** Whether a run is starting or in progress. */
  function isRunUpdateExpected(): boolean {
    const { enabled, runs } = getState()
    return (
      enabled && (runTracker.getUnlistedLocalRunId(runs) !== null || runs.some(isFollowupRunning))
    )
  }

  /** Polls the runs of the open conversation. The returned function is called when it's closed. */
  function pollRuns() {
    const stopPolling = startRunPolling(refreshRuns, isRunUpdateExpected)
    return () => {
      stopPolling()
      refreshes.invalidate()
      updateState({ runs: [], error: '' })
    }
  }

  return {
    refreshRuns,

    /** Called when the service has accepted a message. It may then already list the new run. */
    onMessageAccepted() {
      if (isRunUpdateExpected()) void refreshRuns()
    },

    /** Refreshes the runs whenever they may have changed, until the returned function is called. */
    startAutoRefresh(): () => void {
      const chat = getOpenChat()
      const { threads } = chat
      // A new conversation has no ID yet, but has to know whether the service allows follow-ups.
      const getThreadKey = () =>
        canUseFollowups(chat) ? (chat.getState().threadId ?? 'new') : null
      let { isSending } = chat.getState()
      /** Most runs end when sending ends. */
      const refreshRunsAfterSending = () => {
        const wasSending = isSending
        isSending = chat.getState().isSending
        if (wasSending && !isSending) void refreshRuns()
      }
      const updateDerivedFields = () => updateState({})
      const cleanups = [
        // These have to be first, because they update `enabled`, which the others read.
        chat.subscribe(updateDerivedFields),
        threads.subscribe(updateDerivedFields),
        restartOnValueChange([chat, threads], getThreadKey, pollRuns),
        chat.subscribe(refreshRunsAfterSending),
        chat.subscribe(reloadHistoryIfNeeded),
      ]
      return () => {
        for (const stop of cleanups) stop()
        // The message that is still being sent can't trigger the refresh anymore.
        if (isSending) void refreshRuns()
      }
    },
  }
}

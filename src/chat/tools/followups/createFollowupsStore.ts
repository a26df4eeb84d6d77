import { pause } from '../../../lib/pause.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupPort } from '../../engine/ports.ts'
import { createFollowupsCore } from './createFollowupsCore.ts'
import { createFollowupSender } from './createFollowupSender.ts'
import { createRunActions } from './createRunActions.ts'
import { createRunRefresher } from './createRunRefresher.ts'

const STATUS_TIMEOUT_MS = 2000

/**
 * Tracks the runs of the open conversation with their follow-ups. A run is the assistant's work on
 * one message:
 *
 * 1. The user sends a message, which starts the run (`recordSentMessage`).
 * 2. The service lists the run (`refreshRuns`). From then on, the user can choose "Send addition."
 * 3. The run ends. If its answer may have been rewritten to include follow-ups, the history is
 *    reloaded.
 */
export function createFollowupsStore(getOpenChat: () => ChatStore): FollowupPort {
  const core = createFollowupsCore(getOpenChat)
  const { getState, updateState } = core
  const { refreshRuns, onMessageAccepted, startAutoRefresh } = createRunRefresher(core, getOpenChat)

  return {
    getState,
    subscribe: core.subscribe,
    startAutoRefresh,
    onMessageAccepted,
    enabled: () => getState().enabled,

    /** Called when a message is sent, which starts a run. */
    recordSentMessage(runId, threadId) {
      if (!getState().enabled) return false
      core.runTracker.recordSentMessage(runId, threadId)
      updateState({ error: '' })
      return true
    },

    addRunsFromHistory: core.addRunsFromHistory,

    async getRunStatus(runId) {
      if (!getState().enabled) return null
      await Promise.race([refreshRuns(), pause(STATUS_TIMEOUT_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    ...createRunActions(core, refreshRuns),
    ...createFollowupSender(core, refreshRuns),

    takeDeliveredText() {
      const { deliveredText } = getState()
      if (deliveredText) updateState({ deliveredText: '' })
      return deliveredText
    },

    dismissError: () => updateState({ error: '' }),
  }
}

import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { FollowupPort } from '../../engine/ports.ts'
import type { FollowupsCore } from './createFollowupsCore.ts'
import { changeOrRemoveFollowup, stopFollowupRun } from './requests.ts'

/** Creates the actions for a run that the service already knows. */
export function createRunActions(
  { runTracker, getState, updateState }: FollowupsCore,
  refreshRuns: () => Promise<void>,
): Pick<FollowupPort, 'changeFollowup' | 'stop'> {
  return {
    /** Changes the text of a follow-up. Without `text`, removes the follow-up. */
    async changeFollowup(run, item, text) {
      try {
        await changeOrRemoveFollowup(run, item, text)
        updateState({ error: '' })
        return true
      } catch (error) {
        updateState({ error: getErrorMessage(error) })
        return false
      } finally {
        await refreshRuns()
      }
    },

    /** Stops the run that the next follow-up would belong to. */
    stop() {
      const { enabled, runs } = getState()
      const runId = runTracker.getCurrentRunId(runs)
      if (!enabled || !runId) return
      runTracker.setStopped(runId, true)
      // This doesn't change a value, but recalculates whether any run accepts follow-ups.
      updateState({})
      stopFollowupRun(runId)
        .catch(() => {
          runTracker.setStopped(runId, false)
          updateState({ error: NOT_STOPPED })
        })
        .finally(() => void refreshRuns())
    },
  }
}

const NOT_STOPPED =
  'The server did not confirm Stop. An action already sent may still finish. Retry Stop or check the conversation before repeating it.'

import { createStore } from 'zustand/vanilla'
import { isShallowEqual } from '../../../lib/isShallowEqual.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { canUseFollowups } from './canUseFollowups.ts'
import { createFollowupRunTracker } from './createFollowupRunTracker.ts'
import { createHistoryReloader } from './createHistoryReloader.ts'
import { mergeFollowupRuns, readFollowupRunsOfThread } from './runs.ts'
import { createUnconfirmedFollowup } from './unconfirmedFollowup.ts'

export type FollowupsCore = ReturnType<typeof createFollowupsCore>

/**
 * State of the follow-ups in the open conversation, shared by the operations of the followups store.
 */
export function createFollowupsCore(getOpenChat: () => ChatStore) {
  const getOpenThreadId = () => getOpenChat().getState().threadId
  const historyReloader = createHistoryReloader(getOpenChat)
  const runTracker = createFollowupRunTracker(getOpenThreadId, historyReloader.isAnswered)
  const unconfirmedFollowup = createUnconfirmedFollowup(updateState)
  const { getState, setState, subscribe } = createStore<FollowupState>(() => ({
    ...NO_FOLLOWUPS,
    unconfirmedText: unconfirmedFollowup.get()?.text ?? '',
  }))

  /**
   * Applies a change, and updates `enabled` and `isActive`, which depend on the open conversation
   * and its runs.
   */
  function updateState(change: Partial<FollowupState>) {
    const changedState = { ...getState(), ...change }
    const nextState = {
      ...changedState,
      // In a conversation that doesn't support follow-ups, they are disabled. They stay disabled in
      // the next one until the service has responded.
      enabled: changedState.enabled && canUseFollowups(getOpenChat()),
      isActive: changedState.runs.some(runTracker.canAcceptFollowups),
    }
    if (!isShallowEqual(nextState, getState())) setState(nextState)
  }

  return {
    getOpenThreadId,
    /** Reloads the messages when an answer has changed. */
    historyReloader,
    /** Finds the run to which the next follow-up belongs. */
    runTracker,
    unconfirmedFollowup,
    getState,
    subscribe,
    updateState,

    /** Updates the runs of the open conversation from a list that the service has sent. */
    mergeRuns(runs: unknown) {
      const listedRuns = readFollowupRunsOfThread(runs, getOpenThreadId())
      unconfirmedFollowup.confirmIfListed(listedRuns)
      updateState({ runs: mergeFollowupRuns(getState().runs, listedRuns) })
    },

    /** Adds the runs that the history of a conversation contains. */
    addRunsFromHistory(threadId: number | null, runsInHistory: unknown) {
      if (threadId !== getOpenThreadId() || !canUseFollowups(getOpenChat())) return
      const { runs: knownRuns } = getState()
      const listedRuns = readFollowupRunsOfThread(runsInHistory, threadId)
      historyReloader.recordStatuses(listedRuns)
      // If the service lists any runs, follow-ups are allowed. Without this line, they would stay
      // disabled if the first request for the list had failed, because it isn't repeated.
      if (listedRuns.length > 0) updateState({ enabled: true })
      unconfirmedFollowup.confirmIfListed(listedRuns)
      // Don't update known runs, because they may have changed since the history was requested.
      const isKnown = ({ run_id }: FollowupRun) => knownRuns.some((run) => run.run_id === run_id)
      const newRuns = listedRuns.filter((run) => !isKnown(run))
      updateState({ runs: mergeFollowupRuns(knownRuns, newRuns) })
    },
  }
}

import { createStore } from 'zustand/vanilla'
import { isShallowEqual } from '../../../lib/isShallowEqual.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { pause } from '../../../lib/pause.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupState, FollowupPort } from '../../engine/ports.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { canUseFollowups } from './canUseFollowups.ts'
import { createFollowupRunTracker } from './createFollowupRunTracker.ts'
import { createHistoryReloader } from './createHistoryReloader.ts'
import { createFollowupSender, type FollowupsContext } from './createFollowupSender.ts'
import { createRunActions } from './createRunActions.ts'
import { startFollowupRefresh } from './startFollowupRefresh.ts'
import { createUnconfirmedFollowup } from './unconfirmedFollowup.ts'
import { loadRuns } from './requests.ts'
import { isFollowupRunning, mergeFollowupRuns, readFollowupRunsOfThread } from './runs.ts'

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
  const unconfirmedFollowup = createUnconfirmedFollowup(updateState)
  const { getState, setState, subscribe } = createStore<FollowupState>(() => ({
    ...NO_FOLLOWUPS,
    unconfirmedText: unconfirmedFollowup.get()?.text ?? '',
  }))
  const refreshes = createLatestRequestTracker()
  const getOpenThreadId = () => getOpenChat().getState().threadId
  /** Reloads the messages when an answer has changed. */
  const historyReloader = createHistoryReloader(getOpenChat)
  /** Finds the run to which the next follow-up belongs. */
  const runTracker = createFollowupRunTracker(getOpenThreadId, historyReloader.isAnswered)
  /** What sending follow-ups and changing runs needs of this store. */
  const context: FollowupsContext = {
    runTracker,
    unconfirmedFollowup,
    getOpenThreadId,
    getState,
    updateState,
    mergeRuns,
    refreshRuns,
  }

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

  const updateDerivedFields = () => updateState({})

  /** Updates the runs of the open conversation from a list that the service has sent. */
  function mergeRuns(runs: unknown) {
    const listedRuns = readFollowupRunsOfThread(runs, getOpenThreadId())
    unconfirmedFollowup.confirmIfListed(listedRuns)
    updateState({ runs: mergeFollowupRuns(getState().runs, listedRuns) })
  }

  const reloadHistoryIfNeeded = () => {
    if (getState().enabled) void historyReloader.reloadIfNeeded(getState().runs)
  }

  async function refreshRuns() {
    const isNewest = refreshes.start()
    try {
      const { enabled, runs } = await loadRuns(getOpenThreadId())
      if (!isNewest()) return
      updateState({ enabled: enabled === true })
      mergeRuns(runs)
      reloadHistoryIfNeeded()
    } catch {
      // Ignore the error, and keep the known runs until the list can be loaded again.
    }
  }

  /** Whether to keep polling, because a run is starting or in progress. */
  function isRunUpdateExpected(): boolean {
    const { enabled, runs } = getState()
    return (
      enabled && (runTracker.getUnlistedLocalRunId(runs) !== null || runs.some(isFollowupRunning))
    )
  }

  return {
    getState,
    subscribe,
    enabled: () => getState().enabled,

    /** Called when a message is sent, which starts a run. */
    recordSentMessage(runId, threadId) {
      if (!getState().enabled) return false
      runTracker.recordSentMessage(runId, threadId)
      updateState({ error: '' })
      return true
    },

    onMessageAccepted: () => {
      if (isRunUpdateExpected()) void refreshRuns()
    },

    ...createFollowupSender(context),
    ...createRunActions(context),
    discardUnconfirmedFollowup: unconfirmedFollowup.discard,

    takeDeliveredText() {
      const { deliveredText } = getState()
      if (deliveredText) updateState({ deliveredText: '' })
      return deliveredText
    },

    async getRunStatus(runId) {
      if (!getState().enabled) return null
      await Promise.race([refreshRuns(), pause(STATUS_TIMEOUT_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    /** Adds the runs that the history of a conversation contains. */
    addRunsFromHistory(threadId, runsInHistory) {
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

    dismissError: () => updateState({ error: '' }),

    startAutoRefresh: () =>
      startFollowupRefresh(getOpenChat(), {
        updateDerivedFields,
        refreshRuns,
        isRunUpdateExpected,
        reloadHistoryIfNeeded,
        clearRuns() {
          refreshes.invalidate()
          updateState({ runs: [], error: '' })
        },
      }),
  }
}

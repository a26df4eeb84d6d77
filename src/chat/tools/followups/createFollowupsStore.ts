import { shallow } from 'zustand/shallow'
import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { pause } from '../../../lib/pause.ts'
import { session } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupState, FollowupPort } from '../../engine/ports.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { isSharedThread } from '../../engine/threads/threads.ts'
import { createFollowupSender } from './createFollowupSender.ts'
import { createFollowupRunTracker } from './createFollowupRunTracker.ts'
import { createHistoryReloader } from './createHistoryReloader.ts'
import { startRunPolling } from './startRunPolling.ts'
import { loadUnconfirmedFollowup } from './unconfirmedAddition.ts'
import { changeOrRemoveFollowup, loadRuns, stopFollowupRun } from './requests.ts'
import { isFollowupRunning, mergeFollowupRuns, readFollowupRunsOfThread } from './runs.ts'

const STATUS_TIMEOUT_MS = 2000

/**
 * Tracks the runs of the open conversation with their follow-ups. A run is the assistant's work on
 * one message. Until it ends, the user can send follow-ups.
 */
export function createFollowupsStore(getOpenChat: () => ChatStore): FollowupPort {
  const lastFollowup = loadUnconfirmedFollowup()
  const { getState, setState, subscribe } = createStore<FollowupState>(() => ({
    ...NO_FOLLOWUPS,
    unconfirmedText: lastFollowup?.text ?? '',
  }))
  const refreshes = createLatestRequestTracker()
  const historyReloader = createHistoryReloader(getOpenChat)
  const getOpenThreadId = () => getOpenChat().getState().threadId
  const runTracker = createFollowupRunTracker(getOpenThreadId, historyReloader.isAnswered)
  /** Whether the service allows follow-ups for this user, according to its last response. */
  let isAllowed = false
  const sender = createFollowupSender(lastFollowup, {
    runTracker,
    getOpenThreadId,
    getState,
    updateState: updateFollowupState,
    mergeRuns: mergeFollowupRunsIntoState,
    refreshRuns: refreshFollowupRuns,
  })

  /** Applies a change, and updates the fields that depend on the open conversation. */
  function updateFollowupState(change: Partial<FollowupState> = {}) {
    const changedState = { ...getState(), ...change }
    if (!canUseFollowups(getOpenChat())) isAllowed = false
    const nextState = {
      ...changedState,
      enabled: isAllowed,
      isActive: changedState.runs.some(runTracker.canAcceptFollowups),
    }
    if (!shallow(nextState, getState())) setState(nextState)
  }

  function mergeFollowupRunsIntoState(runs: unknown) {
    const listedRuns = readFollowupRunsOfThread(runs, getOpenThreadId())
    sender.markFollowupDeliveredIfListed(listedRuns)
    updateFollowupState({ runs: mergeFollowupRuns(getState().runs, listedRuns) })
  }

  const reloadHistoryIfNeeded = () => {
    if (getState().enabled) void historyReloader.reloadIfNeeded(getState().runs)
  }

  async function refreshFollowupRuns() {
    const isNewest = refreshes.start()
    try {
      const { enabled, runs } = await loadRuns(getOpenThreadId())
      if (!isNewest()) return
      isAllowed = enabled === true
      mergeFollowupRunsIntoState(runs)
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

    start(runId, threadId) {
      if (!getState().enabled) return false
      runTracker.recordSentMessage(runId, threadId)
      updateFollowupState({ error: '' })
      return true
    },

    onMessageAccepted: () => {
      if (isRunUpdateExpected()) void refreshFollowupRuns()
    },

    send: sender.send,
    resendUnconfirmedFollowup: sender.resendUnconfirmedFollowup,
    discardUnconfirmedFollowup: sender.discardUnconfirmedFollowup,

    takeDeliveredText() {
      const { deliveredText } = getState()
      if (deliveredText) updateFollowupState({ deliveredText: '' })
      return deliveredText
    },

    async change(run, item, text) {
      try {
        await changeOrRemoveFollowup(run, item, text)
        updateFollowupState({ error: '' })
        return true
      } catch (error) {
        updateFollowupState({ error: getErrorMessage(error) })
        return false
      } finally {
        await refreshFollowupRuns()
      }
    },

    stop() {
      const { enabled, runs } = getState()
      const runId = runTracker.getCurrentRunId(runs)
      if (!enabled || !runId) return
      runTracker.setStopped(runId, true)
      updateFollowupState()
      stopFollowupRun(runId)
        .catch(() => {
          runTracker.setStopped(runId, false)
          updateFollowupState({ error: NOT_STOPPED })
        })
        .finally(() => void refreshFollowupRuns())
    },

    async getRunStatus(runId) {
      if (!getState().enabled) return null
      await Promise.race([refreshFollowupRuns(), pause(STATUS_TIMEOUT_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    hydrate(threadId, runsInHistory) {
      if (threadId !== getOpenThreadId() || !canUseFollowups(getOpenChat())) return
      const { runs } = getState()
      const listedRuns = readFollowupRunsOfThread(runsInHistory, threadId)
      const isNew = ({ run_id }: FollowupRun) => !runs.some((run) => run.run_id === run_id)
      // If the service lists any runs, follow-ups are allowed. Without this line, they would stay
      // disabled if the first request for the list had failed, because it isn't repeated.
      isAllowed ||= listedRuns.length > 0
      historyReloader.recordStatuses(listedRuns)
      sender.markFollowupDeliveredIfListed(listedRuns)
      updateFollowupState({ runs: mergeFollowupRuns(runs, listedRuns.filter(isNew)) })
    },

    dismissError: () => updateFollowupState({ error: '' }),

    startAutoRefresh() {
      const chat = getOpenChat()
      const { threads } = chat
      const refreshWhenSendingEnds = () => () => void refreshFollowupRuns()
      const cleanups = [
        chat.subscribe(() => updateFollowupState()),
        threads.subscribe(() => updateFollowupState()),
        restartOnValueChange(
          [chat, threads],
          () => (canUseFollowups(chat) ? (getOpenThreadId() ?? 'new') : null),
          startPollingFollowupRuns,
        ),
        // Refresh the list of runs when an answer is complete, because most runs end with their
        // answer.
        restartOnValueChange(
          [chat],
          () => (chat.getState().isSending ? 'sending' : null),
          refreshWhenSendingEnds,
        ),
        chat.subscribe(reloadHistoryIfNeeded),
      ]
      return () => {
        for (const stop of cleanups) stop()
      }
    },
  }

  /**
   * Polls the status of the follow-ups in the open conversation. Returns a function that stops
   * polling, to call when another conversation is opened.
   */
  function startPollingFollowupRuns() {
    const stop = startRunPolling({
      refresh: refreshFollowupRuns,
      isUpdateExpected: isRunUpdateExpected,
    })
    return () => {
      stop()
      refreshes.invalidate()
      updateFollowupState({ runs: [], error: '' })
    }
  }
}

const NOT_STOPPED =
  'The server did not confirm Stop. An action already sent may still finish. Retry Stop or check the conversation before repeating it.'

/**
 * Whether the user can send follow-ups in this conversation. In shared conversations, people can't
 * add to each other's requests.
 */
function canUseFollowups(chat: ChatStore): boolean {
  const { project, filing } = chat.getState()
  const thread = findOpenThread(chat)
  const isOnlyUser =
    !project && !filing.projectId && !isSharedThread(thread) && thread?.is_owner !== false
  return isOnlyUser && Number(session().user?.id) > 0
}

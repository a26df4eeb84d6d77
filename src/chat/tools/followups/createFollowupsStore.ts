import { shallow } from 'zustand/shallow'
import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { pause } from '../../../lib/pause.ts'
import { createUuid } from '../../../lib/ids.ts'
import { RequestError } from '../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { session } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupState, FollowupPort } from '../../engine/ports.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { isSharedThread } from '../../engine/threads/threads.ts'
import { createFollowupTarget } from './createFollowupTarget.ts'
import { createHistoryReloader } from './createHistoryReloader.ts'
import { startRunPolling } from './startRunPolling.ts'
import { storeOrRemoveUnconfirmedFollowup, loadUnconfirmedFollowup } from './unconfirmedAddition.ts'
import {
  changeOrRemoveFollowup,
  loadRuns,
  postFollowup,
  stopFollowupRun,
  type Followup,
} from './requests.ts'
import { isFollowupRunning, mergeFollowupRuns, readFollowupRunsOfThread } from './runs.ts'

const MAX_FOLLOWUP_LENGTH = 5000
const STATUS_TIMEOUT_MS = 2000

/** What the service did with a follow-up. Unknown if its response was lost. */
type Outcome = 'accepted' | 'rejected' | 'unknown'

/**
 * Sends follow-ups to the open conversation's requests, and tracks which requests accept them. A
 * "run" is the assistant's work on one request, and ends with the answer.
 */
export function createFollowupsStore(getOpenChat: () => ChatStore): FollowupPort {
  /**
   * A follow-up that was sent, but has no response yet, so it's unknown whether the service has
   * received it. Only a response or the list of requests can confirm that.
   */
  let unconfirmedFollowup: Followup | null = loadUnconfirmedFollowup()
  const { getState, setState, subscribe } = createStore<FollowupState>(() => ({
    ...NO_FOLLOWUPS,
    unconfirmedText: unconfirmedFollowup?.text ?? '',
  }))
  const refreshes = createLatestRequestTracker()
  const historyReloader = createHistoryReloader(getOpenChat)
  const getOpenThreadId = () => getOpenChat().getState().threadId
  const target = createFollowupTarget(getOpenThreadId, historyReloader.isAnswered)
  /** Whether the service allows follow-ups for this user, according to its last response. */
  let isAllowed = false
  /** Outcome of the last follow-up, which may still be pending. */
  let lastOutcome: Promise<Outcome> = Promise.resolve('unknown')

  /** Applies a change, and updates the fields that depend on the open conversation. */
  function updateFollowupState(change: Partial<FollowupState> = {}) {
    const merged = { ...getState(), ...change }
    isAllowed &&= canUseFollowups(getOpenChat())
    const next = {
      ...merged,
      enabled: isAllowed,
      isActive: merged.runs.some(target.canAcceptFollowups),
    }
    if (!shallow(next, getState())) setState(next)
  }

  const showError = (error: string) => updateFollowupState({ error })

  const mergeFollowupRunsIntoState = (runs: unknown) => {
    const listedRuns = readFollowupRunsOfThread(runs, getOpenThreadId())
    markFollowupDeliveredIfListed(listedRuns)
    updateFollowupState({ runs: mergeFollowupRuns(getState().runs, listedRuns) })
  }

  function setUnconfirmedFollowup(followup: Followup | null, change: Partial<FollowupState> = {}) {
    unconfirmedFollowup = followup
    storeOrRemoveUnconfirmedFollowup(followup)
    updateFollowupState({ unconfirmedText: followup?.text ?? '', ...change })
  }

  const isFollowupListed = (followup: Followup, runs: readonly FollowupRun[]) =>
    runs.some(({ items }) => items.some(({ client_id }) => client_id === followup.client_id))

  function markFollowupDeliveredIfListed(runs: readonly FollowupRun[]) {
    if (unconfirmedFollowup && isFollowupListed(unconfirmedFollowup, runs))
      setUnconfirmedFollowup(null, {
        deliveredText: unconfirmedFollowup.text,
        isPosting: false,
        error: '',
      })
  }

  function startFollowupDelivery(followup: Followup): Promise<Outcome> {
    lastOutcome = deliverFollowup(followup)
    return lastOutcome
  }

  async function deliverFollowup(followup: Followup): Promise<Outcome> {
    const threadId = getOpenThreadId()
    setUnconfirmedFollowup(followup, { isPosting: true, error: '' })
    try {
      const { runs } = await postFollowup(followup)
      if (unconfirmedFollowup === followup)
        setUnconfirmedFollowup(null, { deliveredText: followup.text })
      if (threadId === getOpenThreadId()) mergeFollowupRunsIntoState(runs)
      void refreshFollowupRuns()
      return 'accepted'
    } catch (error) {
      // Ignore the error if the list of requests has confirmed the follow-up in the meantime, or if
      // the user has discarded it.
      if (unconfirmedFollowup !== followup)
        return isFollowupListed(followup, getState().runs) ? 'accepted' : 'unknown'
      const isRejected = isPermanentRejection(error)
      if (isRejected) setUnconfirmedFollowup(null)
      showError(isRunNotRegisteredYet(error, followup) ? TOO_EARLY : getErrorMessage(error))
      return isRejected ? 'rejected' : 'unknown'
    } finally {
      // If the list of requests has confirmed this follow-up before its own response arrived, the
      // user may already have sent the next one. `isPosting` then belongs to that one.
      if (!unconfirmedFollowup || unconfirmedFollowup === followup)
        updateFollowupState({ isPosting: false })
    }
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
      // Ignore the error, and keep the known requests until the list can be loaded again.
    }
  }

  /**
   * Whether the service rejected the follow-up because it doesn't know the message yet to which the
   * follow-up belongs.
   */
  const isRunNotRegisteredYet = (error: unknown, { run_id }: Followup) =>
    error instanceof RequestError &&
    error.status === 404 &&
    run_id === target.getUnlistedLocalRunId(getState().runs)

  /** Whether to keep polling, because a request is starting or running. */
  function isRunUpdateExpected(): boolean {
    const { enabled, runs } = getState()
    return enabled && (target.getUnlistedLocalRunId(runs) !== null || runs.some(isFollowupRunning))
  }

  return {
    getState,
    subscribe,
    enabled: () => getState().enabled,

    start(runId, threadId) {
      if (!getState().enabled) return false
      target.recordSentMessage(runId, threadId)
      updateFollowupState({ error: '' })
      return true
    },

    onMessageAccepted: () => {
      if (isRunUpdateExpected()) void refreshFollowupRuns()
    },

    async send(text) {
      const { enabled, isPosting, runs } = getState()
      if (!enabled || isPosting) return false
      const run_id = target.getCurrentRunId(runs)
      if (!run_id) {
        showError(TOO_EARLY)
        return false
      }
      if (text.length > MAX_FOLLOWUP_LENGTH) {
        showError(TOO_LONG)
        return false
      }
      const isRepeated = unconfirmedFollowup?.run_id === run_id && unconfirmedFollowup.text === text
      const client_id = isRepeated ? unconfirmedFollowup!.client_id : createUuid()
      return (await startFollowupDelivery({ run_id, client_id, text })) === 'accepted'
    },

    async resendUnconfirmedFollowup() {
      if (!unconfirmedFollowup) return true
      const { isPosting } = getState()
      const outcome = await (isPosting ? lastOutcome : startFollowupDelivery(unconfirmedFollowup))
      if (outcome === 'unknown') return false
      if (outcome === 'rejected') updateFollowupState({ error: '' })
      // Check whether the assistant is still working on the request. If not, the user's next text
      // is sent as a new message instead of a follow-up.
      await refreshFollowupRuns()
      return true
    },

    discardUnconfirmedFollowup: () => setUnconfirmedFollowup(null),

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
        showError(getErrorMessage(error))
        return false
      } finally {
        await refreshFollowupRuns()
      }
    },

    stop() {
      const { enabled, runs } = getState()
      const runId = target.getCurrentRunId(runs)
      if (!enabled || !runId) return
      target.setStopped(runId, true)
      updateFollowupState()
      stopFollowupRun(runId)
        .catch(() => {
          target.setStopped(runId, false)
          showError(NOT_STOPPED)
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
      // If the service lists any requests, follow-ups are allowed. Without this line, they would
      // stay disabled if the first request for the list had failed, because it isn't repeated.
      isAllowed ||= listedRuns.length > 0
      historyReloader.recordStatuses(listedRuns)
      markFollowupDeliveredIfListed(listedRuns)
      updateFollowupState({ runs: mergeFollowupRuns(runs, listedRuns.filter(isNew)) })
    },

    dismissError: () => updateFollowupState({ error: '' }),

    startAutoRefresh() {
      const chat = getOpenChat()
      const { threads } = chat
      const cleanups = [
        chat.subscribe(() => updateFollowupState()),
        threads.subscribe(() => updateFollowupState()),
        restartOnValueChange(
          [chat, threads],
          () => (canUseFollowups(chat) ? (getOpenThreadId() ?? 'new') : null),
          startPollingFollowupRuns,
        ),
        // Refresh the list of requests when an answer is complete, because most requests end with
        // their answer.
        restartOnValueChange(
          [chat],
          () => (chat.getState().isSending ? 'sending' : null),
          () => () => void refreshFollowupRuns(),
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

const TOO_EARLY = 'Wait for the current request to start, then send your addition again.'
const TOO_LONG =
  'Keep each addition under 5,000 characters. Longer material can be sent after this response.'
const NOT_STOPPED =
  'The server did not confirm Stop. An action already sent may still finish. Retry Stop or check the conversation before repeating it.'

/**
 * Whether the service has rejected the follow-up. False if it didn't respond properly or asked for
 * a sign-in.
 */
const isPermanentRejection = (error: unknown): boolean =>
  error instanceof RequestError &&
  !isRequestOutcomeUnknown(error) &&
  ![401, 408, 419, 429].includes(error.status)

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

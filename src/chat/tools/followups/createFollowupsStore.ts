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
import {
  getNonRemovedFollowups,
  isFollowupRunning,
  mergeFollowupRuns,
  readFollowupRunsOfThread,
} from './runs.ts'

const MAX_FOLLOWUP_LENGTH = 5000
const START_TIMEOUT_MS = 20 * 60_000
const STATUS_TIMEOUT_MS = 2000

/** Whether the service has accepted a follow-up. Null if that's unknown. */
type Outcome = 'taken' | 'refused' | null

/**
 * Tracks which requests of the open conversation accept follow-ups, and sends follow-ups to them.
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
  /** Whether the service allows follow-ups for this user, according to its last response. */
  let isAllowed = false
  /** Outcome of sending the last follow-up. */
  let lastPost: Promise<Outcome> = Promise.resolve(null)
  /** Run ID, conversation and start time of the last message that was sent from this device. */
  let localRun: { runId: string; threadId: number; startedAt: number } | null = null
  /** Requests that the user has stopped. The service may still list them as running. */
  const stopped = new Set<string>()

  const getOpenThreadId = () => getOpenChat().getState().threadId
  /**
   * Whether a request accepts follow-ups. If its complete answer is already displayed and it has no
   * follow-ups, it doesn't, even though the service may still list it as running for a moment.
   */
  const canAcceptFollowups = (run: FollowupRun) =>
    isFollowupRunning(run) &&
    !stopped.has(run.run_id) &&
    (getNonRemovedFollowups(run).length > 0 || !historyReloader.isAnswered(run.run_id))

  /** Applies a change, and updates the fields that depend on the open conversation. */
  function updateFollowupState(change: Partial<FollowupState> = {}) {
    const merged = { ...getState(), ...change }
    isAllowed &&= canUseFollowups(getOpenChat())
    const next = { ...merged, enabled: isAllowed, isActive: merged.runs.some(canAcceptFollowups) }
    if (!shallow(next, getState())) setState(next)
  }

  const mergeFollowupRunsIntoState = (runs: unknown) => {
    const found = readFollowupRunsOfThread(runs, getOpenThreadId())
    markFollowupDeliveredIfListed(found)
    updateFollowupState({ runs: mergeFollowupRuns(getState().runs, found) })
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

  const startFollowupDelivery = (followup: Followup) => (lastPost = deliverFollowup(followup))

  async function deliverFollowup(followup: Followup): Promise<Outcome> {
    const threadId = getOpenThreadId()
    setUnconfirmedFollowup(followup, { isPosting: true, error: '' })
    try {
      const { runs } = await postFollowup(followup)
      if (unconfirmedFollowup === followup)
        setUnconfirmedFollowup(null, { deliveredText: followup.text })
      if (threadId === getOpenThreadId()) mergeFollowupRunsIntoState(runs)
      void refreshFollowupRuns()
      return 'taken'
    } catch (error) {
      // Ignore the error if the list of requests has confirmed the follow-up in the meantime, or if
      // the user has discarded it.
      if (unconfirmedFollowup !== followup)
        return isFollowupListed(followup, getState().runs) ? 'taken' : null
      const isRefused = isPermanentRejection(error)
      if (isRefused) setUnconfirmedFollowup(null)
      showErrorAndReturnFalse(
        isRunNotRegisteredYet(error, followup) ? TOO_EARLY : getErrorMessage(error),
      )
      return isRefused ? 'refused' : null
    } finally {
      if (!unconfirmedFollowup || unconfirmedFollowup === followup)
        updateFollowupState({ isPosting: false })
    }
  }

  const showErrorAndReturnFalse = (error: string) => {
    updateFollowupState({ error })
    return false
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
   * Returns the request ID of the last message that was sent from this device, as long as the
   * service neither lists nor has answered that request. Gives up after 20 minutes and returns
   * null.
   */
  function getUnlistedLocalRunId(): string | null {
    if (
      !localRun ||
      localRun.threadId !== getOpenThreadId() ||
      historyReloader.isAnswered(localRun.runId)
    )
      return null
    const isListed = getState().runs.some(({ run_id }) => run_id === localRun?.runId)
    return isListed || Date.now() - localRun.startedAt > START_TIMEOUT_MS ? null : localRun.runId
  }
  /**
   * Whether the service rejected the follow-up because it doesn't know the message yet to which the
   * follow-up belongs.
   */
  const isRunNotRegisteredYet = (error: unknown, { run_id }: Followup) =>
    error instanceof RequestError && error.status === 404 && run_id === getUnlistedLocalRunId()
  const getCurrentRunId = () =>
    getState().runs.find(canAcceptFollowups)?.run_id ?? getUnlistedLocalRunId()

  /** Whether to keep polling, because a request is starting or running. */
  const isRunUpdateExpected = () =>
    getState().enabled &&
    (getUnlistedLocalRunId() !== null || getState().runs.some(isFollowupRunning))

  return {
    getState,
    subscribe,
    enabled: () => getState().enabled,

    start(runId, threadId) {
      if (!getState().enabled) return false
      localRun = { runId, threadId, startedAt: Date.now() }
      updateFollowupState({ error: '' })
      return true
    },

    onMessageAccepted: () => {
      if (isRunUpdateExpected()) void refreshFollowupRuns()
    },

    async send(text) {
      const { enabled, isPosting } = getState()
      if (!enabled || isPosting) return false
      const run_id = getCurrentRunId()
      if (!run_id) return showErrorAndReturnFalse(TOO_EARLY)
      if (text.length > MAX_FOLLOWUP_LENGTH) return showErrorAndReturnFalse(TOO_LONG)
      const isRepeated = unconfirmedFollowup?.run_id === run_id && unconfirmedFollowup.text === text
      const client_id = isRepeated ? unconfirmedFollowup!.client_id : createUuid()
      return (await startFollowupDelivery({ run_id, client_id, text })) === 'taken'
    },

    async resendUnconfirmedFollowup() {
      if (!unconfirmedFollowup) return true
      const outcome = await (getState().isPosting
        ? lastPost
        : startFollowupDelivery(unconfirmedFollowup))
      if (!outcome) return false
      if (outcome === 'refused') updateFollowupState({ error: '' })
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
        return showErrorAndReturnFalse(getErrorMessage(error))
      } finally {
        await refreshFollowupRuns()
      }
    },

    stop() {
      const runId = getCurrentRunId()
      if (!getState().enabled || !runId) return
      stopped.add(runId)
      updateFollowupState()
      stopFollowupRun(runId)
        .catch(() => {
          stopped.delete(runId)
          showErrorAndReturnFalse(NOT_STOPPED)
        })
        .finally(() => void refreshFollowupRuns())
    },

    async getRunStatus(runId) {
      if (!getState().enabled) return null
      await Promise.race([refreshFollowupRuns(), pause(STATUS_TIMEOUT_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    hydrate(threadId, listed) {
      if (threadId !== getOpenThreadId() || !canUseFollowups(getOpenChat())) return
      const { runs } = getState()
      const found = readFollowupRunsOfThread(listed, threadId)
      const isNew = ({ run_id }: FollowupRun) => !runs.some((run) => run.run_id === run_id)
      // If the service lists any requests, follow-ups are allowed. Without this line, they would
      // stay disabled if the first request for the list had failed, because it isn't repeated.
      isAllowed ||= found.length > 0
      historyReloader.recordStatuses(found)
      markFollowupDeliveredIfListed(found)
      updateFollowupState({ runs: mergeFollowupRuns(runs, found.filter(isNew)) })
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
          () => (chat.getState().isSending ? 1 : null),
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

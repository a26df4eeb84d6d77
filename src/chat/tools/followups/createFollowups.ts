import { shallow } from 'zustand/shallow'
import { createStore } from 'zustand/vanilla'
import { createRequestSequence } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { pause } from '../../../lib/pause.ts'
import { uuid } from '../../../lib/ids.ts'
import { RequestError } from '../../../lib/http.ts'
import { isOutcomeUnknown } from '../../../lib/retryIds.ts'
import { session } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { runForCurrentValue } from '../../../lib/runForCurrentValue.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupState, FollowupPort } from '../../engine/ports.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { isShared } from '../../engine/threads/threads.ts'
import { createHistoryReloader } from './createHistoryReloader.ts'
import { startRunPolling } from './startRunPolling.ts'
import { storeUnconfirmedAddition, loadUnconfirmedAddition } from './unconfirmedAddition.ts'
import { changeAddition, loadRuns, postAddition, stopRun, type Addition } from './requests.ts'
import { getAdditions, isRunning, mergeFollowupRuns, readRuns } from './runs.ts'

const MAX_ADDITION_LENGTH = 5000
const START_TIMEOUT_MS = 20 * 60_000
const STATUS_TIMEOUT_MS = 2000

/** Null while the result is unknown. */
type Outcome = 'taken' | 'refused' | null

/** Knows which requests of the open conversation accept additions, and sends additions to them. */
export function createFollowups(getOpenChat: () => ChatStore): FollowupPort {
  /**
   * An addition without a response. The service may have received it, which only a response or the
   * list of requests can tell.
   */
  let unconfirmedAddition: Addition | null = loadUnconfirmedAddition()
  const { getState, setState, subscribe } = createStore<FollowupState>(() => ({
    ...NO_FOLLOWUPS,
    unconfirmedText: unconfirmedAddition?.text ?? '',
  }))
  const refreshes = createRequestSequence()
  const historyReloader = createHistoryReloader(getOpenChat)
  /** Whether the service allows additions for this user, according to its last response. */
  let isAllowed = false
  /** Result of the last addition. */
  let lastPost: Promise<Outcome> = Promise.resolve(null)
  /** The last message that was sent from this device. */
  let localRun: { runId: string; threadId: number; startedAt: number } | null = null
  /** Requests that the user has stopped. The service may still list them as running. */
  const stopped = new Set<string>()

  const getOpenThreadId = () => getOpenChat().getState().threadId
  /**
   * Whether a request accepts additions. The service may list it as running for a moment after its
   * answer is complete here.
   */
  const canAcceptAdditions = (run: FollowupRun) =>
    isRunning(run) &&
    !stopped.has(run.run_id) &&
    (getAdditions(run).length > 0 || !historyReloader.isAnswered(run.run_id))

  /** Applies a change, and updates the fields that depend on the open conversation. */
  function updateState(change: Partial<FollowupState> = {}) {
    const merged = { ...getState(), ...change }
    isAllowed &&= canUseAdditions(getOpenChat())
    const next = { ...merged, enabled: isAllowed, isActive: merged.runs.some(canAcceptAdditions) }
    if (!shallow(next, getState())) setState(next)
  }

  const mergeRuns = (runs: unknown) => {
    const found = readRuns(runs, getOpenThreadId())
    markDelivered(found)
    updateState({ runs: mergeFollowupRuns(getState().runs, found) })
  }

  function setUnconfirmedAddition(addition: Addition | null, change: Partial<FollowupState> = {}) {
    unconfirmedAddition = addition
    storeUnconfirmedAddition(addition)
    updateState({ unconfirmedText: addition?.text ?? '', ...change })
  }

  const isListed = (addition: Addition, runs: readonly FollowupRun[]) =>
    runs.some(({ items }) => items.some(({ client_id }) => client_id === addition.client_id))

  function markDelivered(runs: readonly FollowupRun[]) {
    if (unconfirmedAddition && isListed(unconfirmedAddition, runs))
      setUnconfirmedAddition(null, {
        deliveredText: unconfirmedAddition.text,
        isPosting: false,
        error: '',
      })
  }

  const post = (addition: Addition) => (lastPost = deliverAddition(addition))

  async function deliverAddition(addition: Addition): Promise<Outcome> {
    const threadId = getOpenThreadId()
    setUnconfirmedAddition(addition, { isPosting: true, error: '' })
    try {
      const { runs } = await postAddition(addition)
      if (unconfirmedAddition === addition)
        setUnconfirmedAddition(null, { deliveredText: addition.text })
      if (threadId === getOpenThreadId()) mergeRuns(runs)
      void refresh()
      return 'taken'
    } catch (error) {
      // The list of requests has arrived before this response, or the user has discarded the
      // addition.
      if (unconfirmedAddition !== addition)
        return isListed(addition, getState().runs) ? 'taken' : null
      const isRefused = isRejection(error)
      if (isRefused) setUnconfirmedAddition(null)
      failWith(isTooEarly(error, addition) ? TOO_EARLY : getErrorMessage(error))
      return isRefused ? 'refused' : null
    } finally {
      if (!unconfirmedAddition || unconfirmedAddition === addition)
        updateState({ isPosting: false })
    }
  }

  const failWith = (error: string) => {
    updateState({ error })
    return false
  }

  const reloadIfNeeded = () => {
    if (getState().enabled) void historyReloader.reloadIfNeeded(getState().runs)
  }

  async function refresh() {
    const isNewest = refreshes.start()
    try {
      const { enabled, runs } = await loadRuns(getOpenThreadId())
      if (!isNewest()) return
      isAllowed = enabled === true
      mergeRuns(runs)
      reloadIfNeeded()
    } catch {
      // Keep the known state until a request succeeds.
    }
  }

  /** Returns the ID of this device's last message if the service hasn't listed it yet. */
  function getStartingRunId(): string | null {
    if (
      !localRun ||
      localRun.threadId !== getOpenThreadId() ||
      historyReloader.isAnswered(localRun.runId)
    )
      return null
    const isListed = getState().runs.some(({ run_id }) => run_id === localRun?.runId)
    return isListed || Date.now() - localRun.startedAt > START_TIMEOUT_MS ? null : localRun.runId
  }
  /** Whether the addition arrived before the message that it belongs to. */
  const isTooEarly = (error: unknown, { run_id }: Addition) =>
    error instanceof RequestError && error.status === 404 && run_id === getStartingRunId()
  const getCurrentRunId = () =>
    getState().runs.find(canAcceptAdditions)?.run_id ?? getStartingRunId()

  /** Whether the service is expected to have updates. */
  const isUpdateExpected = () =>
    getState().enabled && (getStartingRunId() !== null || getState().runs.some(isRunning))

  return {
    getState,
    subscribe,
    enabled: () => getState().enabled,

    start(runId, threadId) {
      if (!getState().enabled) return false
      localRun = { runId, threadId, startedAt: Date.now() }
      updateState({ error: '' })
      return true
    },

    onMessageAccepted: () => {
      if (isUpdateExpected()) void refresh()
    },

    async send(text) {
      const { enabled, isPosting } = getState()
      if (!enabled || isPosting) return false
      const run_id = getCurrentRunId()
      if (!run_id) return failWith(TOO_EARLY)
      if (text.length > MAX_ADDITION_LENGTH) return failWith(TOO_LONG)
      const isRepeated = unconfirmedAddition?.run_id === run_id && unconfirmedAddition.text === text
      const client_id = isRepeated ? unconfirmedAddition!.client_id : uuid()
      return (await post({ run_id, client_id, text })) === 'taken'
    },

    async resendUnconfirmedAddition() {
      if (!unconfirmedAddition) return true
      const outcome = await (getState().isPosting ? lastPost : post(unconfirmedAddition))
      if (!outcome) return false
      if (outcome === 'refused') updateState({ error: '' })
      // The request may have ended. The next text is then sent as a message.
      await refresh()
      return true
    },

    discardUnconfirmedAddition: () => setUnconfirmedAddition(null),

    takeDeliveredText() {
      const { deliveredText } = getState()
      if (deliveredText) updateState({ deliveredText: '' })
      return deliveredText
    },

    async change(run, item, text) {
      try {
        await changeAddition(run, item, text)
        updateState({ error: '' })
        return true
      } catch (error) {
        return failWith(getErrorMessage(error))
      } finally {
        await refresh()
      }
    },

    stop() {
      const runId = getCurrentRunId()
      if (!getState().enabled || !runId) return
      stopped.add(runId)
      updateState()
      stopRun(runId)
        .catch(() => {
          stopped.delete(runId)
          failWith(NOT_STOPPED)
        })
        .finally(() => void refresh())
    },

    async getRunStatus(runId) {
      if (!getState().enabled) return null
      await Promise.race([refresh(), pause(STATUS_TIMEOUT_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    hydrate(threadId, listed) {
      if (threadId !== getOpenThreadId() || !canUseAdditions(getOpenChat())) return
      const { runs } = getState()
      const found = readRuns(listed, threadId)
      const isNew = ({ run_id }: FollowupRun) => !runs.some((run) => run.run_id === run_id)
      // The first request for the list may have failed, and nothing would repeat it.
      isAllowed ||= found.length > 0
      historyReloader.recordStatuses(found)
      markDelivered(found)
      updateState({ runs: mergeFollowupRuns(runs, found.filter(isNew)) })
    },

    dismissError: () => updateState({ error: '' }),

    startAutoRefresh() {
      const chat = getOpenChat()
      const { threads } = chat
      const cleanups = [
        chat.subscribe(() => updateState()),
        threads.subscribe(() => updateState()),
        runForCurrentValue(
          [chat, threads],
          () => (canUseAdditions(chat) ? (getOpenThreadId() ?? 'new') : null),
          startPollingRequests,
        ),
        // Refresh the list when an answer is complete, because most requests end with their answer.
        runForCurrentValue(
          [chat],
          () => (chat.getState().isSending ? 1 : null),
          () => () => void refresh(),
        ),
        chat.subscribe(reloadIfNeeded),
      ]
      return () => {
        for (const stop of cleanups) stop()
      }
    },
  }

  /**
   * Polls the requests of a conversation. Returns a function to call when another one is opened.
   */
  function startPollingRequests() {
    const stop = startRunPolling({ refresh, isUpdateExpected })
    return () => {
      stop()
      refreshes.invalidate()
      updateState({ runs: [], error: '' })
    }
  }
}

const TOO_EARLY = 'Wait for the current request to start, then send your addition again.'
const TOO_LONG =
  'Keep each addition under 5,000 characters. Longer material can be sent after this response.'
const NOT_STOPPED =
  'The server did not confirm Stop. An action already sent may still finish. Retry Stop or check the conversation before repeating it.'

/**
 * Whether the service has rejected the addition, and not just failed to respond or asked for a
 * sign-in.
 */
const isRejection = (error: unknown): boolean =>
  error instanceof RequestError &&
  !isOutcomeUnknown(error) &&
  ![401, 408, 419, 429].includes(error.status)

/**
 * Whether the user can add to requests in this conversation. In shared ones, people can't add to
 * each other's requests.
 */
function canUseAdditions(chat: ChatStore): boolean {
  const { project, filing } = chat.getState()
  const thread = findOpenThread(chat)
  const isOnlyUser =
    !project && !filing.projectId && !isShared(thread) && thread?.is_owner !== false
  return isOnlyUser && Number(session().user?.id) > 0
}

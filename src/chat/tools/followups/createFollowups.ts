import { shallow } from 'zustand/shallow'
import { createStore } from 'zustand/vanilla'
import { createLatest } from '../../../lib/latest.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { pause } from '../../../lib/pause.ts'
import { uuid } from '../../../lib/ids.ts'
import { RequestError } from '../../../lib/http.ts'
import { isUnanswered } from '../../../lib/retryIds.ts'
import { session } from '../../../lib/session.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import { whileSame } from '../../../lib/whileSame.ts'
import type { ChatStore } from '../../engine/contract.ts'
import type { FollowupFacts, FollowupPort } from '../../engine/ports.ts'
import { NO_FOLLOWUPS } from '../../engine/defaultPorts.ts'
import type { FollowupRun } from '../../engine/records.ts'
import { isShared } from '../../engine/threads/threads.ts'
import { createEndings } from './endings.ts'
import { followRuns } from './followRuns.ts'
import { keepAddition, keptAddition } from './keptAddition.ts'
import { changeAddition, loadRuns, postAddition, stopRun, type Addition } from './requests.ts'
import { additionsOf, isRunning, mergeFollowupRuns, readRuns } from './runs.ts'

const MAX_ADDITION_LENGTH = 5000
const START_TIMEOUT_MS = 20 * 60_000
const MAX_QUESTION_MS = 2000

/** Null while the result is unknown. */
type Outcome = 'taken' | 'refused' | null

/** Knows which requests of the open conversation accept additions, and sends additions to them. */
export function createFollowups(openChat: () => ChatStore): FollowupPort {
  /**
   * An addition without a response. The service may have received it, which only a response or the
   * list of requests can tell.
   */
  let unanswered: Addition | null = keptAddition()
  const { getState, setState, subscribe } = createStore<FollowupFacts>(() => ({
    ...NO_FOLLOWUPS,
    unanswered: unanswered?.text ?? '',
  }))
  const refreshes = createLatest()
  const endings = createEndings(openChat)
  /** Whether the service allows additions for this user, according to its last response. */
  let isOffered = false
  /** Result of the last addition. */
  let posted: Promise<Outcome> = Promise.resolve(null)
  /** The last message that was sent from this device. */
  let local: { runId: string; threadId: number; startedAt: number } | null = null
  /** Requests that the user has stopped. The service may still list them as running. */
  const stopped = new Set<string>()

  const openThreadId = () => openChat().getState().threadId
  /**
   * Whether a request accepts additions. The service may list it as running for a moment after its
   * answer is complete here.
   */
  const isOpen = (run: FollowupRun) =>
    isRunning(run) &&
    !stopped.has(run.run_id) &&
    (additionsOf(run).length > 0 || !endings.isAnswered(run.run_id))

  /** Much of the state depends on the conversation and is recalculated when that changes. */
  function update(change: Partial<FollowupFacts> = {}) {
    const known = { ...getState(), ...change }
    isOffered &&= isEligible(openChat())
    const next = { ...known, enabled: isOffered, isActive: known.runs.some(isOpen) }
    if (!shallow(next, getState())) setState(next)
  }

  const merge = (runs: unknown) => {
    const found = readRuns(runs, openThreadId())
    noteDelivery(found)
    update({ runs: mergeFollowupRuns(getState().runs, found) })
  }

  function setUnanswered(addition: Addition | null, change: Partial<FollowupFacts> = {}) {
    unanswered = addition
    keepAddition(addition)
    update({ unanswered: addition?.text ?? '', ...change })
  }

  const isListed = (addition: Addition, runs: readonly FollowupRun[]) =>
    runs.some(({ items }) => items.some(({ client_id }) => client_id === addition.client_id))

  function noteDelivery(runs: readonly FollowupRun[]) {
    if (unanswered && isListed(unanswered, runs))
      setUnanswered(null, { delivered: unanswered.text, isPosting: false, error: '' })
  }

  const post = (addition: Addition) => (posted = deliver(addition))

  async function deliver(addition: Addition): Promise<Outcome> {
    const threadId = openThreadId()
    setUnanswered(addition, { isPosting: true, error: '' })
    try {
      const { runs } = await postAddition(addition)
      if (unanswered === addition) setUnanswered(null, { delivered: addition.text })
      if (threadId === openThreadId()) merge(runs)
      void refresh()
      return 'taken'
    } catch (error) {
      // The list of requests has arrived before this response, or the user has discarded the
      // addition.
      if (unanswered !== addition) return isListed(addition, getState().runs) ? 'taken' : null
      const isRefused = isRefusal(error)
      if (isRefused) setUnanswered(null)
      refuse(hasYetToStart(error, addition) ? TOO_EARLY : messageOf(error))
      return isRefused ? 'refused' : null
    } finally {
      if (!unanswered || unanswered === addition) update({ isPosting: false })
    }
  }

  const refuse = (error: string) => {
    update({ error })
    return false
  }

  const readEndings = () => void (getState().enabled && endings.read(getState().runs))

  async function refresh() {
    const isNewest = refreshes.start()
    try {
      const { enabled, runs } = await loadRuns(openThreadId())
      if (!isNewest()) return
      isOffered = enabled === true
      merge(runs)
      readEndings()
    } catch {
      // Keep the known state until a request succeeds.
    }
  }

  /** Returns the ID of this device's last message if the service hasn't listed it yet. */
  function startingRun(): string | null {
    if (!local || local.threadId !== openThreadId() || endings.isAnswered(local.runId)) return null
    const isListed = getState().runs.some(({ run_id }) => run_id === local?.runId)
    return isListed || Date.now() - local.startedAt > START_TIMEOUT_MS ? null : local.runId
  }
  /** Whether the addition arrived before the message that it belongs to. */
  const hasYetToStart = (error: unknown, { run_id }: Addition) =>
    error instanceof RequestError && error.status === 404 && run_id === startingRun()
  const currentRun = () => getState().runs.find(isOpen)?.run_id ?? startingRun()

  /** Whether the service is expected to have updates. */
  const isAwaited = () =>
    getState().enabled && (startingRun() !== null || getState().runs.some(isRunning))

  return {
    getState,
    subscribe,
    enabled: () => getState().enabled,

    start(runId, threadId) {
      if (!getState().enabled) return false
      local = { runId, threadId, startedAt: Date.now() }
      update({ error: '' })
      return true
    },

    messageTaken: () => void (isAwaited() && refresh()),

    async send(text) {
      const { enabled, isPosting } = getState()
      if (!enabled || isPosting) return false
      const run_id = currentRun()
      if (!run_id) return refuse(TOO_EARLY)
      if (text.length > MAX_ADDITION_LENGTH) return refuse(TOO_LONG)
      const isRepeated = unanswered?.run_id === run_id && unanswered.text === text
      const client_id = isRepeated ? unanswered!.client_id : uuid()
      return (await post({ run_id, client_id, text })) === 'taken'
    },

    async resendUnanswered() {
      if (!unanswered) return true
      const outcome = await (getState().isPosting ? posted : post(unanswered))
      if (!outcome) return false
      if (outcome === 'refused') update({ error: '' })
      // The request may have ended. The next text is then sent as a message.
      await refresh()
      return true
    },

    forgetUnanswered: () => setUnanswered(null),

    takeDelivered() {
      const { delivered } = getState()
      if (delivered) update({ delivered: '' })
      return delivered
    },

    async change(run, item, text) {
      try {
        await changeAddition(run, item, text)
        update({ error: '' })
        return true
      } catch (error) {
        return refuse(messageOf(error))
      } finally {
        await refresh()
      }
    },

    stop() {
      const runId = currentRun()
      if (!getState().enabled || !runId) return
      stopped.add(runId)
      update()
      stopRun(runId)
        .catch(() => {
          stopped.delete(runId)
          refuse(NOT_STOPPED)
        })
        .finally(() => void refresh())
    },

    async statusOf(runId) {
      if (!getState().enabled) return null
      await Promise.race([refresh(), pause(MAX_QUESTION_MS)])
      return getState().runs.find(({ run_id }) => run_id === runId)?.status ?? null
    },

    hydrate(threadId, listed) {
      if (threadId !== openThreadId() || !isEligible(openChat())) return
      const { runs } = getState()
      const found = readRuns(listed, threadId)
      const isNew = ({ run_id }: FollowupRun) => !runs.some((run) => run.run_id === run_id)
      // The first request for the list may have failed, and nothing would repeat it.
      isOffered ||= found.length > 0
      endings.note(found)
      noteDelivery(found)
      update({ runs: mergeFollowupRuns(runs, found.filter(isNew)) })
    },

    dismissError: () => update({ error: '' }),

    keepCurrent() {
      const chat = openChat()
      const { threads } = chat
      const stops = [
        chat.subscribe(() => update()),
        threads.subscribe(() => update()),
        whileSame(
          [chat, threads],
          () => (isEligible(chat) ? (openThreadId() ?? 'new') : null),
          follow,
        ),
        // Most requests end when their answer does.
        whileSame(
          [chat],
          () => (chat.getState().isSending ? 1 : null),
          () => () => void refresh(),
        ),
        chat.subscribe(readEndings),
      ]
      return () => {
        for (const stop of stops) stop()
      }
    },
  }

  /** Runs from the opening of a conversation until the next one is opened. */
  function follow() {
    const stop = followRuns({ refresh, isAwaited })
    return () => {
      stop()
      refreshes.invalidate()
      update({ runs: [], error: '' })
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
const isRefusal = (error: unknown): boolean =>
  error instanceof RequestError &&
  !isUnanswered(error) &&
  ![401, 408, 419, 429].includes(error.status)

/** In shared conversations, people can't add to each other's requests. */
function isEligible(chat: ChatStore): boolean {
  const { project, filing } = chat.getState()
  const thread = findOpenThread(chat)
  const isAlone = !project && !filing.projectId && !isShared(thread) && thread?.is_owner !== false
  return isAlone && Number(session().user?.id) > 0
}

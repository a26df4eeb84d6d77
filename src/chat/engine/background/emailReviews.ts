import { onAppEvent } from '../../../lib/events.ts'
import { RequestError } from '../../../lib/http.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { getSession } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { sendRequest } from '../service.ts'
import { getLoadedThreadVisitKey } from '../findOpenThread.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import { readEmailReviewUpdates } from './readEmailReviewUpdates.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/** Delay until the next request if the service has more results, in milliseconds. */
const MORE_RESULTS_DELAY_MS = 100
/** Delay while an email review is likely to be running. */
const ACTIVE_DELAY_MS = 2000
const IDLE_DELAY_MS = 15_000
/** Delay after a failed request. Doubles with each further one, up to `MAX_DELAY_MS`. */
const FAILED_DELAY_MS = 1000
const MAX_DELAY_MS = 30_000

/** How long a review is likely to be running after the last sign of it, in milliseconds. */
const LIKELY_ACTIVE_MS = 15_000

/** The ID of the last result that was received in each visit to a conversation. */
type LastResultIds = Map<string, number>

/**
 * Polls for the results of email reviews, and adds them to the open conversation. Pauses while the
 * assistant is answering.
 */
export function startEmailReviewPolling(conversation: Conversation): () => void {
  // Kept while the polling is paused, so that it then continues with the next result.
  const lastResultIds: LastResultIds = new Map()
  const getVisitKeyToPoll = () =>
    getSession().user && !conversation.getState().isSending
      ? getLoadedThreadVisitKey(conversation)
      : null
  return restartOnValueChange([conversation], getVisitKeyToPoll, (visitKey) =>
    startPollingInThread(conversation, visitKey, lastResultIds),
  )
}

/**
 * Polls in one conversation, and immediately when an event suggests that there are new results.
 * Returns a function that stops polling.
 */
function startPollingInThread(
  conversation: Conversation,
  visitKey: string,
  lastResultIds: LastResultIds,
): () => void {
  const { getState } = conversation
  /**
   * How the last request has ended. "more" means that the service has more results. While a request
   * is running, it counts as failed, because it may take too long.
   */
  let lastRequest: 'done' | 'more' | 'failed' = 'done'
  /** Until when a review is likely to be running, as a timestamp in milliseconds. */
  let likelyActiveUntil = 0
  let stopPoll = () => {}

  function pollNow() {
    stopPoll()
    stopPoll = pollUntilStopped(loadNewResults, {
      everyMs: getDelayMs,
      maxBackOffMs: MAX_DELAY_MS,
    })
  }

  function getDelayMs() {
    if (lastRequest === 'failed') return FAILED_DELAY_MS
    if (lastRequest === 'more') return MORE_RESULTS_DELAY_MS
    return Date.now() < likelyActiveUntil ? ACTIVE_DELAY_MS : IDLE_DELAY_MS
  }

  async function loadNewResults(signal: AbortSignal) {
    const { threadId } = getState()
    if (!threadId) return
    const lastResultId = lastResultIds.get(visitKey) ?? 0
    lastRequest = 'failed'
    try {
      const response = await sendRequest('/api/email-triage/chat-updates', {
        query: { thread_id: threadId, after_id: lastResultId },
        cache: 'no-store',
        timeoutMs: 15_000,
        signal,
      })
      const updates = readEmailReviewUpdates(response, threadId, lastResultId)
      await appendReceivedMessages(conversation, threadId, updates.messages)
      if (signal.aborted) return
      lastResultIds.set(visitKey, updates.lastResultId)
      if (updates.isActive) likelyActiveUntil = Date.now() + LIKELY_ACTIVE_MS
      lastRequest = updates.hasMore ? 'more' : 'done'
    } catch (error) {
      const hasNoAccess = error instanceof RequestError && [401, 403].includes(error.status)
      if (!hasNoAccess) throw error
      // Further requests would fail, too.
      stopPollingInThread()
    }
  }

  function expectReviewAndPollNow() {
    if (globalThis.document?.hidden) return
    likelyActiveUntil = Date.now() + LIKELY_ACTIVE_MS
    pollNow()
  }

  pollNow()
  const eventCleanups = [
    onAppEvent('quorvin:email-review-started', ({ thread_id }) => {
      if (Number(thread_id) === getState().threadId) expectReviewAndPollNow()
    }),
    onAppEvent('quorvin:email-triage-updated', expectReviewAndPollNow),
    listenToWindow('focus', expectReviewAndPollNow),
    listenToWindow('online', expectReviewAndPollNow),
  ]
  function stopPollingInThread() {
    stopPoll()
    for (const stopListening of eventCleanups) stopListening()
  }
  return stopPollingInThread
}

function listenToWindow(name: 'focus' | 'online', listener: () => void): () => void {
  window.addEventListener(name, listener)
  return () => window.removeEventListener(name, listener)
}

import { onAppEvent } from '../../../lib/events.ts'
import { RequestError } from '../../../lib/http.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { getSession } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { isObjectWithFields, type Fields } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { sendRequest } from '../service.ts'
import { getLoadedThreadVisitKey } from '../findOpenThread.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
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

/** The last review result that was read in a visit to a conversation. */
interface Cursor {
  visitKey: string
  lastResultId: number
}

/**
 * Polls for the results of email reviews, and adds them to the open conversation. Pauses while the
 * assistant is answering.
 */
export function startEmailReviewPolling(conversation: Conversation): () => void {
  let cursor: Cursor = { visitKey: '', lastResultId: 0 }
  const getVisitKeyToPoll = () =>
    getSession().user && !conversation.getState().isSending
      ? getLoadedThreadVisitKey(conversation)
      : null
  return restartOnValueChange([conversation], getVisitKeyToPoll, (visitKey) => {
    // After a pause, continue with the last result.
    if (cursor.visitKey !== visitKey) cursor = { visitKey, lastResultId: 0 }
    return startPollingInThread(conversation, cursor)
  })
}

/**
 * Polls in one conversation, and immediately when an event suggests that there are new results.
 * Returns a function that stops polling.
 */
function startPollingInThread(conversation: Conversation, cursor: Cursor): () => void {
  const { getState } = conversation
  let nextDelayMs = IDLE_DELAY_MS
  /** Until when a review is likely to be running, as a timestamp in milliseconds. */
  let likelyActiveUntil = 0

  async function loadNewResults(signal: AbortSignal) {
    const { threadId } = getState()
    if (!threadId) return
    // Applies if this request fails or takes too long. Otherwise, it's replaced below.
    nextDelayMs = FAILED_DELAY_MS
    try {
      const response = await sendRequest('/api/email-triage/chat-updates', {
        query: { thread_id: threadId, after_id: cursor.lastResultId },
        cache: 'no-store',
        timeoutMs: 15_000,
        signal,
      })
      const updates = readEmailReviewUpdates(response, threadId, cursor.lastResultId)
      await appendReceivedMessages(conversation, threadId, updates.messages)
      if (signal.aborted) return
      cursor.lastResultId = updates.lastResultId
      if (updates.isActive) likelyActiveUntil = Date.now() + LIKELY_ACTIVE_MS
      if (updates.hasMore) nextDelayMs = MORE_RESULTS_DELAY_MS
      else nextDelayMs = Date.now() < likelyActiveUntil ? ACTIVE_DELAY_MS : IDLE_DELAY_MS
    } catch (error) {
      const hasNoAccess = error instanceof RequestError && [401, 403].includes(error.status)
      if (!hasNoAccess) throw error
      // Further requests would fail, too.
      stopPollingInThread()
    }
  }

  const startPoll = () =>
    pollUntilStopped(loadNewResults, { everyMs: () => nextDelayMs, maxBackOffMs: MAX_DELAY_MS })
  let stopPoll = startPoll()

  function expectReviewAndPollNow() {
    if (globalThis.document?.hidden) return
    likelyActiveUntil = Date.now() + LIKELY_ACTIVE_MS
    stopPoll()
    stopPoll = startPoll()
  }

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

/** Reads new review results from a response. Throws an error if any of its messages is invalid. */
function readEmailReviewUpdates(response: Fields, threadId: number, previousResultId: number) {
  const { thread_id, messages, after_id } = response
  const isValid =
    Number(thread_id) === threadId &&
    Array.isArray(messages) &&
    Number.isSafeInteger(after_id) &&
    Number(after_id) >= previousResultId
  if (!isValid) throw new Error('The response is invalid.')
  const parsedMessages = messages.map((message: unknown) =>
    readEmailReviewMessage(message, threadId, Number(after_id)),
  )
  return {
    messages: [...new Map(parsedMessages.map((message) => [message.id, message])).values()],
    lastResultId: Number(after_id),
    isActive: Number(response['active_count']) > 0,
    hasMore: response['has_more'] === true,
  }
}

function readEmailReviewMessage(
  entry: unknown,
  threadId: number,
  maxMessageId: number,
): HistoryMessage {
  const { id, thread_id, role, run_uuid, content, created_at } = isObjectWithFields(entry)
    ? entry
    : {}
  const hasValidId = Number.isSafeInteger(id) && Number(id) > 0 && Number(id) <= maxMessageId
  const areTexts = [run_uuid, content, created_at].every((text) => typeof text === 'string')
  if (!hasValidId || !areTexts || thread_id !== threadId || role !== 'assistant')
    throw new Error('The response is invalid.')
  return {
    id: Number(id),
    role: 'assistant',
    message: String(content),
    created_at: String(created_at),
  }
}

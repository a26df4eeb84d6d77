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
/** Delay that doubles with each failed request, up to `MAX_DELAY_MS`. */
const FAILED_DELAY_MS = 1000
const MAX_DELAY_MS = 30_000

/** How long a review is likely to be running after the last sign of it, in milliseconds. */
const LIKELY_ACTIVE_MS = 15_000

/**
 * Polls for the results of email reviews, and adds them to the open conversation. Pauses while the
 * assistant is answering.
 */
export function startEmailReviewPolling(conversation: Conversation): () => void {
  const { getState } = conversation
  /**
   * `after` is the ID of the last review result that was read. `visit` identifies the visit to the
   * conversation in which it was read.
   */
  let cursor = { visit: '', after: 0 }

  function startPollingInThread(threadVisitKey: string) {
    if (cursor.visit !== threadVisitKey) cursor = { visit: threadVisitKey, after: 0 }
    let likelyActiveUntil = 0
    let delayMs = IDLE_DELAY_MS
    const expectActiveReview = () => {
      likelyActiveUntil = Date.now() + LIKELY_ACTIVE_MS
    }

    const pollForEmailReviewUpdates = async (signal: AbortSignal) => {
      const { threadId } = getState()
      if (!threadId) return
      // Set the delay before the request, because it applies if the request fails.
      delayMs = FAILED_DELAY_MS
      try {
        const response = await sendRequest('/api/email-triage/chat-updates', {
          query: { thread_id: threadId, after_id: cursor.after },
          cache: 'no-store',
          timeoutMs: 15_000,
          signal,
        })
        const updates = readEmailReviewUpdates(response, threadId, cursor.after)
        await appendReceivedMessages(conversation, threadId, updates.messages)
        if (signal.aborted) return
        cursor = { visit: threadVisitKey, after: updates.after }
        if (updates.isActive) expectActiveReview()
        if (updates.hasMore) delayMs = MORE_RESULTS_DELAY_MS
        else delayMs = Date.now() < likelyActiveUntil ? ACTIVE_DELAY_MS : IDLE_DELAY_MS
      } catch (failure) {
        const hasNoAccess = failure instanceof RequestError && [401, 403].includes(failure.status)
        if (!hasNoAccess) throw failure
        // Further requests would fail, too.
        stopEmailReviewPolling()
      }
    }
    const startReviewPoll = () =>
      pollUntilStopped(pollForEmailReviewUpdates, {
        everyMs: () => delayMs,
        maxBackOffMs: MAX_DELAY_MS,
      })
    let stopReviewPoll = startReviewPoll()
    const restartEmailReviewPollIfVisible = () => {
      if (globalThis.document?.hidden) return
      expectActiveReview()
      stopReviewPoll()
      stopReviewPoll = startReviewPoll()
    }
    const cleanups = [
      onAppEvent('quorvin:email-review-started', ({ thread_id }) => {
        if (Number(thread_id) === getState().threadId) restartEmailReviewPollIfVisible()
      }),
      onAppEvent('quorvin:email-triage-updated', restartEmailReviewPollIfVisible),
      listenToWindow('focus', restartEmailReviewPollIfVisible),
      listenToWindow('online', restartEmailReviewPollIfVisible),
    ]
    const stopEmailReviewPolling = () => {
      stopReviewPoll()
      for (const cleanup of cleanups) cleanup()
    }
    return stopEmailReviewPolling
  }

  const getThreadVisitToPoll = () =>
    getSession().user && !getState().isSending ? getLoadedThreadVisitKey(conversation) : null
  return restartOnValueChange([conversation], getThreadVisitToPoll, startPollingInThread)
}

function listenToWindow(name: 'focus' | 'online', listener: () => void): () => void {
  window.addEventListener(name, listener)
  return () => window.removeEventListener(name, listener)
}

/** Reads new review results from a response. Throws an error if any of its messages is invalid. */
function readEmailReviewUpdates(response: Fields, threadId: number, lastId: number) {
  const { thread_id, messages, after_id: after } = response
  const isValid =
    Number(thread_id) === threadId &&
    Array.isArray(messages) &&
    Number.isSafeInteger(after) &&
    Number(after) >= lastId
  if (!isValid) throw new Error('The response belongs to another conversation.')
  const parsedMessages = messages.map((message: unknown) =>
    readEmailReviewMessage(message, threadId, Number(after)),
  )
  return {
    messages: [...new Map(parsedMessages.map((message) => [message.id, message])).values()],
    after: Number(after),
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
    throw new Error('The response contains an invalid message.')
  return {
    id: Number(id),
    role: 'assistant',
    message: String(content),
    created_at: String(created_at),
  }
}

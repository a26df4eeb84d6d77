import { listen } from '../../../lib/events.ts'
import { RequestError } from '../../../lib/http.ts'
import { startPoll } from '../../../lib/poll.ts'
import { session } from '../../../lib/session.ts'
import type { Conversation } from '../conversation.ts'
import { isFields, type Fields } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import { service } from '../service.ts'
import { openVisit } from '../findOpenThread.ts'
import { receiveMessages } from './receiveMessages.ts'
import { whileSame } from '../../../lib/whileSame.ts'

/**
 * Delay until the next request: when more results are available, when a review is active, and
 * otherwise.
 */
const MORE_MS = 100
const ACTIVE_MS = 2000
const IDLE_MS = 15_000
/** How long to expect results after a sign of an active review. */
const LIKELY_MS = 15_000
/** Base delay after an error. It doubles with each further error, up to `MAX_DELAY_MS`. */
const FAILED_MS = 1000
const MAX_DELAY_MS = 30_000

/** Adds the results of email reviews to the open conversation. Pauses during an answer. */
export function deliverEmailReviews(conversation: Conversation): () => void {
  const { getState } = conversation
  /** ID of the last result that was read in the current visit. */
  let read = { visit: '', after: 0 }

  function follow(visit: string) {
    if (read.visit !== visit) read = { visit, after: 0 }
    let likelyUntil = 0
    let wait = IDLE_MS

    const look = async (signal: AbortSignal) => {
      const { threadId } = getState()
      if (!threadId) return
      wait = FAILED_MS
      try {
        const answer = await service('/api/email-triage/chat-updates', {
          query: { thread_id: threadId, after_id: read.after },
          cache: 'no-store',
          timeoutMs: 15_000,
          signal,
        })
        const news = readNews(answer, threadId, read.after)
        await receiveMessages(conversation, threadId, news.messages)
        if (signal.aborted) return
        read = { visit, after: news.after }
        if (news.isActive) likelyUntil = Date.now() + LIKELY_MS
        wait = news.hasMore ? MORE_MS : Date.now() < likelyUntil ? ACTIVE_MS : IDLE_MS
      } catch (failure) {
        // The user has no access to this conversation, so further requests would fail, too.
        if (!(failure instanceof RequestError && [401, 403].includes(failure.status))) throw failure
        stop()
      }
    }
    const begin = () => startPoll(look, { everyMs: () => wait, backOffMs: MAX_DELAY_MS })
    let end = begin()
    const wake = () => {
      if (globalThis.document?.hidden) return
      likelyUntil = Date.now() + LIKELY_MS
      end()
      end = begin()
    }
    const leave = [
      listen('quorvin:email-review-started', ({ thread_id }) => {
        if (Number(thread_id) === getState().threadId) wake()
      }),
      listen('quorvin:email-triage-updated', wake),
      hear('focus', wake),
      hear('online', wake),
    ]
    const stop = () => {
      end()
      for (const stopHearing of leave) stopHearing()
    }
    return stop
  }

  const pick = () => (session().user && !getState().isSending ? openVisit(conversation) : null)
  return whileSame([conversation], pick, follow)
}

function hear(name: 'focus' | 'online', heard: () => void): () => void {
  window.addEventListener(name, heard)
  return () => window.removeEventListener(name, heard)
}

/** Reads a response. A single invalid message invalidates all of them. */
function readNews(answer: Fields, threadId: number, last: number) {
  const { thread_id, messages, after_id: after } = answer
  const isWhole =
    Number(thread_id) === threadId &&
    Array.isArray(messages) &&
    Number.isSafeInteger(after) &&
    Number(after) >= last
  if (!isWhole) throw new Error('The news of another conversation.')
  const read = messages.map((message: unknown) => readMessage(message, threadId, Number(after)))
  return {
    messages: [...new Map(read.map((message) => [message.id, message])).values()],
    after: Number(after),
    isActive: Number(answer['active_count']) > 0,
    hasMore: answer['has_more'] === true,
  }
}

function readMessage(entry: unknown, threadId: number, after: number): HistoryMessage {
  const { id, thread_id, role, run_uuid, content, created_at } = isFields(entry) ? entry : {}
  const isNamed = Number.isSafeInteger(id) && Number(id) > 0 && Number(id) <= after
  const areTexts = [run_uuid, content, created_at].every((text) => typeof text === 'string')
  if (!isNamed || !areTexts || thread_id !== threadId || role !== 'assistant')
    throw new Error('A message that belongs elsewhere.')
  return {
    id: Number(id),
    role: 'assistant',
    message: String(content),
    created_at: String(created_at),
  }
}

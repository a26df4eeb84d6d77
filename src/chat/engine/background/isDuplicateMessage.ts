import { toTextOrEmpty } from '../../../lib/read.ts'
import type { ChatMessage, HistoryMessage } from '../records.ts'

const MAX_DUPLICATE_AGE_MS = 60_000

/**
 * Whether the page already displays a message from the realtime channel. `receivedAt` is when the
 * message arrived, as a timestamp in milliseconds.
 */
export const isDuplicateMessage = (
  message: HistoryMessage,
  shownMessages: readonly ChatMessage[],
  receivedAt: number,
): boolean =>
  shownMessages.some(
    (shown) => isSameMessage(message, shown) || isOwnAnswer(message, shown, receivedAt),
  )

/**
 * The channel may deliver a message twice with different IDs, so this compares the author and the
 * text. Messages that are more than a minute apart don't count as duplicates: people sometimes write
 * the same text again, such as "yes".
 */
const isSameMessage = (message: HistoryMessage, shown: ChatMessage): boolean =>
  shown.role === message.role &&
  shown.content === message.message &&
  (shown.authorId ?? null) === (message.author_id ?? null) &&
  isWithinAMinute(shown.created_at, message.created_at ?? '')

function isWithinAMinute(timeA: string, timeB: string): boolean {
  const distanceMs = Math.abs(Date.parse(timeA) - Date.parse(timeB))
  const isUnknown = Number.isNaN(distanceMs)
  return isUnknown || distanceMs <= MAX_DUPLICATE_AGE_MS
}

/**
 * Whether the message is the answer to this page's own message. The page already displays it, but
 * doesn't know its ID yet. Only the beginning of the text has to match, because the service may have
 * stored more of a stopped answer.
 */
function isOwnAnswer(message: HistoryMessage, shown: ChatMessage, receivedAt: number): boolean {
  const { storedId, workEndedAt } = shown
  const shownText = shown.content.trim()
  return (
    message.role === 'assistant' &&
    storedId === null &&
    workEndedAt !== undefined &&
    receivedAt - workEndedAt < MAX_DUPLICATE_AGE_MS &&
    shownText !== '' &&
    toTextOrEmpty(message.message).trim().startsWith(shownText)
  )
}

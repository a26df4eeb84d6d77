import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { isFailureMessage } from './announcementOf.ts'

/** Keeps track of the conversation's messages, to detect which ones arrive while it is open. */
export interface Arrivals {
  /** IDs of all messages so far. Null until they have loaded. */
  messageIds: ReadonlySet<string> | null
  /** IDs of the assistant's messages that arrived most recently, which screen readers announce. */
  latest: readonly string[]
  /** Whether the history is loading, so that the next messages aren't new. */
  isNextListFromHistory: boolean
}

export const NO_ARRIVALS: Arrivals = {
  messageIds: null,
  latest: [],
  isNextListFromHistory: false,
}

/**
 * Detects messages that have arrived since `previous`, so that screen readers can announce them.
 * Returns `previous` itself if there are none.
 */
export function detectNewMessages(
  previous: Arrivals,
  {
    messages,
    isSending,
    historyLoading,
  }: Pick<ChatState, 'messages' | 'isSending' | 'historyLoading'>,
): Arrivals {
  if (historyLoading) return WAITING_FOR_HISTORY
  // Ignore a streaming answer. It is announced when it's complete.
  if (isSending) return previous
  const messageIds = new Set(messages.map(({ id }) => id))
  const previousIds = previous.messageIds
  if (!previousIds) {
    const latest = getNewMessageInFirstList(messages, previous.isNextListFromHistory)
    return { messageIds, latest, isNextListFromHistory: false }
  }
  const newMessages = messages.filter(({ id }) => !previousIds.has(id))
  if (newMessages.length === 0) return previous
  const latest = newMessages.filter(({ role }) => role === 'assistant').map(({ id }) => id)
  return {
    messageIds,
    latest: latest.length > 0 ? latest : previous.latest,
    isNextListFromHistory: false,
  }
}

/** A constant, so that repeated updates during the loading return the same object. */
const WAITING_FOR_HISTORY: Arrivals = { ...NO_ARRIVALS, isNextListFromHistory: true }

/**
 * Returns the ID of the last message if it is new: an error, or the answer to a question that has
 * just started this conversation. Other messages come from the history.
 */
function getNewMessageInFirstList(
  messages: readonly ChatMessage[],
  isListFromHistory: boolean,
): readonly string[] {
  const lastMessage = messages.at(-1)
  if (lastMessage?.role !== 'assistant') return []
  const isFirstAnswer = !isListFromHistory && lastMessage.locallySubmittedAt !== undefined
  return isFailureMessage(lastMessage) || isFirstAnswer ? [lastMessage.id] : []
}

import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { isFailureMessage } from './announcementOf.ts'

/** Keeps track of the conversation's messages, to detect which ones arrive while it is open. */
export interface Arrivals {
  /** IDs of all messages so far. Null until they have loaded. */
  messageIds: ReadonlySet<string> | null
  /** IDs of the assistant's messages that arrived most recently, which screen readers announce. */
  latest: readonly string[]
  /** Whether the next messages come from the history, and aren't new. */
  isHistoryLoading: boolean
}

export const NO_ARRIVALS: Arrivals = { messageIds: null, latest: [], isHistoryLoading: false }
const HISTORY_LOADING: Arrivals = { ...NO_ARRIVALS, isHistoryLoading: true }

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
  if (historyLoading) return HISTORY_LOADING
  // Ignore a streaming answer. It is announced when it's complete.
  if (isSending) return previous
  const messageIds = new Set(messages.map(({ id }) => id))
  const previousIds = previous.messageIds
  if (!previousIds) {
    const lastMessage = messages.at(-1)
    const isNew =
      lastMessage?.role === 'assistant' && isNewInFirstList(lastMessage, previous.isHistoryLoading)
    return { messageIds, latest: isNew ? [lastMessage.id] : [], isHistoryLoading: false }
  }
  const newMessages = messages.filter(({ id }) => !previousIds.has(id))
  if (newMessages.length === 0) return previous
  const latest = newMessages.filter(({ role }) => role === 'assistant').map(({ id }) => id)
  return {
    messageIds,
    latest: latest.length > 0 ? latest : previous.latest,
    isHistoryLoading: false,
  }
}

/**
 * Whether the last message of the first list is new: an error, or the answer to a question that has
 * just started this conversation. Other messages come from the history.
 */
const isNewInFirstList = (message: ChatMessage, isFromHistory: boolean): boolean =>
  isFailureMessage(message) || (!isFromHistory && message.locallySubmittedAt !== undefined)

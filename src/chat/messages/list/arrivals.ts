import type { ChatState } from '../../engine/contract.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { isFailureMessage } from './announcementOf.ts'

/** Keeps track of the conversation's messages, to detect which ones arrive while it is open. */
export interface Arrivals {
  /**
   * - "initial": no messages have been checked yet. They can come from the history, or include the
   *   first answer of a new conversation.
   * - "loading": the next messages come from the history, so they aren't new.
   * - "open": messages that aren't in `messageIds` are new.
   */
  conversation: 'initial' | 'loading' | 'open'
  /** IDs of all messages so far. */
  messageIds: ReadonlySet<string>
  /** IDs of the assistant's messages that arrived most recently, which screen readers announce. */
  latest: readonly string[]
}

export const NO_ARRIVALS: Arrivals = { conversation: 'initial', messageIds: new Set(), latest: [] }

/** A constant, so that repeated updates during the loading return the same object. */
const LOADING: Arrivals = { ...NO_ARRIVALS, conversation: 'loading' }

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
  if (historyLoading) return LOADING
  // Ignore a streaming answer. It is announced when it's complete.
  if (isSending) return previous
  const newMessages = getNewMessages(previous, messages)
  if (previous.conversation === 'open' && newMessages.length === 0) return previous
  const newAnswers = newMessages.filter(({ role }) => role === 'assistant')
  return {
    conversation: 'open',
    messageIds: new Set(messages.map(({ id }) => id)),
    latest: newAnswers.length > 0 ? newAnswers.map(({ id }) => id) : previous.latest,
  }
}

function getNewMessages(
  { conversation, messageIds }: Arrivals,
  messages: readonly ChatMessage[],
): readonly ChatMessage[] {
  if (conversation === 'open') return messages.filter(({ id }) => !messageIds.has(id))
  // Only the last message can be new: the first answer, or an error instead of the history.
  return messages.slice(-1).filter((message) => {
    const isFirstAnswer = conversation === 'initial' && message.locallySubmittedAt !== undefined
    return isFirstAnswer || isFailureMessage(message)
  })
}

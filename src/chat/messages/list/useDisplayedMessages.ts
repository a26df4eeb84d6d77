import { useMemo } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatState } from '../../useChatState.tsx'
import { useMessagesWithFollowups } from '../../tools/followups/useMessagesWithFollowups.ts'
import { useMessagesWithPendingAnswer } from './useMessagesWithPendingAnswer.ts'

export interface DisplayedMessage {
  key: string
  message: ChatMessage
}

/** The messages that the list displays. */
export function useDisplayedMessages(): readonly DisplayedMessage[] {
  const messages = useMessagesWithPendingAnswer(
    useMessagesWithFollowups(useChatState((state) => state.messages)),
  )
  return useMemo(() => assignUniqueMessageKeys(messages.filter(isMessageDisplayed)), [messages])
}

/**
 * Whether a message is displayed. In a shared conversation, people may answer instead of the
 * assistant. The assistant's empty answer is therefore hidden until it's certain that the assistant
 * will answer.
 */
const isMessageDisplayed = ({ awaitingParticipation, content }: ChatMessage) =>
  !awaitingParticipation || content.trim() !== ''

function assignUniqueMessageKeys(messages: readonly ChatMessage[]): DisplayedMessage[] {
  const seen = new Map<string, number>()
  return messages.map((message) => {
    const baseKey = getMessageKey(message)
    const count = seen.get(baseKey) ?? 0
    seen.set(baseKey, count + 1)
    return { key: count === 0 ? baseKey : `${baseKey}:${count}`, message }
  })
}

/**
 * React key of a message. It stays the same when the service has stored the message, and when the
 * history is reloaded.
 */
export const getMessageKey = ({ clientRequestId, id, role }: ChatMessage): string =>
  `${clientRequestId ?? id}:${role}`

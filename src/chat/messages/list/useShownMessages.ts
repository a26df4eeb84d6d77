import { useMemo } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import { useChat } from '../../useChat.tsx'
import { useWithAdditions } from '../../tools/followups/useWithAdditions.ts'
import { useAnswerUnderWay } from './useAnswerUnderWay.ts'

interface ShownMessage {
  key: string
  message: ChatMessage
}

/** The messages that the list displays. */
export function useShownMessages(): readonly ShownMessage[] {
  const messages = useAnswerUnderWay(useWithAdditions(useChat((state) => state.messages)))
  return useMemo(() => withKeys(messages.filter(isShown)), [messages])
}

/**
 * In a shared conversation, an answer is hidden until it's certain that the assistant will answer.
 */
const isShown = ({ awaitingParticipation, content }: ChatMessage) =>
  !awaitingParticipation || content.trim() !== ''

function withKeys(messages: readonly ChatMessage[]): ShownMessage[] {
  const seen = new Map<string, number>()
  return messages.map((message) => {
    const name = messageKey(message)
    const count = seen.get(name) ?? 0
    seen.set(name, count + 1)
    return { key: count === 0 ? name : `${name}:${count}`, message }
  })
}

/** Stays the same when the service has stored the message, and when the history is reloaded. */
export const messageKey = ({ clientRequestId, id, role }: ChatMessage): string =>
  `${clientRequestId ?? id}:${role}`

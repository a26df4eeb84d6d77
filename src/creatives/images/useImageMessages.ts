import { useState } from 'react'

/** The messages that the workspace shows about the current picture. */
export interface ImageMessages {
  /** Result of the last action, if it has worked. */
  status: string
  error: string | null
  /** Why Quorvin has improved the description like this, or chosen this model. */
  assistantReason: string
}

const NO_MESSAGES: ImageMessages = { status: '', error: null, assistantReason: '' }

export function useImageMessages() {
  const [messages, setMessages] = useState(NO_MESSAGES)
  return {
    messages,
    /** Replaces these messages and keeps the others. */
    showMessages: (newMessages: Partial<ImageMessages>) =>
      setMessages((current) => ({ ...current, ...newMessages })),
    clearMessages: () => setMessages(NO_MESSAGES),
  }
}

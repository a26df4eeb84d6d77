import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { ImageBrief } from './images.ts'
import { useStoredImageWork } from './useStoredImageWork.ts'

/** The messages that the workspace shows about the current picture. */
interface ImageMessages {
  /** Result of the last action, if it has worked. */
  status: string
  error: string | null
  /** Why Quorvin has improved the description like this, or chosen this model. */
  assistantReason: string
}

const NO_MESSAGES: ImageMessages = { status: '', error: null, assistantReason: '' }

export type ImageEditor = ReturnType<typeof useImageEditor>

/**
 * Holds the picture that the user is working on, the running action and the messages about them.
 * The other hooks of the "Images" tab get this editor to change them.
 */
export function useImageEditor() {
  const { scope } = useStudio()
  const storedWork = useStoredImageWork(scope)
  const action = useActionRunner()
  const [messages, setMessages] = useState(NO_MESSAGES)

  /** Replaces these messages and keeps the others. */
  const showMessages = (newMessages: Partial<ImageMessages>) =>
    setMessages((current) => ({ ...current, ...newMessages }))

  return {
    ...storedWork,
    editBrief(changes: Partial<ImageBrief>) {
      showMessages({ error: null })
      const { brief } = storedWork.getLatestWork()
      storedWork.updateAndStore({ brief: { ...brief, ...changes }, dirty: true })
    },
    action,
    messages: {
      ...messages,
      // `action.error` is why the user's last action has failed. `messages.error` is about anything
      // else, such as a picture that couldn't be generated.
      error: action.error ?? messages.error,
    },
    showMessages,
    clearMessages: () => setMessages(NO_MESSAGES),
  }
}

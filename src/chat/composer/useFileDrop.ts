import { useEffect } from 'react'
import { useChatStore } from '../useChat.tsx'
import { useComposerStore } from './useComposer.ts'

/**
 * Files that are dropped on the conversation go with the next message. Wherever else nobody takes
 * them, at least the browser doesn't open them in place of the app.
 */
export function useFileDrop(): void {
  const chat = useChatStore()
  const composer = useComposerStore()
  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    const onDragOver = (event: DragEvent) => {
      if (isFree(event)) event.preventDefault()
    }
    const onDrop = (event: DragEvent) => {
      if (!isFree(event)) return
      event.preventDefault()
      const { isSending, historyLoading } = chat.getState()
      const isMeant = (event.target as Element).closest('.qv-chat-column') !== null
      if (isMeant && !isSending && !historyLoading)
        composer.addFiles([...(event.dataTransfer?.files ?? [])])
    }
    window.addEventListener('dragover', onDragOver, { signal })
    window.addEventListener('drop', onDrop, { signal })
    return () => controller.abort()
  }, [chat, composer])
}

/** Carries files that neither a panel nor a field wants. */
const isFree = ({ defaultPrevented, dataTransfer, target }: DragEvent): boolean =>
  !defaultPrevented &&
  dataTransfer?.types.includes('Files') === true &&
  !(target instanceof HTMLInputElement)

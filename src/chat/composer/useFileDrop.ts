import { useEffect, useState } from 'react'
import { useChatStore } from '../useChat.tsx'
import { useComposerStore } from './useComposer.ts'

/**
 * Attaches files dropped on the conversation to the next message. Everywhere else, it prevents the
 * browser from replacing the app with a dropped file. Returns whether files are being dragged over
 * the conversation.
 */
export function useFileDrop(): boolean {
  const chat = useChatStore()
  const composer = useComposerStore()
  const [isAwaited, setAwaited] = useState(false)
  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    /**
     * The element of this page that is being dragged, such as an image. If it's removed during the
     * drag, `dragend` never fires.
     */
    let pulled: Node | null = null
    const onDragStart = ({ target }: DragEvent) => {
      pulled = target instanceof Node ? target : null
    }
    const onDragEnd = () => {
      pulled = null
    }
    const isTaken = ({ target }: DragEvent) => {
      const { isSending, historyLoading, view } = chat.getState()
      // An image of this page may be dragged by accident, so it's only accepted by the composer
      // itself.
      const place = pulled?.isConnected ? '.qv-thread-composer' : '.qv-conversation'
      const isMeant = target instanceof Element && target.closest(place) !== null
      // The page of a folder hides the composer.
      return isMeant && view !== 'folder' && !isSending && !historyLoading
    }
    const onDragOver = (event: DragEvent) => {
      const isOurs = isFree(event)
      setAwaited(isOurs && isTaken(event))
      if (!isOurs) return
      event.preventDefault()
      if (event.dataTransfer && !isTaken(event)) event.dataTransfer.dropEffect = 'none'
    }
    const onDragLeave = ({ relatedTarget }: DragEvent) => {
      if (!relatedTarget) setAwaited(false)
    }
    const onDrop = (event: DragEvent) => {
      setAwaited(false)
      if (!isFree(event)) return
      event.preventDefault()
      if (isTaken(event)) composer.addFiles([...(event.dataTransfer?.files ?? [])])
    }
    window.addEventListener('dragstart', onDragStart, { signal })
    window.addEventListener('dragend', onDragEnd, { signal })
    // Safari opens a file that is dropped before the first `dragover`.
    window.addEventListener('dragenter', onDragOver, { signal })
    window.addEventListener('dragover', onDragOver, { signal })
    window.addEventListener('dragleave', onDragLeave, { signal })
    window.addEventListener('drop', onDrop, { signal })
    return () => controller.abort()
  }, [chat, composer])
  return isAwaited
}

/** Whether files are being dragged that no panel or file input accepts. */
const isFree = ({ defaultPrevented, dataTransfer, target }: DragEvent): boolean =>
  !defaultPrevented &&
  dataTransfer?.types.includes('Files') === true &&
  !(target instanceof HTMLInputElement && target.type === 'file')

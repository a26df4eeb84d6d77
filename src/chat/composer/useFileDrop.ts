import { useEffect, useState } from 'react'
import { useChatStore } from '../useChat.tsx'
import { useComposerStore } from './useComposer.ts'

/**
 * Files that are dropped on the conversation go with the next message. Wherever else nobody takes
 * them, at least the browser doesn't open them in place of the app. True while some are held over it.
 */
export function useFileDrop(): boolean {
  const chat = useChatStore()
  const composer = useComposerStore()
  const [isAwaited, setAwaited] = useState(false)
  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    /** A picture of the page's own. Once it is no longer drawn, no `dragend` comes. */
    let pulled: Node | null = null
    const onDragStart = ({ target }: DragEvent) => {
      pulled = target instanceof Node ? target : null
    }
    const onDragEnd = () => {
      pulled = null
    }
    const isTaken = ({ target }: DragEvent) => {
      const { isSending, historyLoading, view } = chat.getState()
      // It may have been pulled by accident.
      const place = pulled?.isConnected ? '.qv-thread-composer' : '.qv-conversation'
      const isMeant = target instanceof Element && target.closest(place) !== null
      // A folder's page hides the place to write.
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
    // Safari opens a file that is let go before the first `dragover`.
    window.addEventListener('dragenter', onDragOver, { signal })
    window.addEventListener('dragover', onDragOver, { signal })
    window.addEventListener('dragleave', onDragLeave, { signal })
    window.addEventListener('drop', onDrop, { signal })
    return () => controller.abort()
  }, [chat, composer])
  return isAwaited
}

/** Carries files that neither a panel nor a field wants. */
const isFree = ({ defaultPrevented, dataTransfer, target }: DragEvent): boolean =>
  !defaultPrevented &&
  dataTransfer?.types.includes('Files') === true &&
  !(target instanceof HTMLInputElement && target.type === 'file')

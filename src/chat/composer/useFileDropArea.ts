import { useEffect, useState } from 'react'
import { useChatStore } from '../useChatState.tsx'
import { useComposerStore } from './useComposer.ts'

/**
 * Attaches files dropped on the conversation to the next message. Everywhere else, it prevents the
 * browser from replacing the app with a dropped file. Returns whether files are being dragged over
 * the conversation.
 */
export function useFileDropArea(): boolean {
  const chat = useChatStore()
  const composer = useComposerStore()
  const [isDropTarget, setDropTarget] = useState(false)
  useEffect(() => {
    const controller = new AbortController()
    const { signal } = controller
    const isDraggingPageElement = trackDragOfPageElement(signal)
    const canDropFilesAtTarget = ({ target }: DragEvent) => {
      const { isSending, historyLoading, view } = chat.getState()
      // Images of this page can be dragged by accident, so they can only be dropped on the
      // composer. Other files can be dropped anywhere on the conversation.
      const dropAreaSelector = isDraggingPageElement() ? '.qv-thread-composer' : '.qv-conversation'
      const isInDropArea = target instanceof Element && target.closest(dropAreaSelector) !== null
      // Files can't be dropped on the page of a folder, which hides the composer.
      return isInDropArea && view !== 'folder' && !isSending && !historyLoading
    }
    const handleDragEnterOrOver = (event: DragEvent) => {
      const isFileDrag = isUnhandledFileDrag(event)
      const canDrop = isFileDrag && canDropFilesAtTarget(event)
      setDropTarget(canDrop)
      if (!isFileDrag) return
      event.preventDefault()
      if (event.dataTransfer && !canDrop) event.dataTransfer.dropEffect = 'none'
    }
    const handleDragLeave = ({ relatedTarget }: DragEvent) => {
      if (!relatedTarget) setDropTarget(false)
    }
    const handleDrop = (event: DragEvent) => {
      setDropTarget(false)
      if (!isUnhandledFileDrag(event)) return
      event.preventDefault()
      if (canDropFilesAtTarget(event)) composer.addFiles([...(event.dataTransfer?.files ?? [])])
    }
    // Also handle `dragenter`, because Safari opens a file that is dropped before the first
    // `dragover`.
    window.addEventListener('dragenter', handleDragEnterOrOver, { signal })
    window.addEventListener('dragover', handleDragEnterOrOver, { signal })
    window.addEventListener('dragleave', handleDragLeave, { signal })
    window.addEventListener('drop', handleDrop, { signal })
    return () => controller.abort()
  }, [chat, composer])
  return isDropTarget
}

/**
 * Returns a function that returns whether an element of this page is being dragged, such as an
 * image.
 */
function trackDragOfPageElement(signal: AbortSignal): () => boolean {
  let draggedElement: Node | null = null
  const handleDragStart = ({ target }: DragEvent) => {
    draggedElement = target instanceof Node ? target : null
  }
  const handleDragEnd = () => {
    draggedElement = null
  }
  window.addEventListener('dragstart', handleDragStart, { signal })
  window.addEventListener('dragend', handleDragEnd, { signal })
  // `dragend` never fires if the element is removed during the drag.
  return () => draggedElement?.isConnected === true
}

/** Whether files are being dragged that no panel or file input accepts. */
const isUnhandledFileDrag = ({ defaultPrevented, dataTransfer, target }: DragEvent): boolean =>
  !defaultPrevented &&
  dataTransfer?.types.includes('Files') === true &&
  !(target instanceof HTMLInputElement && target.type === 'file')

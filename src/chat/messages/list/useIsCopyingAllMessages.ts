import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'

/**
 * Whether the browser is copying the whole conversation, including messages that aren't rendered.
 * Reset before the next frame.
 */
export function useIsCopyingAllMessages(list: HTMLElement): boolean {
  const [isCopying, setCopying] = useState(false)
  useEffect(() => {
    const handleCopy = ({ defaultPrevented }: ClipboardEvent) => {
      if (defaultPrevented || !shouldCopyWholeList(list)) return
      // Render all messages before this event ends, because the browser then copies what is in the
      // DOM.
      flushSync(() => setCopying(true))
      requestAnimationFrame(() => flushSync(() => setCopying(false)))
    }
    document.addEventListener('copy', handleCopy)
    return () => document.removeEventListener('copy', handleCopy)
  }, [list])
  return isCopying
}

/**
 * Whether the selection covers the whole list. If it starts or ends in the list, the user only
 * wants that part. If focus is in a panel next to the list, the user wants to copy from there.
 */
function shouldCopyWholeList(list: HTMLElement): boolean {
  const { activeElement } = document
  const isFocusElsewhere = !activeElement?.contains(list) && !list.contains(activeElement)
  if (isFocusElsewhere) return false
  const selection = document.getSelection()
  if (!selection?.rangeCount || !selection.getRangeAt(0).intersectsNode(list)) return false
  return !list.contains(selection.anchorNode) && !list.contains(selection.focusNode)
}

import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'

/**
 * Whether the browser is just copying the whole conversation, and not only what is near the view. It is
 * over before the next frame.
 */
export function useIsCopied(list: HTMLElement): boolean {
  const [isCopied, setCopied] = useState(false)
  useEffect(() => {
    const copy = ({ defaultPrevented }: ClipboardEvent) => {
      if (defaultPrevented || !isAllSelected(list)) return
      // The browser copies what is there once this has ended.
      flushSync(() => setCopied(true))
      requestAnimationFrame(() => flushSync(() => setCopied(false)))
    }
    document.addEventListener('copy', copy)
    return () => document.removeEventListener('copy', copy)
  }, [list])
  return isCopied
}

/**
 * Whoever marks the last lines often ends below the list, and wants no more than these; whoever is in a
 * panel beside it wants that.
 */
function isAllSelected(list: HTMLElement): boolean {
  const { activeElement } = document
  if (!activeElement?.contains(list) && !list.contains(activeElement)) return false
  const selection = document.getSelection()
  if (!selection?.rangeCount || !selection.getRangeAt(0).intersectsNode(list)) return false
  return !list.contains(selection.anchorNode) && !list.contains(selection.focusNode)
}

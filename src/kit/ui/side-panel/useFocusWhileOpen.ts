import { useEffectEvent, useLayoutEffect, type RefObject } from 'react'
import { isFocusLostOrOnFallback } from '../../page/fallbackFocus.ts'

/**
 * Focuses the close button when the panel opens. When it closes, returns the focus to the element
 * that had it before.
 */
export function useFocusWhileOpen(
  box: RefObject<HTMLElement | null>,
  isOpen: boolean,
  isNarrow: boolean,
): void {
  const getIsNarrow = useEffectEvent(() => isNarrow)
  useLayoutEffect(() => {
    const panel = box.current
    if (!isOpen || !panel) return undefined
    const opener = document.activeElement
    // If the user is writing next to the panel, the focus stays there.
    if (!getIsNarrow() && opener?.matches('input, textarea')) return undefined
    const stopWaiting = focusCloseButtonOnceLoaded(panel, opener)
    return () => {
      stopWaiting()
      const hasUserFocusedElsewhere =
        !isFocusLostOrOnFallback() && !panel.contains(document.activeElement)
      if (!hasUserFocusedElsewhere && opener instanceof HTMLElement) opener.focus(WITHOUT_SCROLLING)
    }
  }, [box, isOpen])
}

/**
 * Focuses the close button or, if the panel's code is still loading, waits until the button
 * appears. Stops waiting if the focus moves from `opener` to something else in the meantime.
 * Returns a function that also stops waiting.
 */
function focusCloseButtonOnceLoaded(panel: HTMLElement, opener: Element | null): () => void {
  const focusCloseButton = () => {
    const closeButton = panel.querySelector<HTMLElement>('[data-qv-panel-control="close"]')
    closeButton?.focus(WITHOUT_SCROLLING)
    return closeButton !== null
  }
  const contentObserver = new MutationObserver(() => {
    const { activeElement } = document
    // If nothing has the focus, the active element is the body, which contains the panel.
    const hasUserFocusedElsewhere = activeElement !== opener && !activeElement?.contains(panel)
    if (hasUserFocusedElsewhere || focusCloseButton()) contentObserver.disconnect()
  })
  if (!focusCloseButton()) contentObserver.observe(panel, { childList: true, subtree: true })
  return () => contentObserver.disconnect()
}

const WITHOUT_SCROLLING = { preventScroll: true } as const

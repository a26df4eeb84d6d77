import { useLayoutEffect, useRef } from 'react'
import { findScrollContainer, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

/**
 * Restores the scroll position and, if necessary, the focus when the user returns to the list, even
 * if it was reloaded. Returns a ref for the first element of the list.
 */
export function useRestoreScrollAndFocus(list: ReviewLibrary['list']) {
  const { lastPosition, isLoadingResults } = list
  const firstElement = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const scrollContainer = findScrollContainer(firstElement.current)
    if (!scrollContainer || isLoadingResults) return undefined
    // The back button has been removed. If it had the focus, move the focus to the review that the
    // user came from.
    if (isFocusLostOrOnFallback())
      scrollContainer
        .querySelector<HTMLElement>(`[data-review="${lastPosition.current.reviewKey}"] button`)
        ?.focus({ preventScroll: true })
    const rememberListScrollPosition = () => {
      lastPosition.current.scrollTop = scrollContainer.scrollTop
    }
    // Restore the scroll position in the next frame, when the panel has the same width as when the
    // position was stored.
    const frame = requestAnimationFrame(() => {
      scrollContainer.scrollTop = lastPosition.current.scrollTop
      scrollContainer.addEventListener('scroll', rememberListScrollPosition, { passive: true })
    })
    return () => {
      cancelAnimationFrame(frame)
      scrollContainer.removeEventListener('scroll', rememberListScrollPosition)
    }
  }, [lastPosition, isLoadingResults])
  return firstElement
}

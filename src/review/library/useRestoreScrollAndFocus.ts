import { useLayoutEffect, useRef } from 'react'
import { findScrollContainer, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

/**
 * Restores the scroll position and, if necessary, the focus when the user returns to the list, even
 * if it was reloaded. Returns a ref for the first element of the list.
 */
export function useRestoreScrollAndFocus({ scroll, isLoadingResults }: ReviewLibrary['list']) {
  const top = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const body = findScrollContainer(top.current)
    if (!body || isLoadingResults) return undefined
    // The back button has been removed. If it had the focus, move the focus to the review that the
    // user came from.
    if (isFocusLostOrOnFallback())
      body
        .querySelector<HTMLElement>(`[data-review="${scroll.current.key}"] button`)
        ?.focus({ preventScroll: true })
    const rememberListScrollPosition = () => {
      scroll.current.top = body.scrollTop
    }
    // Restore the scroll position in the next frame, when the panel has the same width as when the
    // position was stored.
    const frame = requestAnimationFrame(() => {
      body.scrollTop = scroll.current.top
      body.addEventListener('scroll', rememberListScrollPosition, { passive: true })
    })
    return () => {
      cancelAnimationFrame(frame)
      body.removeEventListener('scroll', rememberListScrollPosition)
    }
  }, [scroll, isLoadingResults])
  return top
}

import { useLayoutEffect, useRef } from 'react'
import { findScrollContainer, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import { getReviewKey, type ReviewLibraryItem } from './reviews.ts'

export type ListPosition = ReturnType<typeof useListPosition>

/** Remembers where the user left the list of reviews, while something else is displayed. */
export function useListPosition() {
  const positionRef = useRef({ scrollTop: 0, reviewKey: '' })
  return {
    positionRef,
    /** Lets the list focus a review when the user returns from it. */
    focusOnReturn(review: ReviewLibraryItem) {
      positionRef.current.reviewKey = getReviewKey(review)
    },
  }
}

/**
 * Restores the scroll position and, if necessary, the focus when the user returns to the list, even
 * if it was reloaded. Returns a ref for the first element of the list.
 */
export function useRestoreScrollAndFocus({ positionRef }: ListPosition, isLoadingResults: boolean) {
  const firstElement = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const scrollContainer = findScrollContainer(firstElement.current)
    if (!scrollContainer || isLoadingResults) return undefined
    // The back button has been removed. If it had the focus, move the focus to the review that the
    // user came from.
    if (isFocusLostOrOnFallback())
      scrollContainer
        .querySelector<HTMLElement>(`[data-review="${positionRef.current.reviewKey}"] button`)
        ?.focus({ preventScroll: true })
    const rememberListScrollPosition = () => {
      positionRef.current.scrollTop = scrollContainer.scrollTop
    }
    // Restore the scroll position in the next frame, when the panel has the same width as when the
    // position was stored. Only listen from then on, so that it isn't overwritten before.
    const frame = requestAnimationFrame(() => {
      scrollContainer.scrollTop = positionRef.current.scrollTop
      scrollContainer.addEventListener('scroll', rememberListScrollPosition, { passive: true })
    })
    return () => {
      cancelAnimationFrame(frame)
      scrollContainer.removeEventListener('scroll', rememberListScrollPosition)
    }
  }, [positionRef, isLoadingResults])
  return firstElement
}

import { useLayoutEffect, useRef } from 'react'
import { findScrollContainer, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import { getReviewKey, type ReviewLibraryItem } from './reviews.ts'

export type ListPosition = ReturnType<typeof useListPosition>

/** Remembers where the user left the list of reviews, while something else is displayed. */
export function useListPosition() {
  const returnStateRef = useRef({ scrollTop: 0, reviewKey: '' })
  return {
    /** `useRestoreScrollAndFocus` stores the scroll position here. */
    returnStateRef,
    /** Lets the list focus a review when the user returns from it. */
    focusOnReturn(review: ReviewLibraryItem) {
      returnStateRef.current.reviewKey = getReviewKey(review)
    },
  }
}

/**
 * Restores the scroll position and, if necessary, the focus when the user returns to the list, even
 * if it was reloaded. Returns a ref for any element in the list, which is used to find the element
 * that scrolls.
 */
export function useRestoreScrollAndFocus(
  { returnStateRef }: ListPosition,
  isLoadingResults: boolean,
) {
  const elementInList = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const scrollContainer = findScrollContainer(elementInList.current)
    // Wait for the results. The placeholder that is displayed until then has another height, so its
    // scroll position must not be stored.
    if (!scrollContainer || isLoadingResults) return undefined
    focusReviewIfFocusIsLost(scrollContainer, returnStateRef.current.reviewKey)

    const storeScrollPosition = () => {
      returnStateRef.current.scrollTop = scrollContainer.scrollTop
    }
    // Restore the scroll position in the next frame, when the panel has the same width as when the
    // position was stored. Only listen from then on, so that it isn't overwritten before.
    const frame = requestAnimationFrame(() => {
      scrollContainer.scrollTop = returnStateRef.current.scrollTop
      scrollContainer.addEventListener('scroll', storeScrollPosition, { passive: true })
    })
    return () => {
      cancelAnimationFrame(frame)
      scrollContainer.removeEventListener('scroll', storeScrollPosition)
    }
  }, [returnStateRef, isLoadingResults])
  return elementInList
}

/**
 * Focuses the review that the user came from, if the back button had the focus. The button has been
 * removed together with the previous view.
 */
function focusReviewIfFocusIsLost(scrollContainer: Element, reviewKey: string) {
  if (!isFocusLostOrOnFallback()) return
  scrollContainer
    .querySelector<HTMLElement>(`[data-review="${reviewKey}"] button`)
    ?.focus({ preventScroll: true })
}

import { createRecentEndTracker } from './createRecentEndTracker.ts'

/** The list counts as scrolled to the end if it's within this distance, in pixels. */
export const END_TOLERANCE = 8

type ScrollCause = 'content became shorter' | 'user reached the end' | 'user scrolled up' | 'other'

/**
 * Finds out why a list has scrolled, if the app hasn't scrolled it itself. The browser fires the same
 * event for the user's scrolling and for its own corrections.
 */
export function createScrollCauseDetector(
  list: HTMLElement,
  isScrollingToEndSmoothly: () => boolean,
) {
  const getMaxScrollPosition = () => list.scrollHeight - list.clientHeight
  // Remembers where the end was half a second ago. New text can arrive between scrolling to the end
  // and the scroll event, and that event still has to count as reaching the end.
  const recentEnds = createRecentEndTracker(getMaxScrollPosition)
  let isContentToggling = false

  /** Call this when the height of the list may have changed. */
  function updateEnd() {
    // Expanding content moves the end of the list down. Forget where it was before, because a user
    // who scrolls to that position hasn't scrolled to the end.
    if (isContentToggling) recentEnds.reset()
    else recentEnds.update()
  }

  return {
    updateEnd,
    /** `scrolledBy` is the distance in pixels, which is negative if the list has moved up. */
    detectCause(scrolledBy: number): ScrollCause {
      updateEnd()
      const distanceToEnd = getMaxScrollPosition() - list.scrollTop
      // If the content becomes shorter, the browser moves the list up to the new end.
      if (scrolledBy < 0 && distanceToEnd <= 1) return 'content became shorter'
      const isAtEnd = list.scrollTop >= recentEnds.getSmallest() - END_TOLERANCE
      if (scrolledBy > 0 && isAtEnd) return 'user reached the end'
      // During smooth scrolling to the end, an upward movement can be a correction that the user
      // hasn't caused. But if the end is farther away than the height of the view, the user has
      // scrolled up.
      const isCorrection = isScrollingToEndSmoothly() && distanceToEnd < list.clientHeight
      return scrolledBy < -1 && !isCorrection ? 'user scrolled up' : 'other'
    },
    /** Call this when the user expands or collapses content, and when its animation has ended. */
    setContentToggling(isToggling: boolean) {
      isContentToggling = isToggling
      if (!isToggling) recentEnds.reset()
    },
  }
}

import { createRowKeeper } from './createRowKeeper.ts'
import {
  canScrollTo,
  getScrollPosition,
  getScrollPositions,
  isScrolledTo,
  scrollInstantly,
} from './scroll.ts'

export interface ScrollTracker {
  /**
   * Call this right before rendering new data. Rows that are inserted above then don't move the row
   * that the user is reading.
   */
  keepRowsInPlace(): void
  /**
   * Stops tracking. Scrolls elements back that have moved although the user hasn't scrolled them,
   * for example because their content was replaced by a loading message in the meantime.
   */
  restore(): void
}

/** Tracks the scroll positions of all elements in `root` while new data is loaded and rendered. */
export function trackScrollPositions(root: Element): ScrollTracker {
  /** Where each element has been scrolled to by the user, or by the row keeper. */
  const intendedPositions = getScrollPositions(root)
  const rememberPosition = (element: Element) =>
    intendedPositions.set(element, getScrollPosition(element))
  // Browsers fire the same event if they scroll up themselves, because the content has become too
  // short. For example, a loading message replaces a list that was scrolled to 500 px. The old
  // position then can't be reached anymore. If it still can, the user has scrolled.
  const wasScrolledByUser = (element: Element) => {
    const position = intendedPositions.get(element)
    return !position || canScrollTo(element, position)
  }
  const handleScroll = ({ target }: Event) => {
    if (target instanceof Element && wasScrolledByUser(target)) rememberPosition(target)
  }
  root.addEventListener('scroll', handleScroll, { capture: true, passive: true })
  // The row keeper scrolls lists in which rows were inserted. Remember their new position, so that
  // `restore` doesn't scroll them back.
  const rowKeeper = createRowKeeper(root, rememberPosition)
  return {
    keepRowsInPlace: () => rowKeeper.keepRowsInPlace([...intendedPositions.keys()]),
    restore() {
      root.removeEventListener('scroll', handleScroll, { capture: true })
      rowKeeper.stopTrackingPointer()
      // Leave the other elements alone, because the user may be scrolling them.
      const movedElements = [...intendedPositions]
        .filter(([element, position]) => !isScrolledTo(element, position))
        .map(([element]) => element)
      // Wait until the latest data has rendered. Before that, the content may be too short to scroll,
      // and the row keeper may still change `intendedPositions`.
      requestAnimationFrame(() => {
        for (const element of movedElements)
          if (element.isConnected) scrollInstantly(element, intendedPositions.get(element))
      })
    },
  }
}

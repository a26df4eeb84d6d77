import { createRowKeeper } from './createRowKeeper.ts'

/**
 * Remembers the scroll positions in `root` and returns a function that restores them. Firefox
 * resets the positions of elements that aren't rendered.
 */
export function getScrollPositionRestorer(root: Element): () => void {
  const positions = getScrollPositions(root)
  return () => {
    for (const [element, position] of positions)
      element.scrollTo({ ...position, behavior: 'instant' })
  }
}

export interface ScrollTracker {
  /**
   * Call this right before rendering new data. Rows that are inserted above then don't move the row
   * that the user is reading.
   */
  keepRowsInPlace(): void
  /**
   * Restores the scroll positions that were lost since `trackScrollPositions` was called, and stops
   * tracking.
   */
  restore(): void
}

/** Tracks the scroll positions of all elements in `root` while new data is loaded and rendered. */
export function trackScrollPositions(root: Element): ScrollTracker {
  const positions = getScrollPositions(root)
  const rememberPosition = (element: Element) => positions.set(element, getScrollPosition(element))
  // Scroll events also fire when the content becomes shorter. Only remember the new position if the
  // old one can still be reached, because then the user has scrolled.
  const handleScroll = ({ target }: Event) => {
    if (!(target instanceof Element)) return
    const position = positions.get(target)
    const isPositionLost = position && !canScrollTo(target, position)
    if (!isPositionLost) rememberPosition(target)
  }
  root.addEventListener('scroll', handleScroll, { capture: true, passive: true })
  const rowKeeper = createRowKeeper(root, rememberPosition)
  return {
    keepRowsInPlace: () => rowKeeper.keepRowsInPlace([...positions.keys()]),
    restore() {
      root.removeEventListener('scroll', handleScroll, { capture: true })
      rowKeeper.stopTrackingPointer()
      // Only restore positions that were lost. The user may be scrolling the other elements.
      const lostElements = [...positions]
        .filter(([element, position]) => !isScrolledTo(element, position))
        .map(([element]) => element)
      requestAnimationFrame(() => {
        // Read the positions only now: `rowKeeper` may have changed them after the last render.
        for (const element of lostElements)
          if (element.isConnected) element.scrollTo(positions.get(element))
      })
    },
  }
}

/** Scroll positions of all scrolled elements in `root`, including `root` itself. */
function getScrollPositions(root: Element): Map<Element, ScrollPosition> {
  const positions = new Map<Element, ScrollPosition>()
  for (const element of [root, ...root.querySelectorAll('*')])
    if (element.scrollTop > 0 || element.scrollLeft > 0)
      positions.set(element, getScrollPosition(element))
  return positions
}

interface ScrollPosition {
  top: number
  left: number
}

const getScrollPosition = ({ scrollTop, scrollLeft }: Element): ScrollPosition => ({
  top: scrollTop,
  left: scrollLeft,
})

const isScrolledTo = ({ scrollTop, scrollLeft }: Element, { top, left }: ScrollPosition) =>
  scrollTop === top && scrollLeft === left

const canScrollTo = (element: Element, { top, left }: ScrollPosition) =>
  element.scrollHeight - element.clientHeight >= top &&
  element.scrollWidth - element.clientWidth >= left

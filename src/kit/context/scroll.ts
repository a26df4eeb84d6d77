import { createRowKeeper } from './createRowKeeper.ts'

/**
 * Remembers the scroll positions in `root` and returns a function that restores them. Firefox
 * resets the positions of elements that aren't rendered.
 */
export function getScrollPositionRestorer(root: Element): () => void {
  const positions = getScrollPositions(root)
  return () => {
    for (const [element, position] of positions) scrollInstantly(element, position)
  }
}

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
  // If the content becomes too short for the scroll position, the browser itself scrolls up, which
  // fires the same event. But if the old position can still be reached, the user has scrolled.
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
      // and the row keeper may still change the positions.
      requestAnimationFrame(() => {
        for (const element of movedElements)
          if (element.isConnected) scrollInstantly(element, intendedPositions.get(element))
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

/** Scrolls without an animation, even if the page's styles set smooth scrolling. */
const scrollInstantly = (element: Element, position: ScrollPosition | undefined) =>
  element.scrollTo({ ...position, behavior: 'instant' })

const isScrolledTo = ({ scrollTop, scrollLeft }: Element, { top, left }: ScrollPosition) =>
  scrollTop === top && scrollLeft === left

const canScrollTo = (element: Element, { top, left }: ScrollPosition) =>
  element.scrollHeight - element.clientHeight >= top &&
  element.scrollWidth - element.clientWidth >= left

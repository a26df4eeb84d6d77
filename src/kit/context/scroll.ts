import { trackRowMovementDuringUpdate } from '../page/rowMovement.ts'
import { rememberRowPosition, isVerticallyScrollable } from './rememberRowPosition.ts'

/**
 * Time after a pointer movement during which the user may be about to click. Rows under the pointer
 * must not move then.
 */
const CLICK_WITHIN_MS = 500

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

/** Remembers the scroll positions of all elements in `root`. */
export function trackScrollPositions(root: Element): ScrollTracker {
  const positions = getScrollPositions(root)
  // Scroll events also fire when the content becomes shorter. Only remember the new position if the
  // old one can still be reached, because then the user has scrolled.
  const rememberScrollPosition = ({ target }: Event) => {
    if (!(target instanceof Element)) return
    const position = positions.get(target)
    if (!position || canScrollTo(target, position)) positions.set(target, getScrollPosition(target))
  }
  root.addEventListener('scroll', rememberScrollPosition, { capture: true, passive: true })
  const rowKeeper = createRowKeeper(root, positions)
  return {
    keepRowsInPlace: rowKeeper.keepRowsInPlace,
    restore() {
      root.removeEventListener('scroll', rememberScrollPosition, { capture: true })
      rowKeeper.stopTrackingPointer()
      // Only restore positions that were lost. The user may be scrolling the other elements.
      const lost = [...positions].filter(([element, position]) => !isScrolledTo(element, position))
      requestAnimationFrame(() => {
        for (const [element] of lost)
          if (element.isConnected) element.scrollTo(positions.get(element))
      })
    },
  }
}

/**
 * Scrolls rows back to where they were before an update, and stores the new scroll positions in
 * `positions`.
 */
function createRowKeeper(root: Element, positions: Map<Element, ScrollPosition>) {
  let lastPointerMove: MouseEvent | null = null
  const rememberLastPointerMove = (event: Event) => {
    if (event instanceof MouseEvent) lastPointerMove = event
  }
  root.addEventListener('pointermove', rememberLastPointerMove, { capture: true, passive: true })

  let rowsToRestore: [scroller: Element, restoreRow: () => boolean][] = []
  let renderTimer: ReturnType<typeof setTimeout> | undefined
  let markRowsRendered: (() => void) | null = null

  function rememberRows() {
    // Keep the rows in place in lists that are scrolled down, and in a list that the user may be
    // about to click. In other lists, new rows may push the others down.
    const scrolled = [...positions.keys()].filter(({ scrollTop }) => scrollTop > 0)
    const scrollerAtPointer = findScrollerAtRecentPointer(lastPointerMove)
    const scrollers = new Set(scrollerAtPointer ? [...scrolled, scrollerAtPointer] : scrolled)
    rowsToRestore = Array.from(scrollers, (scroller) => [
      scroller,
      rememberRowPosition(
        scroller,
        scroller === scrollerAtPointer ? lastPointerMove?.clientY : undefined,
      ),
    ])
  }
  function restoreRows() {
    markRowsRendered?.()
    markRowsRendered = null
    for (const [scroller, restoreRow] of rowsToRestore.splice(0))
      if (restoreRow()) positions.set(scroller, getScrollPosition(scroller))
  }
  return {
    keepRowsInPlace() {
      if (!markRowsRendered) {
        markRowsRendered = trackRowMovementDuringUpdate(root)
        rememberRows()
      }
      // Wait until the new data is rendered: the caller sets it right after this call, and it is
      // rendered in the next task.
      queueMicrotask(() => {
        clearTimeout(renderTimer)
        renderTimer = setTimeout(restoreRows)
      })
    },
    stopTrackingPointer: () =>
      root.removeEventListener('pointermove', rememberLastPointerMove, { capture: true }),
  }
}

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

/** Scroll positions of all scrolled elements in `root`, including `root` itself. */
function getScrollPositions(root: Element): Map<Element, ScrollPosition> {
  const positions = new Map<Element, ScrollPosition>()
  for (const element of [root, ...root.querySelectorAll('*')])
    if (element.scrollTop > 0 || element.scrollLeft > 0)
      positions.set(element, getScrollPosition(element))
  return positions
}

/** The scroll container under the pointer, if the pointer has just moved. */
function findScrollerAtRecentPointer(pointerMove: Event | null): Element | null {
  if (!pointerMove || performance.now() - pointerMove.timeStamp > CLICK_WITHIN_MS) return null
  let box = pointerMove.target instanceof Element ? pointerMove.target : null
  while (box && !isVerticallyScrollable(box)) box = box.parentElement
  return box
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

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

/** Scroll positions of all scrolled elements in `root`, including `root` itself. */
export function getScrollPositions(root: Element): Map<Element, ScrollPosition> {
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

export const getScrollPosition = ({ scrollTop, scrollLeft }: Element): ScrollPosition => ({
  top: scrollTop,
  left: scrollLeft,
})

/** Scrolls without an animation, even if the page's styles set smooth scrolling. */
export const scrollInstantly = (element: Element, position: ScrollPosition | undefined) =>
  element.scrollTo({ ...position, behavior: 'instant' })

export const isScrolledTo = ({ scrollTop, scrollLeft }: Element, { top, left }: ScrollPosition) =>
  scrollTop === top && scrollLeft === left

export const canScrollTo = (element: Element, { top, left }: ScrollPosition) =>
  element.scrollHeight - element.clientHeight >= top &&
  element.scrollWidth - element.clientWidth >= left

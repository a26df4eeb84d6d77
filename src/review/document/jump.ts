import { useEffect } from 'react'
import type { Id } from '../record/review.ts'
import { scrollToCenter } from './scrollToCenter.ts'

/** A request to scroll to a finding. `requestCount` increases with each request. */
export interface Jump {
  findingId: Id
  requestCount: number
}

export const NO_JUMP: Jump = { findingId: 0, requestCount: 0 }

/**
 * Requests for which a view has already scrolled to the finding. A view that is mounted later must
 * not scroll again.
 */
const followedJumps = new WeakSet<Jump>()

/**
 * Scrolls to the highlight of the requested finding and focuses it. `findHighlights` returns the
 * elements of the highlight, which can consist of several lines.
 */
export function useScrollToFinding(
  jump: Jump,
  findHighlights: (findingId: Id) => readonly HTMLElement[],
): void {
  useEffect(() => {
    if (jump.requestCount === 0 || followedJumps.has(jump)) return undefined
    // Wait for the next frame, because the pane with the document may have to become visible first.
    const frame = requestAnimationFrame(() => {
      const highlights = findHighlights(jump.findingId)
      const [first] = highlights
      if (!first) return
      followedJumps.add(jump)
      scrollToCenter(first)
      first.focus({ preventScroll: true })
      highlights.forEach(flashElement)
    })
    return () => cancelAnimationFrame(frame)
  })
}

/**
 * Draws attention to an element by briefly showing a ring around it, in the element's own color.
 */
export function flashElement(element: Element): void {
  const createRing = (width: number) => ({
    boxShadow: `0 0 0 ${width}px var(--qv-risk, currentcolor)`,
  })
  element.animate?.([createRing(4), createRing(6), createRing(0)], {
    duration: 1400,
    easing: 'ease-out',
  })
}

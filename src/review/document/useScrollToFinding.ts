import { useEffect } from 'react'
import type { Id } from '../record/review.ts'
import { flashElement } from './flashElement.ts'
import { scrollToCenter } from './scrollToCenter.ts'

/**
 * The user's last request to scroll to a finding. Each request is a new object, even for the same
 * finding.
 */
export interface ScrollRequest {
  findingId: Id
  /** The number of requests so far, or 0 if there was none. */
  requestCount: number
}

export const NO_SCROLL_REQUEST: ScrollRequest = { findingId: 0, requestCount: 0 }

/**
 * Requests for which a view has already scrolled to the finding. A view that is mounted later must
 * not scroll again.
 */
const completedRequests = new WeakSet<ScrollRequest>()

/**
 * Scrolls to the highlight of the requested finding and focuses it. `findHighlights` returns the
 * elements of the highlight, which can consist of several lines.
 */
export function useScrollToFinding(
  request: ScrollRequest,
  findHighlights: (findingId: Id) => readonly HTMLElement[],
): void {
  // The document may not be rendered yet, so this effect has no dependency array: it runs after each
  // render until the highlight exists.
  useEffect(() => {
    if (request.requestCount === 0 || completedRequests.has(request)) return undefined
    // Wait for the next frame, because the pane with the document may have to become visible first.
    const frame = requestAnimationFrame(() => {
      const highlights = findHighlights(request.findingId)
      const [first] = highlights
      if (!first) return
      completedRequests.add(request)
      scrollToCenter(first)
      first.focus({ preventScroll: true })
      highlights.forEach(flashElement)
    })
    return () => cancelAnimationFrame(frame)
  })
}

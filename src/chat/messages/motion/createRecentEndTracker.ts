/** Maximum delay of scroll events on slow devices, in ms. */
const SCROLL_EVENT_DELAY_MS = 500

/**
 * Remembers where the end of a list was recently, as a scroll position. When the user scrolls to the
 * end, new text may make the list longer before the scroll event arrives. The event is therefore
 * compared with the earlier ends, too.
 */
export function createRecentEndTracker(getMaxScrollPosition: () => number) {
  let currentEnd = getMaxScrollPosition()
  let earlierEnds: { position: number; replacedAt: number }[] = []

  return {
    /** Records the current end, and keeps the positions that were the end until recently. */
    update() {
      const now = performance.now()
      earlierEnds = [...earlierEnds, { position: currentEnd, replacedAt: now }].filter(
        ({ replacedAt }) => now - replacedAt < SCROLL_EVENT_DELAY_MS,
      )
      currentEnd = getMaxScrollPosition()
    },
    /** Records the current end, and forgets all earlier positions. */
    reset() {
      earlierEnds = []
      currentEnd = getMaxScrollPosition()
    },
    getSmallest: () => Math.min(currentEnd, ...earlierEnds.map(({ position }) => position)),
  }
}

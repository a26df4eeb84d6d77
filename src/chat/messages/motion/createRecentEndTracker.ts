/** Maximum delay of scroll events on slow devices, in ms. */
const SCROLL_EVENT_DELAY_MS = 500

/**
 * Remembers recent maximum scroll positions of a list. When the user scrolls to the end, new text
 * may make the list longer before the scroll event arrives. The event is therefore compared with
 * these earlier positions, too.
 */
export function createRecentEndTracker(getMaxScrollPosition: () => number) {
  let currentEnd = getMaxScrollPosition()
  /** Each earlier position, with the time until which it was the end of the list. */
  let earlierEnds: { position: number; until: number }[] = []

  return {
    /** Records the current end, and keeps the positions that were the end until recently. */
    update() {
      const now = performance.now()
      earlierEnds = [...earlierEnds, { position: currentEnd, until: now }].filter(
        ({ until }) => now - until < SCROLL_EVENT_DELAY_MS,
      )
      currentEnd = getMaxScrollPosition()
    },
    /** Records the current end, and forgets all earlier positions. */
    reset() {
      earlierEnds = []
      currentEnd = getMaxScrollPosition()
    },
    getSmallestRecentEnd: () =>
      Math.min(currentEnd, ...earlierEnds.map(({ position }) => position)),
  }
}

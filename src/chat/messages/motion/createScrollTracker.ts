/**
 * Measures scrolling that the app hasn't caused: by the user, or by the browser when the content
 * becomes shorter. The app has to scroll with `runAppScroll` or `scrollListBy`.
 */
export function createScrollTracker(list: HTMLElement) {
  /** The scroll position after the last scrolling that was caused by the app or measured here. */
  let knownScrollTop = list.scrollTop

  const runAppScroll = (scroll: () => void) => {
    scroll()
    knownScrollTop = list.scrollTop
  }

  return {
    runAppScroll,
    scrollListBy: (distance: number) =>
      runAppScroll(() => {
        list.scrollTop += distance
      }),
    hasUnhandledScrolling: () => list.scrollTop !== knownScrollTop,
    /**
     * Returns how far the user has scrolled since the last call or the last scrolling by the app, in
     * pixels. Negative if they have scrolled up.
     */
    takeScrolledDistance(): number {
      const distance = list.scrollTop - knownScrollTop
      knownScrollTop = list.scrollTop
      return distance
    },
  }
}

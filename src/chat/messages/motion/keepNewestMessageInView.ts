import { createScrollCauseDetector, END_TOLERANCE } from './createScrollCauseDetector.ts'
import { createSmoothScroll } from './createSmoothScroll.ts'
import { createScrollTracker } from './createScrollTracker.ts'
import { createScrollAnchor } from './scrollAnchor.ts'
import { watchScrollInput } from './scrollInput.ts'
import { watchContentToggles } from './watchContentToggles.ts'

/**
 * For this time after a conversation is opened, in ms, the list jumps to the end instead of
 * scrolling smoothly, because the heights of messages still change.
 */
const INITIAL_JUMP_MS = 1000

export interface Follower {
  /** Whether the newest line is kept in view. If not, the user's reading position is. */
  isFollowing(): boolean
  /** Scrolls to the newest line from anywhere in the list. */
  jumpToLatest(): void
  /**
   * Call this after the height of the list has changed. Keeps the newest line in view or, if the
   * user has scrolled up, their reading position.
   */
  heightChanged(): void
  /** Runs a correction of the scroll position, which must not count as scrolling by the user. */
  scrollWithoutUnfollowing(scroll: () => void): void
  stop(): void
}

/**
 * Keeps the newest line of a conversation in view until the user scrolls up. After that, it keeps
 * the user's reading position. If the user scrolls back to the end, it follows new text again.
 */
export function keepNewestMessageInView(list: HTMLElement): Follower {
  const openedAt = performance.now()
  let isFollowing = true

  const getDistanceToEnd = () => list.scrollHeight - list.clientHeight - list.scrollTop
  // Distinguishes scrolling by the user from scrolling by the app, which uses `scrollListBy` or
  // `runAppScroll`.
  const { runAppScroll, scrollListBy, hasUnhandledScrolling, takeScrolledDistance } =
    createScrollTracker(list)
  const smoothScroll = createSmoothScroll(getDistanceToEnd, scrollListBy)
  // Remembers which line the user is reading, and by how far it has moved.
  const readingPosition = createScrollAnchor(list)
  const causeDetector = createScrollCauseDetector(list, smoothScroll.isRunning)

  const scrollToEnd = () => {
    if (performance.now() - openedAt < INITIAL_JUMP_MS) scrollListBy(getDistanceToEnd())
    else smoothScroll.start()
  }
  const followNewest = () => {
    isFollowing = true
    scrollToEnd()
  }
  const stopFollowing = () => {
    isFollowing = false
    smoothScroll.stop()
    readingPosition.savePosition()
  }
  const handleScrollUp = () => {
    // If all messages fit into the view, the list can't be scrolled, so it keeps following new
    // text.
    if (list.scrollHeight > list.clientHeight) stopFollowing()
  }
  const savePositionUnlessFollowing = () => {
    if (!isFollowing) readingPosition.savePosition()
  }

  const handleScroll = () => {
    const cause = causeDetector.detectCause(takeScrolledDistance())
    if (cause === 'user reached the end') isFollowing = true
    else if (cause === 'user scrolled up') handleScrollUp()
    else if (cause === 'other') savePositionUnlessFollowing()
  }
  /** Handles a change of the scroll position whose event hasn't fired yet. */
  const handlePendingScroll = () => {
    if (hasUnhandledScrolling()) handleScroll()
  }
  const handleHeightChange = () => {
    handlePendingScroll()
    causeDetector.updateEnd()
    if (isFollowing) return scrollToEnd()
    const shift = readingPosition.getShift()
    if (Math.abs(shift) >= 1) scrollListBy(shift)
  }

  const controller = new AbortController()
  const { signal } = controller
  // Listen in the capture phase, so that this runs before the list's own scroll handler renders
  // other messages.
  list.addEventListener('scroll', handleScroll, { passive: true, signal, capture: true })
  // At the last scroll event, the messages at the new position may not have rendered yet, so save
  // the reading position again.
  list.addEventListener('scrollend', savePositionUnlessFollowing, { passive: true, signal })
  watchScrollInput(list, signal, {
    onScrollUp: handleScrollUp,
    onScrollToFirst() {
      handleScrollUp()
      list.scrollTop = 0
    },
    onScrollToLast: followNewest,
  })
  watchContentToggles(list, signal, {
    onStart() {
      // Keep the scroll position while content expands, so that the user can read it from its
      // beginning.
      stopFollowing()
      causeDetector.setContentToggling(true)
    },
    onEnd() {
      causeDetector.setContentToggling(false)
      isFollowing ||= getDistanceToEnd() <= END_TOLERANCE
    },
  })
  const resizeObserver = new ResizeObserver(handleHeightChange)
  resizeObserver.observe(list)

  return {
    isFollowing: () => isFollowing,
    jumpToLatest: followNewest,
    heightChanged: handleHeightChange,
    scrollWithoutUnfollowing(scroll) {
      handlePendingScroll()
      runAppScroll(scroll)
    },
    stop() {
      controller.abort()
      resizeObserver.disconnect()
      smoothScroll.stop()
    },
  }
}

import { createRecentEnds } from './createRecentEnds.ts'
import { createSmoothScroll } from './createSmoothScroll.ts'
import { createScrollTracker } from './createScrollTracker.ts'
import { createScrollAnchor } from './scrollAnchor.ts'
import {
  getScrollTargetOfKey,
  isInEditableField,
  isScrollUpKey,
  watchUpwardScrolling,
} from './scrollInput.ts'
import { watchContentToggles } from './watchContentToggles.ts'

/** The list counts as scrolled to the end if it's within this distance, in pixels. */
const END_TOLERANCE = 8
/**
 * For this time after a conversation is opened, in ms, the list jumps to the end instead of
 * scrolling smoothly, because the heights of messages still change.
 */
const INITIAL_JUMP_MS = 1000

/**
 * Why the list has scrolled:
 * - `contentShortened`: the list is still at its end, but its content has become shorter.
 * - `reachedEnd`: the user has scrolled down to the end.
 * - `scrolledUp`: the user has scrolled up.
 * - `other`: anything else, such as smooth scrolling or scrolling down within the list.
 */
type ScrollCause = 'contentShortened' | 'reachedEnd' | 'scrolledUp' | 'other'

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
  adjustScroll(scroll: () => void): void
  stop(): void
}

/**
 * Keeps the newest line of a conversation in view until the user scrolls up. After that, it keeps
 * the user's reading position.
 */
export function keepNewestMessageInView(list: HTMLElement): Follower {
  const anchor = createScrollAnchor(list)
  const openedAt = performance.now()
  let isFollowing = true

  const getMaxScrollPosition = () => list.scrollHeight - list.clientHeight
  const getDistanceToEnd = () => getMaxScrollPosition() - list.scrollTop
  const { scrollByApp, scrollListBy, hasUnhandledScrolling, takeScrolledDistance } =
    createScrollTracker(list)
  const smoothScroll = createSmoothScroll(getDistanceToEnd, scrollListBy)
  // New text can arrive between scrolling to the end and the scroll event. That event still has to
  // count as reaching the end.
  const recentEnds = createRecentEnds(getMaxScrollPosition)
  const updateRecentEnds = () => {
    // Expanding content moves the end of the list down. Forget where it was before, because a user
    // who scrolls to that position hasn't scrolled to the end. `contentToggles` is created below,
    // because its callbacks need the following functions.
    if (contentToggles.isRunning()) recentEnds.reset()
    else recentEnds.update()
  }

  const stopFollowingAndSavePosition = () => {
    isFollowing = false
    smoothScroll.stop()
    anchor.savePosition()
  }
  const stopFollowingIfScrollable = () => {
    // If all messages fit into the view, the list can't be scrolled, so it keeps following new
    // text.
    if (list.scrollHeight > list.clientHeight) stopFollowingAndSavePosition()
  }
  const scrollToEndIfFollowing = () => {
    if (!isFollowing) return
    if (performance.now() - openedAt < INITIAL_JUMP_MS) scrollListBy(getDistanceToEnd())
    else smoothScroll.start()
  }

  const getScrollCause = (scrolledBy: number): ScrollCause => {
    if (scrolledBy < 0 && getDistanceToEnd() <= 1) return 'contentShortened'
    const isAtEnd = list.scrollTop >= recentEnds.getSmallest() - END_TOLERANCE
    if (scrolledBy > 0 && isAtEnd) return 'reachedEnd'
    // During smooth scrolling to the end, an upward movement can be a correction that the user
    // hasn't caused. But if the end is farther away than the height of the view, the user has
    // scrolled up.
    const isCorrection = smoothScroll.isRunning() && getDistanceToEnd() < list.clientHeight
    return scrolledBy < -1 && !isCorrection ? 'scrolledUp' : 'other'
  }
  const handleScroll = () => {
    const scrolledBy = takeScrolledDistance()
    updateRecentEnds()
    switch (getScrollCause(scrolledBy)) {
      case 'contentShortened':
        break
      case 'reachedEnd':
        isFollowing = true
        break
      case 'scrolledUp':
        stopFollowingIfScrollable()
        break
      case 'other':
        if (!isFollowing) anchor.savePosition()
    }
  }
  const handleScrollEnd = () => {
    if (!isFollowing) anchor.savePosition()
  }
  /** Handles a change of the scroll position whose event hasn't fired yet. */
  const handlePendingScroll = () => {
    if (hasUnhandledScrolling()) handleScroll()
  }
  const handleHeightChange = () => {
    handlePendingScroll()
    updateRecentEnds()
    if (isFollowing) return scrollToEndIfFollowing()
    const shift = anchor.getShift()
    if (Math.abs(shift) >= 1) scrollListBy(shift)
  }
  const jumpToLatest = () => {
    isFollowing = true
    scrollToEndIfFollowing()
  }
  const handleKeyDown = (event: KeyboardEvent) => {
    if (isInEditableField(event)) return
    const targetEnd = getScrollTargetOfKey(event)
    // Handle the keys for scrolling to the first or last message, such as Home and End. The browser
    // would scroll to an estimated position, because the messages in between aren't rendered.
    if (targetEnd) event.preventDefault()
    if (targetEnd === 'last') jumpToLatest()
    else if (isScrollUpKey(event)) stopFollowingIfScrollable()
    if (targetEnd === 'first') list.scrollTop = 0
  }

  const controller = new AbortController()
  const { signal } = controller
  const passiveOptions = { passive: true, signal }
  // Listen in the capture phase, so that this runs before the list's own scroll handler renders
  // other messages.
  list.addEventListener('scroll', handleScroll, { ...passiveOptions, capture: true })
  list.addEventListener('scrollend', handleScrollEnd, passiveOptions)
  watchUpwardScrolling(list, stopFollowingIfScrollable, signal)
  list.addEventListener('keydown', handleKeyDown, { signal })
  const contentToggles = watchContentToggles(list, signal, {
    // Keep the scroll position while content expands, so that the user can read it from its
    // beginning.
    onStart: stopFollowingAndSavePosition,
    onEnd() {
      recentEnds.reset()
      isFollowing ||= getDistanceToEnd() <= END_TOLERANCE
    },
  })
  const resizeObserver = new ResizeObserver(handleHeightChange)
  resizeObserver.observe(list)

  return {
    isFollowing: () => isFollowing,
    jumpToLatest,
    heightChanged: handleHeightChange,
    adjustScroll(scroll) {
      handlePendingScroll()
      scrollByApp(scroll)
    },
    stop() {
      controller.abort()
      resizeObserver.disconnect()
      smoothScroll.stop()
    },
  }
}

import { createRecentEnds } from './createRecentEnds.ts'
import { createSmoothScroll } from './createSmoothScroll.ts'
import { createScrollAnchor } from './scrollAnchor.ts'
import {
  getScrollTargetOfKey,
  isInEditableField,
  isScrollUpKey,
  watchUpwardScrolling,
} from './scrollInput.ts'

/** The list counts as scrolled to the end if it's within this distance, in pixels. */
const END_TOLERANCE = 8
/**
 * For this time after a conversation is opened, in ms, the list jumps to the end instead of
 * scrolling smoothly, because the heights of messages still change.
 */
const INITIAL_JUMP_MS = 1000
/** Expanded or collapsed content has reached its final height after this time. */
const TOGGLE_ANIMATION_MS = 300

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
  /** The last known scroll position, to detect in which direction the user scrolls. */
  let lastTop = list.scrollTop
  /** Whether content is being expanded or collapsed, which also moves the end of the list. */
  let isToggling = false

  const getMaxScrollPosition = () => list.scrollHeight - list.clientHeight
  const getDistanceToEnd = () => getMaxScrollPosition() - list.scrollTop
  const scrollListBy = (distance: number) => {
    list.scrollTop += distance
    lastTop = list.scrollTop
  }
  const smoothScroll = createSmoothScroll(getDistanceToEnd, scrollListBy)
  const recentEnds = createRecentEnds(getMaxScrollPosition)
  const updateRecentEnds = () => {
    // Expanding content moves the end of the list down. Forget where it was before, because a user
    // who scrolls to that position hasn't scrolled to the end.
    if (isToggling) recentEnds.reset()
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

  const handleScroll = () => {
    const scrolledBy = list.scrollTop - lastTop
    updateRecentEnds()
    const isAtEnd = list.scrollTop >= recentEnds.getSmallest() - END_TOLERANCE
    lastTop = list.scrollTop
    // If the list has moved up but is still at its end, its content has become shorter. Ignore
    // this, because the user hasn't scrolled.
    if (scrolledBy < 0 && getDistanceToEnd() <= 1) return
    // During smooth scrolling to the end, an upward movement can be a correction that the user
    // hasn't caused. But if the end is farther away than the height of the view, the user has
    // scrolled up.
    const isCorrection = smoothScroll.isRunning() && getDistanceToEnd() < list.clientHeight
    if (scrolledBy > 0 && isAtEnd) isFollowing = true
    else if (scrolledBy < -1 && !isCorrection) stopFollowingIfScrollable()
    else if (!isFollowing) anchor.savePosition()
  }
  const handleScrollEnd = () => {
    if (!isFollowing) anchor.savePosition()
  }
  /** Handles a change of the scroll position whose event hasn't fired yet. */
  const handlePendingScroll = () => {
    if (list.scrollTop !== lastTop) handleScroll()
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
  /**
   * Keeps the scroll position while content expands, so that the user can read the content from its
   * beginning.
   */
  const handleClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest(TOGGLE_SELECTOR))) return
    stopFollowingAndSavePosition()
    isToggling = true
    const handleContentToggleEnd = () => {
      updateRecentEnds()
      isToggling = false
      isFollowing ||= getDistanceToEnd() <= END_TOLERANCE
    }
    // Start the timer in the next frame, because on slow devices, it takes a while until the
    // content starts to expand.
    requestAnimationFrame(() => setTimeout(handleContentToggleEnd, TOGGLE_ANIMATION_MS))
  }

  const listening = new AbortController()
  const { signal } = listening
  const passive = { passive: true, signal }
  // Listen in the capture phase, so that this runs before the list's own scroll handler renders
  // other messages.
  list.addEventListener('scroll', handleScroll, { ...passive, capture: true })
  list.addEventListener('scrollend', handleScrollEnd, passive)
  watchUpwardScrolling(list, stopFollowingIfScrollable, signal)
  list.addEventListener('keydown', handleKeyDown, { signal })
  list.addEventListener('click', handleClick, { signal })
  const resizeObserver = new ResizeObserver(handleHeightChange)
  resizeObserver.observe(list)

  return {
    isFollowing: () => isFollowing,
    jumpToLatest,
    heightChanged: handleHeightChange,
    adjustScroll(scroll) {
      handlePendingScroll()
      scroll()
      lastTop = list.scrollTop
    },
    stop() {
      listening.abort()
      resizeObserver.disconnect()
      smoothScroll.stop()
    },
  }
}

const TOGGLE_SELECTOR = 'summary, [aria-expanded]:not([aria-haspopup])'

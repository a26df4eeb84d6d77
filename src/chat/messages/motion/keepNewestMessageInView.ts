import { prefersReducedMotion } from '../../../kit/motion/index.ts'
import { createScrollAnchor } from './scrollAnchor.ts'

/** The list counts as scrolled to the end if it's within this distance, in pixels. */
const END_TOLERANCE = 8
/**
 * For this time after a conversation is opened, in ms, the list jumps to the end instead of
 * scrolling smoothly, because the heights of messages still change.
 */
const INITIAL_JUMP_MS = 1000
/**
 * Each step of the smooth scrolling depends on the time since the last frame. This is the maximum
 * time that counts, in ms. Without it, the list would jump after the tab was suspended.
 */
const MAX_STEP_MS = 64
/** Maximum delay of scroll events on slow devices, in ms. */
const SCROLL_EVENT_DELAY_MS = 500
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
  let frame = 0
  let lastStepAt: number | null = null
  let lastTop = list.scrollTop
  const getMaxScrollPosition = () => list.scrollHeight - list.clientHeight
  /**
   * Recent maximum scroll positions of the list. When the user scrolls to the end, new text may
   * make the list longer before the scroll event arrives. The event is therefore compared with
   * these earlier positions, too.
   */
  let recentEnds = [{ top: getMaxScrollPosition(), at: openedAt }]
  /**
   * Whether content is being expanded or collapsed, which also moves the end of the list. In the
   * meantime, `recentEnds` only contains the current end, because the user could otherwise seem to
   * have scrolled to the end.
   */
  let isToggling = false
  const recordMaxScrollPosition = () => {
    const at = performance.now()
    // Only keep positions that were the end of the list until recently. Each was the end until the
    // next one was recorded.
    const wasEndUntilRecently = (nextEnd = { at }) =>
      !isToggling && at - nextEnd.at < SCROLL_EVENT_DELAY_MS
    recentEnds = [
      ...recentEnds.filter((_, index) => wasEndUntilRecently(recentEnds[index + 1])),
      { top: getMaxScrollPosition(), at },
    ]
  }

  const getDistanceToEnd = () => getMaxScrollPosition() - list.scrollTop
  const stopSmoothScroll = () => {
    cancelAnimationFrame(frame)
    frame = 0
    lastStepAt = null
  }
  const stopFollowingAndSavePosition = () => {
    isFollowing = false
    stopSmoothScroll()
    anchor.savePosition()
  }
  const stopFollowingIfScrollable = () => {
    // If all messages fit into the view, the list can't be scrolled, so it keeps following new
    // text.
    if (list.scrollHeight > list.clientHeight) stopFollowingAndSavePosition()
  }
  const scrollListBy = (distance: number) => {
    list.scrollTop += distance
    lastTop = list.scrollTop
  }
  const animateScrollStep = (now: number) => {
    const distance = getDistanceToEnd()
    if (distance <= 1 || prefersReducedMotion()) {
      scrollListBy(distance)
      return stopSmoothScroll()
    }
    const elapsed = lastStepAt === null ? 16 : Math.min(now - lastStepAt, MAX_STEP_MS)
    lastStepAt = now
    // Scroll by at least one pixel, because browsers round the scroll position, and a smaller step
    // would have no effect.
    scrollListBy(Math.max(1, distance * (1 - Math.exp(-elapsed / 40))))
    frame = requestAnimationFrame(animateScrollStep)
  }
  const scrollToEndIfFollowing = () => {
    if (!isFollowing) return
    if (performance.now() - openedAt < INITIAL_JUMP_MS) scrollListBy(getDistanceToEnd())
    else if (!frame) frame = requestAnimationFrame(animateScrollStep)
  }

  const handleScroll = () => {
    const moved = list.scrollTop - lastTop
    recordMaxScrollPosition()
    const isAtEnd = list.scrollTop >= Math.min(...recentEnds.map(({ top }) => top)) - END_TOLERANCE
    lastTop = list.scrollTop
    // If the list has moved up but is still at its end, its content has become shorter. Ignore
    // this, because the user hasn't scrolled.
    if (moved < 0 && getDistanceToEnd() <= 1) return
    // During smooth scrolling to the end, an upward movement can be a correction that the user
    // hasn't caused. But if the end is farther away than the height of the view, the user has
    // scrolled up.
    const isCorrection = frame !== 0 && getDistanceToEnd() < list.clientHeight
    if (moved > 0 && isAtEnd) isFollowing = true
    else if (moved < -1 && !isCorrection) stopFollowingIfScrollable()
    else if (!isFollowing) anchor.savePosition()
  }
  /** Handles a change of the scroll position whose event hasn't fired yet. */
  const handlePendingScroll = () => {
    if (list.scrollTop !== lastTop) handleScroll()
  }
  const handleHeightChange = () => {
    handlePendingScroll()
    recordMaxScrollPosition()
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
      recordMaxScrollPosition()
      isToggling = false
      isFollowing ||= getDistanceToEnd() <= END_TOLERANCE
    }
    // Start the timer in the next frame, because on slow devices, it takes a while until the
    // content starts to expand.
    requestAnimationFrame(() => setTimeout(handleContentToggleEnd, TOGGLE_ANIMATION_MS))
  }
  let lastTouchY = 0
  const listening = new AbortController()
  const { signal } = listening
  const passive = { passive: true, signal }
  // Listen in the capture phase, so that this runs before the list's own scroll handler renders
  // other messages.
  list.addEventListener('scroll', handleScroll, { ...passive, capture: true })
  list.addEventListener(
    'scrollend',
    () => {
      if (!isFollowing) anchor.savePosition()
    },
    passive,
  )
  list.addEventListener(
    'wheel',
    ({ deltaY }) => {
      if (deltaY < 0) stopFollowingIfScrollable()
    },
    passive,
  )
  list.addEventListener(
    'touchstart',
    ({ touches }) => (lastTouchY = touches[0]?.clientY ?? 0),
    passive,
  )
  list.addEventListener(
    'touchmove',
    ({ touches }) => {
      const touchY = touches[0]?.clientY ?? lastTouchY
      if (touchY > lastTouchY) stopFollowingIfScrollable()
      lastTouchY = touchY
    },
    passive,
  )
  // Stop following new text when the user clicks the scroll bar. The target of the event is then
  // the list itself.
  list.addEventListener(
    'mousedown',
    ({ target }) => {
      if (target === list) stopFollowingIfScrollable()
    },
    { signal },
  )
  list.addEventListener('keydown', handleKeyDown, { signal })
  list.addEventListener('click', handleClick, { signal })
  const resized = new ResizeObserver(handleHeightChange)
  resized.observe(list)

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
      resized.disconnect()
      stopSmoothScroll()
    },
  }
}

const TOGGLE_SELECTOR = 'summary, [aria-expanded]:not([aria-haspopup])'

const EDITABLE_SELECTOR =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
const isInEditableField = ({ target }: KeyboardEvent) =>
  target instanceof Element && target.closest(EDITABLE_SELECTOR) !== null

const UP_KEYS = ['ArrowUp', 'PageUp', 'Home']
const isScrollUpKey = ({ key, shiftKey }: KeyboardEvent) =>
  UP_KEYS.includes(key) || (key === ' ' && shiftKey)

/**
 * Returns which end of the list a key scrolls to, or null. Home and End scroll there, and so does
 * Command with the up or down arrow. Other combinations select text or are browser shortcuts.
 */
function getScrollTargetOfKey({
  key,
  metaKey,
  ctrlKey,
  altKey,
  shiftKey,
}: KeyboardEvent): 'first' | 'last' | null {
  if (ctrlKey || altKey || shiftKey) return null
  if (metaKey ? key === 'ArrowUp' : key === 'Home') return 'first'
  return (metaKey ? key === 'ArrowDown' : key === 'End') ? 'last' : null
}

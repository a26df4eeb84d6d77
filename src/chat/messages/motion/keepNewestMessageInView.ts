import { prefersReducedMotion } from '../../../kit/motion/index.ts'
import { createScrollAnchor } from './scrollAnchor.ts'

/** The list counts as scrolled to the end if it's within this distance, in pixels. */
const END_TOLERANCE = 8
/**
 * After opening a conversation, the list jumps to the end instead of scrolling smoothly, because
 * messages still change their heights.
 */
const INITIAL_JUMP_MS = 1000
/**
 * Maximum time between two frames that the smooth scrolling makes up for, in ms. Without this
 * limit, the list would jump after the tab was suspended.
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
   * Recent scroll positions at which the list was at its end. If the user scrolls to the end, new
   * text may move it before the scroll event arrives, so the event is compared with these
   * positions, too.
   */
  let recentEnds = [{ top: getMaxScrollPosition(), at: openedAt }]
  /**
   * Whether content is being expanded or collapsed. This moves the end of the list, too, but
   * `recentEnds` must not include its earlier positions then.
   */
  let isToggling = false
  const recordMaxScrollPosition = () => {
    const at = performance.now()
    // Each position was valid until the next one was recorded.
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
    // Ignore upward movement if the list is still at its end. Shrinking content causes it, and not
    // the user.
    if (moved < 0 && getDistanceToEnd() <= 1) return
    // During smooth scrolling, the position may be corrected, but never by the height of the whole
    // view.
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
    // Scroll to the first or last message here. The browser would scroll to an estimated position,
    // because the messages in between aren't rendered.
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
  // Capture the event before the list handles it and renders other messages.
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
 * Returns the end of the list to which a key scrolls. With other modifier keys, these keys select
 * text or belong to the browser.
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

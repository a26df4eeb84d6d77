import { prefersReducedMotion } from '../../../kit/motion/index.ts'
import { createScrollAnchor } from './scrollAnchor.ts'

/** Distance to the end at which the list still counts as being there, in pixels. */
const NEAR = 8
/**
 * After opening a conversation, the list jumps to the end instead of scrolling smoothly, because
 * messages still change their heights.
 */
const LANDING_MS = 1000
/** Longest step of the smooth scrolling, so that it doesn't jump after the tab was suspended. */
const MAX_STEP_MS = 64
/** On slow devices, scroll events may arrive this late. */
const HEARD_MS = 500
/** Expanded or collapsed content has reached its final height after this time. */
const TOGGLED_MS = 300

export interface Follower {
  /** Whether the newest line is kept in view. If not, the user's reading position is. */
  isFollowing(): boolean
  /** Scrolls to the newest line from anywhere in the list. */
  jumpToLatest(): void
  /** Keeps the newest line in view, or the user's reading position after scrolling up. */
  heightChanged(): void
  /** Runs a correction of the scroll position, which must not count as scrolling by the user. */
  correct(scroll: () => void): void
  stop(): void
}

/**
 * Keeps the newest line of a conversation in view until the user scrolls up. After that, it keeps
 * the user's reading position.
 */
export function followNewest(list: HTMLElement): Follower {
  const anchor = createScrollAnchor(list)
  const openedAt = performance.now()
  let isFollowing = true
  let frame = 0
  let lastStepAt: number | null = null
  let lastTop = list.scrollTop
  const end = () => list.scrollHeight - list.clientHeight
  /**
   * Recent positions of the end, which may have moved before the event of the user's scrolling
   * arrives.
   */
  let ends = [{ top: end(), at: openedAt }]
  /**
   * Expanding or collapsing content moves the end, too, but its earlier positions don't count then.
   */
  let isToggling = false
  const noteEnd = () => {
    const at = performance.now()
    // Each position was valid until the next one was recorded.
    const isRecent = (next = { at }) => !isToggling && at - next.at < HEARD_MS
    ends = [...ends.filter((_, index) => isRecent(ends[index + 1])), { top: end(), at }]
  }

  const distanceToEnd = () => end() - list.scrollTop
  const stopGliding = () => {
    cancelAnimationFrame(frame)
    frame = 0
    lastStepAt = null
  }
  const holdPosition = () => {
    isFollowing = false
    stopGliding()
    anchor.hold()
  }
  const stopFollowing = () => {
    // Content that fits into the view can't be scrolled.
    if (list.scrollHeight > list.clientHeight) holdPosition()
  }
  const moveBy = (distance: number) => {
    list.scrollTop += distance
    lastTop = list.scrollTop
  }
  const step = (now: number) => {
    const distance = distanceToEnd()
    if (distance <= 1 || prefersReducedMotion()) {
      moveBy(distance)
      return stopGliding()
    }
    const elapsed = lastStepAt === null ? 16 : Math.min(now - lastStepAt, MAX_STEP_MS)
    lastStepAt = now
    // Browsers round the scroll position, so a smaller step would have no effect.
    moveBy(Math.max(1, distance * (1 - Math.exp(-elapsed / 40))))
    frame = requestAnimationFrame(step)
  }
  const follow = () => {
    if (!isFollowing) return
    if (performance.now() - openedAt < LANDING_MS) moveBy(distanceToEnd())
    else if (!frame) frame = requestAnimationFrame(step)
  }

  const onScroll = () => {
    const moved = list.scrollTop - lastTop
    noteEnd()
    const isAtEnd = list.scrollTop >= Math.min(...ends.map(({ top }) => top)) - NEAR
    lastTop = list.scrollTop
    // Shrinking content moves the list up, too, but it's still at its end.
    if (moved < 0 && distanceToEnd() <= 1) return
    // During smooth scrolling, the position may be corrected, but never by the height of the whole
    // view.
    const isSetBack = frame !== 0 && distanceToEnd() < list.clientHeight
    if (moved > 0 && isAtEnd) isFollowing = true
    else if (moved < -1 && !isSetBack) stopFollowing()
    else if (!isFollowing) anchor.hold()
  }
  /** The event of the last scrolling may still be pending. */
  const catchUp = () => {
    if (list.scrollTop !== lastTop) onScroll()
  }
  const heightChanged = () => {
    catchUp()
    noteEnd()
    if (isFollowing) return follow()
    const shift = anchor.shift()
    if (Math.abs(shift) >= 1) moveBy(shift)
  }
  const jumpToLatest = () => {
    isFollowing = true
    follow()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (isWriting(event)) return
    const wanted = endOf(event)
    // The browser would scroll to an estimated position, because the messages in between aren't
    // rendered.
    if (wanted) event.preventDefault()
    if (wanted === 'last') jumpToLatest()
    else if (scrollsUp(event)) stopFollowing()
    if (wanted === 'first') list.scrollTop = 0
  }
  /** Keeps the position while content expands, so that the user can read it from its beginning. */
  const onClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest(TOGGLES))) return
    holdPosition()
    isToggling = true
    const finish = () => {
      noteEnd()
      isToggling = false
      isFollowing ||= distanceToEnd() <= NEAR
    }
    // On slow devices, it takes a while until the content starts to expand.
    requestAnimationFrame(() => setTimeout(finish, TOGGLED_MS))
  }
  let touchedAt = 0
  const listening = new AbortController()
  const { signal } = listening
  const passive = { passive: true, signal }
  // Capture the event before the list handles it and renders other messages.
  list.addEventListener('scroll', onScroll, { ...passive, capture: true })
  list.addEventListener('scrollend', () => !isFollowing && anchor.hold(), passive)
  list.addEventListener('wheel', ({ deltaY }) => deltaY < 0 && stopFollowing(), passive)
  list.addEventListener(
    'touchstart',
    ({ touches }) => (touchedAt = touches[0]?.clientY ?? 0),
    passive,
  )
  list.addEventListener(
    'touchmove',
    ({ touches }) => {
      const at = touches[0]?.clientY ?? touchedAt
      if (at > touchedAt) stopFollowing()
      touchedAt = at
    },
    passive,
  )
  // The target is the list itself when its scroll bar is clicked.
  list.addEventListener('mousedown', ({ target }) => target === list && stopFollowing(), { signal })
  list.addEventListener('keydown', onKeyDown, { signal })
  list.addEventListener('click', onClick, { signal })
  const resized = new ResizeObserver(heightChanged)
  resized.observe(list)

  return {
    isFollowing: () => isFollowing,
    jumpToLatest,
    heightChanged,
    correct(scroll) {
      catchUp()
      scroll()
      lastTop = list.scrollTop
    },
    stop() {
      listening.abort()
      resized.disconnect()
      stopGliding()
    },
  }
}

const TOGGLES = 'summary, [aria-expanded]:not([aria-haspopup])'

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
const isWriting = ({ target }: KeyboardEvent) =>
  target instanceof Element && target.closest(EDITABLE) !== null

const UP_KEYS = ['ArrowUp', 'PageUp', 'Home']
const scrollsUp = ({ key, shiftKey }: KeyboardEvent) =>
  UP_KEYS.includes(key) || (key === ' ' && shiftKey)

/** With other modifier keys, these keys select text or belong to the browser. */
function endOf({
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

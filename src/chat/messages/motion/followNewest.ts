import { prefersReducedMotion } from '../../../kit/motion/index.ts'
import { createScrollAnchor } from './scrollAnchor.ts'

/** How near to the end still counts as being there. */
const NEAR = 8
/** A conversation that has just been opened takes its final heights without gliding. */
const LANDING_MS = 1000
/** The longest step of the glide: a tab that stood still doesn't jump. */
const MAX_STEP_MS = 64
/** On a slow device the page hears so late of what the user has scrolled. */
const HEARD_MS = 500
/** What opens and closes in place has then taken its height. */
const TOGGLED_MS = 300

export interface Follower {
  /** Whether the newest line is kept in view; else what is read is. */
  isFollowing(): boolean
  /** Leads to the newest line, wherever the user is. */
  jumpToLatest(): void
  /** Stays with the newest line, or with what the user reads since leaving it. */
  heightChanged(): void
  /** Runs a correction of the scroll position that isn't the user's. */
  correct(scroll: () => void): void
  stop(): void
}

/** Keeps the newest line of a conversation in view, until the user scrolls up; then what is read. */
export function followNewest(list: HTMLElement): Follower {
  const anchor = createScrollAnchor(list)
  const openedAt = performance.now()
  let isFollowing = true
  let frame = 0
  let lastStepAt: number | null = null
  let lastTop = list.scrollTop
  const end = () => list.scrollHeight - list.clientHeight
  /** Where the end was lately: it may move on before the user's scroll to it is heard of. */
  let ends = [{ top: end(), at: openedAt }]
  /** What the user opens or closes moves the end, too, but nobody scrolls to where it was. */
  let isToggling = false
  const noteEnd = () => {
    const at = performance.now()
    // Each held until the next one was noted.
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
    // What fits into the view has no other place to be at.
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
    // Browsers round the position, so a smaller step would never arrive.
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
    // What shrinks also moves the list up, but leaves it at its end.
    if (moved < 0 && distanceToEnd() <= 1) return
    // On its way down it may be set back a little, but never by a whole view.
    const isSetBack = frame !== 0 && distanceToEnd() < list.clientHeight
    if (moved > 0 && isAtEnd) isFollowing = true
    else if (moved < -1 && !isSetBack) stopFollowing()
    else if (!isFollowing) anchor.hold()
  }
  /** The event of the latest scroll may still be on its way. */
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
    // The browser aims at where an end is thought to be before all that lies between is drawn.
    if (wanted) event.preventDefault()
    if (wanted === 'last') jumpToLatest()
    else if (scrollsUp(event)) stopFollowing()
    if (wanted === 'first') list.scrollTop = 0
  }
  /** What is opened is read from its beginning: the newest line waits until that is done. */
  const onClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest(TOGGLES))) return
    holdPosition()
    isToggling = true
    const finish = () => {
      noteEnd()
      isToggling = false
      isFollowing ||= distanceToEnd() <= NEAR
    }
    // A slow device takes a while to draw what then begins to open.
    requestAnimationFrame(() => setTimeout(finish, TOGGLED_MS))
  }
  let touchedAt = 0
  const listening = new AbortController()
  const { signal } = listening
  const passive = { passive: true, signal }
  // Before the list itself hears of it, and draws other messages.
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
  // Its scroll bar.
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

/** With other keys held, these select text or belong to the browser. */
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

import { prefersReducedMotion } from '../../../kit/motion/index.ts'

/** How near to the end still counts as being there. */
const NEAR = 8
/** A conversation that has just been opened takes its final heights without gliding. */
const LANDING_MS = 1000
/** The longest step of the glide: a tab that stood still doesn't jump. */
const LONGEST_STEP_MS = 64

export interface Follower {
  /** Leads to the newest line, wherever the user is. */
  jumpToLatest(): void
  /** Stays with the newest line, unless the user has left it. */
  heightChanged(): void
  /** Runs a correction of the scroll position that isn't the user's. */
  correct(scroll: () => void): void
  stop(): void
}

/** Keeps the newest line of a conversation in view, until the user scrolls up. */
export function followNewest(list: HTMLElement): Follower {
  const openedAt = performance.now()
  let isFollowing = true
  let frame = 0
  let lastStepAt: number | null = null
  let lastTop = list.scrollTop

  const gap = () => list.scrollHeight - list.clientHeight - list.scrollTop
  const rest = () => {
    cancelAnimationFrame(frame)
    frame = 0
    lastStepAt = null
  }
  const letGo = () => {
    isFollowing = false
    rest()
  }
  const moveBy = (distance: number) => {
    list.scrollTop += distance
    lastTop = list.scrollTop
  }
  const step = (now: number) => {
    const distance = gap()
    if (distance <= 1 || prefersReducedMotion()) {
      moveBy(distance)
      return rest()
    }
    const elapsed = lastStepAt === null ? 16 : Math.min(now - lastStepAt, LONGEST_STEP_MS)
    lastStepAt = now
    // Browsers round the position, so a smaller step would never arrive.
    moveBy(Math.max(1, distance * (1 - Math.exp(-elapsed / 40))))
    frame = requestAnimationFrame(step)
  }
  const follow = () => {
    if (!isFollowing) return
    if (performance.now() - openedAt < LANDING_MS) moveBy(gap())
    else if (!frame) frame = requestAnimationFrame(step)
  }

  const onScroll = () => {
    const moved = list.scrollTop - lastTop
    lastTop = list.scrollTop
    if (moved > 0 && gap() <= NEAR) isFollowing = true
    // What shrinks also moves the list up, but leaves it at its end.
    else if (moved < -1 && gap() > 1 && !frame) letGo()
  }
  let touchedAt = 0
  const listening = new AbortController()
  const { signal } = listening
  const passive = { passive: true, signal }
  list.addEventListener('scroll', onScroll, passive)
  list.addEventListener('wheel', ({ deltaY }) => deltaY < 0 && letGo(), passive)
  list.addEventListener(
    'touchstart',
    ({ touches }) => (touchedAt = touches[0]?.clientY ?? 0),
    passive,
  )
  list.addEventListener(
    'touchmove',
    ({ touches }) => {
      const at = touches[0]?.clientY ?? touchedAt
      if (at > touchedAt) letGo()
      touchedAt = at
    },
    passive,
  )
  // Its scroll bar.
  list.addEventListener('mousedown', ({ target }) => target === list && letGo(), { signal })
  list.addEventListener('keydown', (event) => scrollsUp(event) && letGo(), { signal })
  const resized = new ResizeObserver(follow)
  resized.observe(list)

  return {
    jumpToLatest() {
      isFollowing = true
      follow()
    },
    heightChanged: follow,
    correct(scroll) {
      scroll()
      lastTop = list.scrollTop
    },
    stop() {
      listening.abort()
      resized.disconnect()
      rest()
    },
  }
}

const UP_KEYS = ['ArrowUp', 'PageUp', 'Home']
const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'

const scrollsUp = ({ key, shiftKey, target }: KeyboardEvent) =>
  (UP_KEYS.includes(key) || (key === ' ' && shiftKey)) &&
  !(target instanceof Element && target.closest(EDITABLE))

import { useEffect } from 'react'
import { getScrollBehavior } from '../../kit/motion/index.ts'
import type { Id } from '../record/review.ts'

/** A request to scroll to a finding. `requestCount` increases with each request. */
export interface Jump {
  findingId: Id
  requestCount: number
}

export const NO_JUMP: Jump = { findingId: 0, requestCount: 0 }

/**
 * Requests for which a view has already scrolled to the finding. A view that is mounted later must
 * not scroll again.
 */
const followedJumps = new WeakSet<Jump>()

const FLASH_MS = 1400

/**
 * Scrolls to the highlight of the requested finding and focuses it. `findHighlights` returns the
 * elements of the highlight, which can consist of several lines.
 */
export function useScrollToFinding(
  jump: Jump,
  findHighlights: (findingId: Id) => readonly HTMLElement[],
): void {
  useEffect(() => {
    if (jump.requestCount === 0 || followedJumps.has(jump)) return undefined
    // Wait for the next frame, because the pane with the document may have to become visible first.
    const frame = requestAnimationFrame(() => {
      const highlights = findHighlights(jump.findingId)
      const [first] = highlights
      if (!first) return
      followedJumps.add(jump)
      scrollToCenter(first)
      first.focus({ preventScroll: true })
      highlights.forEach(flashElement)
    })
    return () => cancelAnimationFrame(frame)
  })
}

/** Stops the last smooth scroll from following its element. */
let lastSmoothScroll = new AbortController()

function scrollToCenter(element: HTMLElement) {
  lastSmoothScroll.abort()
  const box = element.getBoundingClientRect()
  const behavior = Math.abs(box.top) < 2 * window.innerHeight ? getScrollBehavior() : 'instant'
  if (behavior !== 'instant') {
    lastSmoothScroll = new AbortController()
    smoothScrollTo(element, lastSmoothScroll)
    return
  }
  element.scrollIntoView({ block: 'center', behavior })
  keepElementCentered(element, SETTLED_AFTER_FRAMES)
}

/**
 * Scrolls smoothly to an element. Content that renders during the animation can move the element,
 * so scrolls again at the end, unless the user has interrupted the animation.
 */
function smoothScrollTo(element: HTMLElement, controller: AbortController) {
  const options = { capture: true, passive: true, signal: controller.signal }
  const scrollElementToCenter = () =>
    element.scrollIntoView({ block: 'center', behavior: getScrollBehavior() })
  /** Position of the element when the previous scroll ended. */
  let previousTop = Infinity
  const scrollAgainUnlessSettled = ({ target }: Event) => {
    if (!(target instanceof Node && target.contains(element))) return
    const { top } = element.getBoundingClientRect()
    const hasSettled = Math.abs(top - previousTop) < 1
    if (hasSettled) controller.abort()
    else scrollElementToCenter()
    previousTop = top
  }
  window.addEventListener('scrollend', scrollAgainUnlessSettled, options)
  for (const eventType of ['wheel', 'touchstart', 'pointerdown', 'keydown'])
    window.addEventListener(eventType, () => controller.abort(), options)
  scrollElementToCenter()
}

/**
 * Keeps centering the element for some frames after scrolling to it. Nearby pages only get their
 * real height when they render, which moves the element.
 */
function keepElementCentered(element: HTMLElement, frameCount: number) {
  if (frameCount === 0) return
  requestAnimationFrame(() => {
    element.scrollIntoView({ block: 'center', behavior: 'instant' })
    keepElementCentered(element, frameCount - 1)
  })
}

const SETTLED_AFTER_FRAMES = 4

/**
 * Draws attention to an element by briefly showing a ring around it, in the element's own color.
 */
export function flashElement(element: Element): void {
  const createHighlightRingStyle = (width: number) => ({
    boxShadow: `0 0 0 ${width}px var(--qv-risk, currentcolor)`,
  })
  element.animate?.(
    [createHighlightRingStyle(4), createHighlightRingStyle(6), createHighlightRingStyle(0)],
    {
      duration: FLASH_MS,
      easing: 'ease-out',
    },
  )
}

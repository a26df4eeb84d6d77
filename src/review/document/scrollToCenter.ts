import { getScrollBehavior, prefersReducedMotion } from '../../kit/motion/index.ts'

/** Stops the last smooth scroll from following its element. */
let lastSmoothScroll = new AbortController()

/**
 * Scrolls an element to the center of the document. Pages only get their real height when they
 * render, which can move the element, so this scrolls again until the element stays in place.
 */
export function scrollToCenter(element: HTMLElement): void {
  lastSmoothScroll.abort()
  const isNearby = Math.abs(element.getBoundingClientRect().top) < 2 * window.innerHeight
  if (isNearby && !prefersReducedMotion()) scrollSmoothly(element)
  else jumpTo(element)
}

/** The number of frames after a jump in which nearby pages may still move the element. */
const SETTLED_AFTER_FRAMES = 4

function jumpTo(element: HTMLElement, remainingFrames = SETTLED_AFTER_FRAMES) {
  element.scrollIntoView({ block: 'center', behavior: 'instant' })
  if (remainingFrames > 0) requestAnimationFrame(() => jumpTo(element, remainingFrames - 1))
}

/** Scrolls again whenever an animation has ended, unless the user interrupts it. */
function scrollSmoothly(element: HTMLElement) {
  const controller = new AbortController()
  lastSmoothScroll = controller
  const stop = () => controller.abort()
  const scroll = () => element.scrollIntoView({ block: 'center', behavior: getScrollBehavior() })

  /** Position of the element at the end of the previous animation. */
  let previousTop = Infinity
  const handleScrollEnd = ({ target }: Event) => {
    const isContainer = target instanceof Node && target.contains(element)
    if (!isContainer) return
    const { top } = element.getBoundingClientRect()
    const hasMoved = Math.abs(top - previousTop) >= 1
    previousTop = top
    if (hasMoved) scroll()
    else stop()
  }

  const options = { capture: true, passive: true, signal: controller.signal }
  window.addEventListener('scrollend', handleScrollEnd, options)
  for (const userAction of ['wheel', 'touchstart', 'pointerdown', 'keydown'])
    window.addEventListener(userAction, stop, options)
  scroll()
}

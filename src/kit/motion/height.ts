import { canAnimate, HEIGHT_TIMING, onReducedMotionEnabled } from './timing.ts'

interface HeightAnimation {
  open: boolean
  /** Ends the animation in its final state. */
  finish(): void
  /**
   * Stops the animation without applying its final state, for example because another animation
   * replaces it.
   */
  cancel(): void
}

const heightAnimations = new Map<HTMLElement, HeightAnimation>()

export const isCollapsing = (element: HTMLElement): boolean =>
  heightAnimations.get(element)?.open === false

export function finishHeightAnimations(): void {
  for (const move of heightAnimations.values()) move.finish()
}

/**
 * Animates an element between the height of its content and its closed height. It starts from the
 * current height, so a second click reverses the animation. The content must already be rendered.
 * `applyFinalState` sets the final state, immediately if there is no animation.
 */
export function animateHeight(
  element: HTMLElement,
  open: boolean,
  getClosedHeight: () => number,
  applyFinalState: () => void,
): void {
  const runningAnimation = heightAnimations.get(element)
  const start = runningAnimation || !open ? getHeight(element) : getClosedHeight()
  runningAnimation?.cancel()
  if (!canAnimate(element)) return applyFinalState()

  const end = open ? getHeight(element) : getClosedHeight()
  const { overflow } = element.style
  // Use `clip`, because content with `overflow: hidden` could still scroll, for example to a
  // focused field, and move away from the pointer.
  element.style.overflow = 'clip'
  const animation = element.animate(
    { height: [`${start}px`, `${end}px`] },
    { ...HEIGHT_TIMING, fill: 'forwards' },
  )
  const heightAnimation: HeightAnimation = {
    open,
    cancel() {
      heightAnimations.delete(element)
      stopWatching()
      element.style.overflow = overflow
      animation.cancel()
    },
    finish() {
      if (heightAnimations.get(element) !== heightAnimation) return
      applyFinalState()
      heightAnimation.cancel()
    },
  }
  const stopWatching = onReducedMotionEnabled(heightAnimation.finish)
  heightAnimations.set(element, heightAnimation)
  animation.finished.then(heightAnimation.finish, heightAnimation.finish)
}

const getHeight = (element: HTMLElement) => element.getBoundingClientRect().height

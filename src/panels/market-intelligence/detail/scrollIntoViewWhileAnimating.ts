import { getScrollBehavior } from '../../../kit/motion/index.ts'

/**
 * Scrolls an element into view, and keeps it there until the animations around it have ended.
 * Returns a function that stops this.
 */
export function scrollIntoViewWhileAnimating(
  element: Element | null | undefined,
  animatedElements: readonly Element[],
): () => void {
  let frame = 0
  const scrollUntilAnimationsEnd = () => {
    const isMoving = animatedElements.some((part) => part.getAnimations().length > 0)
    element?.scrollIntoView({
      block: 'nearest',
      behavior: isMoving ? 'instant' : getScrollBehavior(),
    })
    if (isMoving) frame = requestAnimationFrame(scrollUntilAnimationsEnd)
  }
  scrollUntilAnimationsEnd()
  return () => cancelAnimationFrame(frame)
}

import { getScrollBehavior } from '../../../kit/motion/index.ts'

/** Keeps an expanded element in view while the elements around it are animated. */
export function keepInView(
  element: Element | null | undefined,
  animatedElements: readonly Element[],
): () => void {
  let frame = 0
  const keepScrolling = () => {
    const isMoving = animatedElements.some((part) => part.getAnimations().length > 0)
    element?.scrollIntoView({
      block: 'nearest',
      behavior: isMoving ? 'instant' : getScrollBehavior(),
    })
    if (isMoving) frame = requestAnimationFrame(keepScrolling)
  }
  keepScrolling()
  return () => cancelAnimationFrame(frame)
}

import { scrollMotion } from '../../../kit/motion/index.ts'

/** Keeps an expanded element in view while the elements around it are animated. */
export function keepInView(
  opened: Element | null | undefined,
  around: readonly Element[],
): () => void {
  let frame = 0
  const follow = () => {
    const isMoving = around.some((part) => part.getAnimations().length > 0)
    opened?.scrollIntoView({ block: 'nearest', behavior: isMoving ? 'instant' : scrollMotion() })
    if (isMoving) frame = requestAnimationFrame(follow)
  }
  follow()
  return () => cancelAnimationFrame(frame)
}

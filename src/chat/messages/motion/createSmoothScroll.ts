import { prefersReducedMotion } from '../../../kit/motion/index.ts'

/** Duration of the first step, in ms: one frame at 60 Hz. */
const FIRST_STEP_MS = 16
/**
 * Each step depends on the time since the last frame. This is the maximum time that counts, in ms.
 * Without it, the list would jump after the tab was suspended.
 */
const MAX_STEP_MS = 64
/** After this time, in ms, 37% of the distance is left. */
const SMOOTHING_MS = 40

/** Scrolls smoothly to the end of a list, even if the list becomes longer in the meantime. */
export function createSmoothScroll(
  getDistanceToEnd: () => number,
  scrollListBy: (distance: number) => void,
) {
  let frame = 0
  let lastStepAt: number | null = null

  const stop = () => {
    cancelAnimationFrame(frame)
    frame = 0
    lastStepAt = null
  }
  const animateScrollStep = (now: number) => {
    const distance = getDistanceToEnd()
    if (distance <= 1 || prefersReducedMotion()) {
      scrollListBy(distance)
      stop()
      return
    }
    const elapsed = lastStepAt === null ? FIRST_STEP_MS : Math.min(now - lastStepAt, MAX_STEP_MS)
    lastStepAt = now
    const step = distance * (1 - Math.exp(-elapsed / SMOOTHING_MS))
    // Scroll by at least one pixel, because browsers round the scroll position, and a smaller step
    // would have no effect.
    scrollListBy(Math.max(1, step))
    frame = requestAnimationFrame(animateScrollStep)
  }

  return {
    start() {
      if (!frame) frame = requestAnimationFrame(animateScrollStep)
    },
    stop,
    isRunning: () => frame !== 0,
  }
}

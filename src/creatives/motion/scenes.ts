import type { DesignMotion, DesignPage, PageAnimation } from '../document/records.ts'

/**
 * Default settings for animated designs. They apply when animation is enabled, and in previews of
 * designs without animation.
 */
export const DEFAULT_MOTION: DesignMotion = {
  scene_seconds: 4,
  transition: 'fade',
  text_effect: 'rise',
  photo_effect: 'zoom',
}

/** Returns the default animation style of a page. */
export const defaultPageAnimation = (
  preset: PageAnimation['preset'] = 'subtle',
): Required<Omit<PageAnimation, 'seconds'>> => ({
  preset,
  phase: 'in',
  duration: 0.6,
  stagger: 0.12,
})

type Motion = DesignMotion | null | undefined

/** Returns how long a page is shown in an animated design, in seconds. */
export const sceneSeconds = ({ animation }: Pick<DesignPage, 'animation'>, motion: Motion) =>
  animation?.seconds ?? motion?.scene_seconds ?? DEFAULT_MOTION.scene_seconds

/** Returns the total duration of an animated design, in seconds. */
export const animationSeconds = (scenes: readonly DesignPage[], motion: Motion): number =>
  scenes.reduce((sum, scene) => sum + sceneSeconds(scene, motion), 0)

/**
 * The scene (page) of an animated design that is visible at one moment, with its transition from
 * the previous one.
 */
export interface SceneMoment {
  index: number
  /** Seconds since the start of the scene. */
  sceneTime: number
  length: number
  /** Time in the whole animation at which the scene starts, in seconds. */
  offset: number
  total: number
  /** Index of the previous scene, as long as it is partly visible. */
  previous: number | null
  opacity: number
  /** How far the scene still has to slide in from the right, in pixels of the page. */
  x: number
}

/** Duration of the transition between two scenes of an animated design. */
const TRANSITION_SECONDS = 0.45

export function sceneAtTime(
  time: number,
  scenes: readonly DesignPage[],
  motion: Motion,
  width: number,
): SceneMoment {
  const lengths = scenes.map((scene) => sceneSeconds(scene, motion))
  const total = lengths.reduce((sum, length) => sum + length, 0)
  const clampedTime = clamp(time, 0, Math.max(0, total - 0.000_001))
  let index = 0
  let offset = 0
  while (index < scenes.length - 1 && clampedTime >= offset + lengths[index]!)
    offset += lengths[index++]!
  const length = lengths[index] ?? 0
  const sceneTime = clamp(clampedTime - offset, 0, length)
  return {
    index,
    sceneTime,
    length,
    offset,
    total,
    ...getSceneTransition(index, sceneTime, motion, width),
  }
}

function getSceneTransition(index: number, sceneTime: number, motion: Motion, width: number) {
  const { transition } = motion ?? DEFAULT_MOTION
  const progress = clamp(sceneTime / TRANSITION_SECONDS, 0, 1)
  const hasPrevious = index > 0
  return {
    previous: hasPrevious && progress < 1 && transition !== 'cut' ? index - 1 : null,
    opacity: hasPrevious && transition === 'fade' ? progress : 1,
    x: hasPrevious && transition === 'slide' ? width * (1 - progress) : 0,
  }
}

export const clamp = (value: number, min: number, max: number): number =>
  Math.max(min, Math.min(max, value))

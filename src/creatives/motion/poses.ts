import type {
  DesignElement,
  DesignMotion,
  DesignPage,
  ItemAnimation,
  MotionEffect,
  MotionPose,
  PageAnimation,
  TextElement,
} from '../document/records.ts'
import { DEFAULT_MOTION, defaultPageAnimation, sceneSeconds, clamp } from './scenes.ts'

/** How an object of an animated design differs from its normal layout at one moment. */
export interface Pose extends Required<MotionPose> {
  /** Visible share of a text's letters, from 0 to 1, for the typewriter effect. */
  reveal: number
  /** Whether the object is cropped to its box. */
  crop: boolean
}

export const REST_POSITION: Required<MotionPose> = { x: 0, y: 0, scale: 1, rotation: 0, opacity: 1 }

const REST_POSE: Pose = { ...REST_POSITION, reveal: 1, crop: false }

/** The effects with which an object can appear and disappear, in the order of the select field. */
export const MOTION_EFFECTS: readonly MotionEffect[] = [
  'none',
  'fade',
  'slide-left',
  'slide-right',
  'rise',
  'zoom',
  'bounce',
  'typewriter',
]

export type CustomAnimation = Required<Omit<ItemAnimation, 'from' | 'to'>> &
  Pick<ItemAnimation, 'from' | 'to'>

/**
 * Returns the default custom animation of an object: it fades in when the scene starts, and stays
 * until `endSeconds`, the end of the scene.
 */
export const getDefaultCustomAnimation = (endSeconds: number): CustomAnimation => ({
  mode: 'custom',
  enter: 'fade',
  exit: 'none',
  start: 0,
  end: endSeconds,
  duration: 0.6,
  easing: 'ease-out',
})

type Motion = DesignMotion | null | undefined

/**
 * Returns the animation of an object: its own, or else the one from the animation style of its
 * page. Null if there is neither. Texts and pictures then follow the default animation of the
 * design. With the mode "still", the object doesn't move at all.
 */
export function resolveItemAnimation(
  { type, animation: ownAnimation, locked }: DesignElement,
  index: number,
  page: DesignPage,
  motion: Motion,
): CustomAnimation | null {
  const seconds = sceneSeconds(page, motion)
  const stillAnimation: CustomAnimation = { ...getDefaultCustomAnimation(seconds), mode: 'still' }
  if (ownAnimation?.mode === 'still') return stillAnimation
  if (ownAnimation?.mode === 'custom')
    return { ...getDefaultCustomAnimation(seconds), ...ownAnimation }
  if (!page.animation) return null
  const { preset, phase, duration, stagger } = { ...defaultPageAnimation(), ...page.animation }
  if (preset === 'none' || locked) return stillAnimation
  // The objects appear one after the other, from back to front.
  const earlierObjects = page.elements.slice(0, index).filter((object) => !object.locked)
  const start = Math.min(0.45 * seconds, earlierObjects.length * stagger)
  return {
    ...getDefaultCustomAnimation(seconds),
    start,
    duration: Math.min(duration, (seconds - start) / 2),
    enter: phase === 'out' ? 'none' : getEntranceEffect(preset, type === 'text'),
    exit: phase === 'in' ? 'none' : 'fade',
  }
}

function getEntranceEffect(preset: PageAnimation['preset'], isText: boolean): MotionEffect {
  if (preset === 'subtle') return 'fade'
  if (preset === 'editorial') return isText ? 'rise' : 'zoom'
  return isText ? 'bounce' : 'slide-left'
}

/**
 * Returns how an object looks during an entrance or exit effect. `hiddenShare` is 1 while the object
 * is fully hidden, and 0 when it's fully visible.
 */
function motionEffectPose(effect: MotionEffect, hiddenShare: number, width: number): Pose {
  const r = clamp(hiddenShare, 0, 1)
  const turn = 2 * Math.PI * (1 - r)
  const faded = { ...REST_POSE, opacity: 1 - r }
  switch (effect) {
    case 'none':
      return REST_POSE
    case 'slide-left':
      return { ...faded, x: -0.07 * width * r }
    case 'slide-right':
      return { ...faded, x: 0.07 * width * r }
    case 'rise':
      return { ...faded, y: 0.035 * width * r }
    case 'zoom':
      return { ...faded, scale: 1 - 0.18 * r }
    case 'bounce':
      return {
        ...faded,
        y: 0.04 * width * Math.cos(turn) * r,
        scale: 1 + 0.06 * Math.sin(turn) * r,
      }
    case 'typewriter':
      return { ...REST_POSE, reveal: 1 - r }
    default:
      return faded
  }
}

function easeProgress(progress: number, easing: ItemAnimation['easing']): number {
  if (easing === 'linear') return progress
  if (easing === 'ease-in-out') return progress * progress * (3 - 2 * progress)
  return 1 - (1 - progress) ** 3
}

/**
 * Returns the position and the look of an object, `sceneTime` seconds after the start of its scene.
 */
export function itemMotionFrame(
  object: DesignElement,
  index: number,
  page: DesignPage,
  motion: Motion,
  sceneTime: number,
): Pose {
  const animation = resolveItemAnimation(object, index, page, motion)
  if (!animation) return getDefaultEffectPose(object, page, motion, sceneTime)
  if (animation.mode === 'still') return REST_POSE
  const { enter, exit, start, end, duration, easing } = animation
  if (sceneTime < start || sceneTime >= end) return { ...REST_POSE, opacity: 0 }
  const effectDuration = Math.min(duration, (end - start) / 2)
  const getEasedProgress = (elapsed: number, total: number) =>
    easeProgress(total > 0 ? clamp(elapsed / total, 0, 1) : 1, easing)
  const hiddenAtEntrance = 1 - getEasedProgress(sceneTime - start, effectDuration)
  const hiddenAtExit = getEasedProgress(sceneTime - (end - effectDuration), effectDuration)
  const entrancePose = motionEffectPose(enter, hiddenAtEntrance, page.width)
  const exitPose = motionEffectPose(exit, hiddenAtExit, page.width)
  const moveProgress = getEasedProgress(sceneTime - start, end - start)
  const from = { ...REST_POSITION, ...animation.from }
  const to = { ...REST_POSITION, ...animation.to }
  const interpolatePoseValue = (name: keyof MotionPose) =>
    from[name] + (to[name] - from[name]) * moveProgress
  return {
    x: entrancePose.x + exitPose.x + interpolatePoseValue('x'),
    y: entrancePose.y + exitPose.y + interpolatePoseValue('y'),
    scale: entrancePose.scale * exitPose.scale * interpolatePoseValue('scale'),
    rotation: interpolatePoseValue('rotation'),
    opacity: entrancePose.opacity * exitPose.opacity * interpolatePoseValue('opacity'),
    reveal: Math.min(entrancePose.reveal, exitPose.reveal),
    crop: false,
  }
}

const TEXT_SECONDS = 0.55

/**
 * Returns how an object looks at one moment on a page without an animation style: texts rise, and
 * pictures grow within their box.
 */
function getDefaultEffectPose(
  { type, rotation = 0 }: DesignElement,
  page: DesignPage,
  motion: Motion,
  sceneTime: number,
): Pose {
  const { text_effect, photo_effect } = motion ?? DEFAULT_MOTION
  if (type === 'text' && text_effect !== 'none') {
    const progress = Math.min(1, sceneTime / TEXT_SECONDS)
    const distance = text_effect === 'rise' ? (1 - progress) * page.width * 0.035 : 0
    // Rotated text also rises along its own vertical axis.
    const angleInRadians = (rotation * Math.PI) / 180
    return {
      ...REST_POSE,
      opacity: progress,
      x: 0 - distance * Math.sin(angleInRadians),
      y: distance * Math.cos(angleInRadians),
    }
  }
  if (type === 'image' && photo_effect === 'zoom')
    return { ...REST_POSE, scale: 1 + (0.045 * sceneTime) / sceneSeconds(page, motion), crop: true }
  return REST_POSE
}

/**
 * Returns the visible lines of a text during the typewriter effect. `visibleShare` is the part that
 * has been typed, from 0 to 1.
 */
export function typewriterLines(
  { text, text_lines }: Pick<TextElement, 'text' | 'text_lines'>,
  visibleShare: number,
): string[] {
  const lettersByLine = (text_lines ?? text.split('\n')).map((line) => Array.from(line))
  const letters = lettersByLine.reduce((sum, line) => sum + line.length, 0)
  let remainingLetters = Math.floor(letters * clamp(visibleShare, 0, 1))
  return lettersByLine.map((line) => {
    const visibleLetters = line.slice(0, remainingLetters).join('')
    remainingLetters = Math.max(0, remainingLetters - line.length)
    return visibleLetters
  })
}

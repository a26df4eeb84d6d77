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
import { DEFAULT_MOTION, defaultPageAnimation, sceneSeconds, within } from './scenes.ts'

/** How an object differs from its normal layout at one moment. */
export interface Pose extends Required<MotionPose> {
  /** Visible share of a text's letters, from 0 to 1. */
  reveal: number
  /** The object is cropped to its box. */
  crop: boolean
}

export const REST_POSITION: Required<MotionPose> = { x: 0, y: 0, scale: 1, rotation: 0, opacity: 1 }

const REST: Pose = { ...REST_POSITION, reveal: 1, crop: false }

/** The effects for entrances and exits, in the order of the select field. */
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

/** The default values of a custom animation. */
export const customAnimation = (seconds: number): CustomAnimation => ({
  mode: 'custom',
  enter: 'fade',
  exit: 'none',
  start: 0,
  end: seconds,
  duration: 0.6,
  easing: 'ease-out',
})

type Motion = DesignMotion | null | undefined

/**
 * Returns how an object moves in its scene: by its own animation, or by the style of its page. Null
 * if there is neither. The motion settings of the design then animate texts and pictures.
 */
export function resolveItemAnimation(
  { type, animation: own, locked }: DesignElement,
  index: number,
  page: DesignPage,
  motion: Motion,
): CustomAnimation | null {
  const seconds = sceneSeconds(page, motion)
  const still: CustomAnimation = { ...customAnimation(seconds), mode: 'still' }
  if (own?.mode === 'still') return still
  if (own?.mode === 'custom') return { ...customAnimation(seconds), ...own }
  if (!page.animation) return null
  const { preset, phase, duration, stagger } = { ...defaultPageAnimation(), ...page.animation }
  if (preset === 'none' || locked) return still
  const before = page.elements.slice(0, index).filter((element) => !element.locked).length
  const start = Math.min(0.45 * seconds, before * stagger)
  return {
    ...customAnimation(seconds),
    start,
    duration: Math.min(duration, (seconds - start) / 2),
    enter: phase === 'out' ? 'none' : entranceOf(preset, type === 'text'),
    exit: phase === 'in' ? 'none' : 'fade',
  }
}

function entranceOf(preset: PageAnimation['preset'], isText: boolean): MotionEffect {
  if (preset === 'subtle') return 'fade'
  if (preset === 'editorial') return isText ? 'rise' : 'zoom'
  return isText ? 'bounce' : 'slide-left'
}

/** `remaining` is 1 while the object is fully hidden, and 0 when the effect has ended. */
function motionEffectPose(effect: MotionEffect, remaining: number, width: number): Pose {
  const r = within(remaining, 0, 1)
  const turn = 2 * Math.PI * (1 - r)
  const faded = { ...REST, opacity: 1 - r }
  switch (effect) {
    case 'none':
      return REST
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
      return { ...REST, reveal: 1 - r }
    default:
      return faded
  }
}

function easeProgress(progress: number, easing: ItemAnimation['easing']): number {
  if (easing === 'linear') return progress
  if (easing === 'ease-in-out') return progress * progress * (3 - 2 * progress)
  return 1 - (1 - progress) ** 3
}

/** Returns the position and the look of an object, `local` seconds after the start of its scene. */
export function itemMotionFrame(
  object: DesignElement,
  index: number,
  page: DesignPage,
  motion: Motion,
  local: number,
): Pose {
  const animation = resolveItemAnimation(object, index, page, motion)
  if (!animation) return originalPose(object, page, motion, local)
  if (animation.mode === 'still') return REST
  const { enter, exit, start, end, duration, easing } = animation
  if (local < start || local >= end) return { ...REST, opacity: 0 }
  const fade = Math.min(duration, (end - start) / 2)
  const eased = (since: number, length: number) =>
    easeProgress(length > 0 ? within(since / length, 0, 1) : 1, easing)
  const coming = motionEffectPose(enter, 1 - eased(local - start, fade), page.width)
  const going = motionEffectPose(exit, eased(local - (end - fade), fade), page.width)
  const moved = eased(local - start, end - start)
  const from = { ...REST_POSITION, ...animation.from }
  const to = { ...REST_POSITION, ...animation.to }
  const way = (name: keyof MotionPose) => from[name] + (to[name] - from[name]) * moved
  return {
    x: coming.x + going.x + way('x'),
    y: coming.y + going.y + way('y'),
    scale: coming.scale * going.scale * way('scale'),
    rotation: way('rotation'),
    opacity: coming.opacity * going.opacity * way('opacity'),
    reveal: Math.min(coming.reveal, going.reveal),
    crop: false,
  }
}

const TEXT_SECONDS = 0.55

/** For pages without a style: texts rise, and pictures grow within their box. */
function originalPose(
  { type, rotation = 0 }: DesignElement,
  page: DesignPage,
  motion: Motion,
  local: number,
): Pose {
  const { text_effect, photo_effect } = motion ?? DEFAULT_MOTION
  if (type === 'text' && text_effect !== 'none') {
    const done = Math.min(1, local / TEXT_SECONDS)
    const way = text_effect === 'rise' ? (1 - done) * page.width * 0.035 : 0
    // Rotated text also rises along its own vertical axis.
    const angle = (rotation * Math.PI) / 180
    return { ...REST, opacity: done, x: 0 - way * Math.sin(angle), y: way * Math.cos(angle) }
  }
  if (type === 'image' && photo_effect === 'zoom')
    return { ...REST, scale: 1 + (0.045 * local) / sceneSeconds(page, motion), crop: true }
  return REST
}

/** Returns the lines of a text of which only a part has been typed. */
export function typewriterLines(
  { text, text_lines }: Pick<TextElement, 'text' | 'text_lines'>,
  share: number,
): string[] {
  const lines = (text_lines ?? text.split('\n')).map((line) => Array.from(line))
  const letters = lines.reduce((sum, line) => sum + line.length, 0)
  let left = Math.floor(letters * within(share, 0, 1))
  return lines.map((line) => {
    const typed = line.slice(0, left).join('')
    left = Math.max(0, left - line.length)
    return typed
  })
}

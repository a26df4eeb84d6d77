import { clearTextLayout } from '../document/pages.ts'
import { RANGES } from '../document/limits.ts'
import type {
  DesignElement,
  ElementBorder,
  ElementEffect,
  ItemAnimation,
  MotionPose,
  PathPoint,
  VectorPath,
} from '../document/records.ts'
import { getCenter, type Point } from './boxes.ts'

const MIN_FACTOR = 0.0001
/** More steps wouldn't change the result, because numbers aren't more precise. */
const SEARCH_STEPS = 48

/**
 * Scales objects around the point `origin`, including their font sizes, lines and effects. If a
 * value would exceed its limit, scales as far as possible.
 */
export function scaleElements(
  objects: readonly DesignElement[],
  origin: Point,
  factor: number,
): readonly DesignElement[] {
  if (!Number.isFinite(factor) || objects.some(({ locked }) => locked)) return objects
  const scaleBy = (scaleFactor: number) =>
    objects.map((object) => scaleElement(object, origin, scaleFactor))
  const requestedFactor = Math.max(MIN_FACTOR, factor)
  const scaled = scaleBy(requestedFactor)
  if (scaled.every(hasValuesInAllowedRanges)) return scaled
  // Find the limit with a binary search. The present size (factor 1) is always allowed.
  let validFactor = 1
  let invalidFactor = requestedFactor
  for (let step = 0; step < SEARCH_STEPS; step++) {
    const middleFactor = (validFactor + invalidFactor) / 2
    if (scaleBy(middleFactor).every(hasValuesInAllowedRanges)) validFactor = middleFactor
    else invalidFactor = middleFactor
  }
  return scaleBy(validFactor)
}

function scaleElement(object: DesignElement, origin: Point, factor: number): DesignElement {
  // The box of a path is at least one pixel wide and high, so `scaledSize` can be smaller.
  const scaledSize = { width: object.width * factor, height: object.height * factor }
  const isPath = object.type === 'path'
  const width = isPath ? Math.max(1, scaledSize.width) : scaledSize.width
  const height = isPath ? Math.max(1, scaledSize.height) : scaledSize.height
  const center = getCenter(object)
  const { border, effects, animation } = object
  return clearTextLayout({
    ...object,
    ...scaleValues(
      object as Partial<Record<'font_size' | 'letter_spacing' | 'radius', number>>,
      factor,
      ['font_size', 'letter_spacing', 'radius'],
    ),
    ...(isPath && {
      path: scalePath(object.path, factor, scaledSize.width / width, scaledSize.height / height),
    }),
    ...(border && { border: { ...border, ...scaleValues(border, factor, BORDER_FIELDS) } }),
    ...(effects && { effects: { ...effects, ...scaleValues(effects, factor, EFFECT_FIELDS) } }),
    ...(animation && { animation: scaleAnimationOffsets(animation, factor) }),
    x: origin.x + (center.x - origin.x) * factor - width / 2,
    y: origin.y + (center.y - origin.y) * factor - height / 2,
    width,
    height,
  } as DesignElement)
}

const BORDER_FIELDS = ['width', 'dash', 'gap'] as const satisfies (keyof ElementBorder)[]
const EFFECT_FIELDS = [
  'blur',
  'thickness',
  'offset_x',
  'offset_y',
  'padding',
] as const satisfies (keyof ElementEffect)[]

/**
 * Returns the properties in `names`, multiplied by a factor. Leaves out values that aren't numbers.
 */
const scaleValues = <Name extends string>(
  values: Partial<Record<Name, unknown>>,
  factor: number,
  names: readonly Name[],
): Partial<Record<Name, number>> =>
  Object.fromEntries(
    names.flatMap((name) => {
      const value = values[name]
      return typeof value === 'number' ? [[name, value * factor]] : []
    }),
  ) as Partial<Record<Name, number>>

/**
 * Scales a path's line width, dashes and gaps. The points are relative to the path's box, so they
 * scale with it. Only if the box would have to be smaller than its minimum of one pixel, `scaleX`
 * and `scaleY` shrink the points inside it.
 */
function scalePath(
  path: VectorPath,
  strokeFactor: number,
  scaleX: number,
  scaleY: number,
): VectorPath {
  const lines = { ...path, ...scaleValues(path, strokeFactor, ['stroke_width', 'dash', 'gap']) }
  if (scaleX === 1 && scaleY === 1) return lines
  const scalePointFromCenter = ([x, y]: PathPoint): PathPoint => [
    0.5 + (x - 0.5) * scaleX,
    0.5 + (y - 0.5) * scaleY,
  ]
  return {
    ...lines,
    points: path.points.map(scalePointFromCenter),
    ...(path.handles && {
      handles: path.handles.map(
        (pair) =>
          pair && { in: scalePointFromCenter(pair.in), out: scalePointFromCenter(pair.out) },
      ),
    }),
  }
}

function scaleAnimationOffsets(animation: ItemAnimation, factor: number): ItemAnimation {
  const { from, to } = animation
  const scalePose = (pose: MotionPose) => ({ ...pose, ...scaleValues(pose, factor, ['x', 'y']) })
  return { ...animation, ...(from && { from: scalePose(from) }), ...(to && { to: scalePose(to) }) }
}

type Limit = readonly [value: unknown, range: readonly [number, number]]

function hasValuesInAllowedRanges(object: DesignElement): boolean {
  const { border, effects, animation } = object
  const text = object.type === 'text' ? object : undefined
  const path = object.type === 'path' ? object.path : undefined
  const limits: Limit[] = [
    [object.x, RANGES.position],
    [object.y, RANGES.position],
    [object.width, RANGES.size],
    [object.height, RANGES.size],
    [text?.font_size, RANGES.fontSize],
    [text?.letter_spacing, RANGES.letterSpacing],
    ['radius' in object ? object.radius : undefined, RANGES.radius],
    [border?.width, RANGES.stroke],
    [border?.dash, RANGES.dash],
    [border?.gap, RANGES.dash],
    [path?.stroke_width, RANGES.stroke],
    [path?.dash, RANGES.dash],
    [path?.gap, RANGES.dash],
    [effects?.blur, RANGES.blur],
    [effects?.thickness, RANGES.thickness],
    [effects?.offset_x, RANGES.offset],
    [effects?.offset_y, RANGES.offset],
    [effects?.padding, RANGES.padding],
    ...[animation?.from, animation?.to].flatMap((pose): Limit[] => [
      [pose?.x, RANGES.poseOffset],
      [pose?.y, RANGES.poseOffset],
    ]),
  ]
  return limits.every(([value, [minimum, maximum]]) => {
    if (value === undefined || value === null) return true
    return typeof value === 'number' && value >= minimum && value <= maximum
  })
}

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

/**
 * Names of all fields with a length that scales with an element. `hasValuesInAllowedRanges` has to
 * check each of them.
 */
const TEXT_AND_SHAPE_FIELDS = ['font_size', 'letter_spacing', 'radius']
const PATH_FIELDS = ['stroke_width', 'dash', 'gap'] as const satisfies (keyof VectorPath)[]
const BORDER_FIELDS = ['width', 'dash', 'gap'] as const satisfies (keyof ElementBorder)[]
const EFFECT_FIELDS = [
  'blur',
  'thickness',
  'offset_x',
  'offset_y',
  'padding',
] as const satisfies (keyof ElementEffect)[]
const POSE_FIELDS = ['x', 'y'] as const satisfies (keyof MotionPose)[]

const MIN_FACTOR = 0.0001
/** More steps wouldn't change the result, because numbers aren't more precise. */
const SEARCH_STEPS = 48

/**
 * Scales elements around the point `origin`, including their font sizes, lines and effects. If a
 * value would exceed its limit, scales as far as possible.
 */
export function scaleElements(
  elements: readonly DesignElement[],
  origin: Point,
  factor: number,
): readonly DesignElement[] {
  if (!Number.isFinite(factor) || elements.some(({ locked }) => locked)) return elements
  const scaleBy = (scaleFactor: number) =>
    elements.map((element) => scaleElement(element, origin, scaleFactor))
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

function scaleElement(element: DesignElement, origin: Point, factor: number): DesignElement {
  const { border, effects, animation } = element
  const { pointScale, ...box } = getScaledBox(element, origin, factor)
  return clearTextLayout({
    ...element,
    ...box,
    ...scaleFields(element, factor, TEXT_AND_SHAPE_FIELDS),
    ...(element.type === 'path' && { path: scalePath(element.path, factor, pointScale) }),
    ...(border && { border: { ...border, ...scaleFields(border, factor, BORDER_FIELDS) } }),
    ...(effects && { effects: { ...effects, ...scaleFields(effects, factor, EFFECT_FIELDS) } }),
    ...(animation && { animation: scaleAnimationOffsets(animation, factor) }),
  } as DesignElement)
}

/**
 * Returns the scaled position and size of an element. The box of a path is at least one pixel wide
 * and high. If it should be smaller, the path's points have to shrink inside the box instead.
 * `pointScale` is the factor for that, and otherwise 1.
 */
function getScaledBox(element: DesignElement, origin: Point, factor: number) {
  const scaledWidth = element.width * factor
  const scaledHeight = element.height * factor
  const isPath = element.type === 'path'
  const width = isPath ? Math.max(1, scaledWidth) : scaledWidth
  const height = isPath ? Math.max(1, scaledHeight) : scaledHeight
  const center = getCenter(element)
  return {
    x: origin.x + (center.x - origin.x) * factor - width / 2,
    y: origin.y + (center.y - origin.y) * factor - height / 2,
    width,
    height,
    pointScale: { x: scaledWidth / width, y: scaledHeight / height },
  }
}

/** Returns the fields in `names` that are numbers, multiplied by a factor. */
function scaleFields(
  values: object,
  factor: number,
  names: readonly string[],
): Record<string, number> {
  const numbers = Object.entries(values).filter(
    (entry): entry is [string, number] => names.includes(entry[0]) && typeof entry[1] === 'number',
  )
  return Object.fromEntries(numbers.map(([name, value]) => [name, value * factor]))
}

/**
 * Scales a path's line width, dashes and gaps. Its points are relative to its box, so they scale
 * with the box. Only in a box of the minimum size, `pointScale` isn't 1.
 */
function scalePath(path: VectorPath, factor: number, pointScale: Point): VectorPath {
  const lines = { ...path, ...scaleFields(path, factor, PATH_FIELDS) }
  if (pointScale.x === 1 && pointScale.y === 1) return lines
  const scalePointFromCenter = ([x, y]: PathPoint): PathPoint => [
    0.5 + (x - 0.5) * pointScale.x,
    0.5 + (y - 0.5) * pointScale.y,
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
  const scalePose = (pose: MotionPose) => ({ ...pose, ...scaleFields(pose, factor, POSE_FIELDS) })
  return { ...animation, ...(from && { from: scalePose(from) }), ...(to && { to: scalePose(to) }) }
}

type Limit = readonly [value: unknown, range: readonly [number, number]]

function hasValuesInAllowedRanges(element: DesignElement): boolean {
  const { border, effects, animation } = element
  const text = element.type === 'text' ? element : undefined
  const path = element.type === 'path' ? element.path : undefined
  const limits: Limit[] = [
    [element.x, RANGES.position],
    [element.y, RANGES.position],
    [element.width, RANGES.size],
    [element.height, RANGES.size],
    [text?.font_size, RANGES.fontSize],
    [text?.letter_spacing, RANGES.letterSpacing],
    ['radius' in element ? element.radius : undefined, RANGES.radius],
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

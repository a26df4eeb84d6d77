import { clearTextLayout } from '../document/pages.ts'
import { RANGES } from '../document/limits.ts'
import type {
  DesignElement,
  ElementBorder,
  ElementEffect,
  ItemAnimation,
  MotionPose,
  PathElement,
  PathPoint,
  ShapeElement,
  TextElement,
  VectorPath,
} from '../document/records.ts'
import { getCenter, type Box, type Point } from './boxes.ts'

type Range = readonly [minimum: number, maximum: number]
type FieldRanges<Values> = Partial<Record<keyof Values, Range>>

// The fields that are scaled together with an element, and the allowed range of each.
const TEXT_RANGES: FieldRanges<TextElement> = {
  font_size: RANGES.fontSize,
  letter_spacing: RANGES.letterSpacing,
}
const SHAPE_RANGES: FieldRanges<ShapeElement> = { radius: RANGES.radius }
const PATH_RANGES: FieldRanges<VectorPath> = {
  stroke_width: RANGES.stroke,
  dash: RANGES.dash,
  gap: RANGES.dash,
}
const BORDER_RANGES: FieldRanges<ElementBorder> = {
  width: RANGES.stroke,
  dash: RANGES.dash,
  gap: RANGES.dash,
}
const EFFECT_RANGES: FieldRanges<ElementEffect> = {
  blur: RANGES.blur,
  thickness: RANGES.thickness,
  offset_x: RANGES.offset,
  offset_y: RANGES.offset,
  padding: RANGES.padding,
}
const POSE_RANGES: FieldRanges<MotionPose> = { x: RANGES.poseOffset, y: RANGES.poseOffset }
/** The position and size, which `getScaledBox` scales. */
const BOX_RANGES: FieldRanges<Box> = {
  x: RANGES.position,
  y: RANGES.position,
  width: RANGES.size,
  height: RANGES.size,
}

/** Zero and negative factors would collapse or mirror the elements. */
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
  const possibleFactor = findClosestAllowedFactor(requestedFactor, (scaleFactor) =>
    scaleBy(scaleFactor).every(hasValuesInAllowedRanges),
  )
  return scaleBy(possibleFactor)
}

/**
 * Finds the factor between the present size (1), which is always allowed, and the requested one,
 * which isn't. Uses a binary search.
 */
function findClosestAllowedFactor(
  requestedFactor: number,
  isAllowed: (factor: number) => boolean,
): number {
  let allowedFactor = 1
  let forbiddenFactor = requestedFactor
  for (let step = 0; step < SEARCH_STEPS; step++) {
    const middleFactor = (allowedFactor + forbiddenFactor) / 2
    if (isAllowed(middleFactor)) allowedFactor = middleFactor
    else forbiddenFactor = middleFactor
  }
  return allowedFactor
}

function scaleElement(element: DesignElement, origin: Point, factor: number): DesignElement {
  const { border, effects, animation } = element
  const box = getScaledBox(element, origin, factor)
  return clearTextLayout({
    ...element,
    ...box,
    ...scaleFields(element, factor, { ...TEXT_RANGES, ...SHAPE_RANGES }),
    ...(element.type === 'path' && { path: scalePath(element, factor, box) }),
    ...(border && { border: { ...border, ...scaleFields(border, factor, BORDER_RANGES) } }),
    ...(effects && { effects: { ...effects, ...scaleFields(effects, factor, EFFECT_RANGES) } }),
    ...(animation && { animation: scaleAnimationOffsets(animation, factor) }),
  } as DesignElement)
}

/**
 * Returns the scaled position and size of an element. The box of a path is at least one pixel wide
 * and high.
 */
function getScaledBox(element: DesignElement, origin: Point, factor: number): Box {
  const minSize = element.type === 'path' ? 1 : 0
  const width = Math.max(minSize, element.width * factor)
  const height = Math.max(minSize, element.height * factor)
  const center = getCenter(element)
  return {
    x: origin.x + (center.x - origin.x) * factor - width / 2,
    y: origin.y + (center.y - origin.y) * factor - height / 2,
    width,
    height,
  }
}

/**
 * Returns the scaled values of the fields in `ranges`, without limiting them to these ranges. Leaves
 * out fields without a value.
 */
function scaleFields(
  values: object,
  factor: number,
  ranges: Readonly<Record<string, Range>>,
): Record<string, number> {
  const valuesByField = values as Readonly<Record<string, unknown>>
  return Object.fromEntries(
    Object.keys(ranges).flatMap((field) => {
      const value = valuesByField[field]
      return typeof value === 'number' ? [[field, value * factor]] : []
    }),
  )
}

/**
 * Scales a path's line width, dashes and gaps. Its points are relative to its box, so they scale
 * with the box.
 */
function scalePath({ path, width, height }: PathElement, factor: number, box: Box): VectorPath {
  const lines = { ...path, ...scaleFields(path, factor, PATH_RANGES) }
  // If the box has its minimum size, it is larger than the path. The points then move closer to its
  // center.
  const pointScale = { x: (width * factor) / box.width, y: (height * factor) / box.height }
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
  const scalePose = (pose: MotionPose) => ({ ...pose, ...scaleFields(pose, factor, POSE_RANGES) })
  return { ...animation, ...(from && { from: scalePose(from) }), ...(to && { to: scalePose(to) }) }
}

function hasValuesInAllowedRanges(element: DesignElement): boolean {
  const { border, effects, animation } = element
  return (
    areValuesInRanges(element, BOX_RANGES) &&
    areValuesInRanges(element, SHAPE_RANGES) &&
    (element.type !== 'text' || areValuesInRanges(element, TEXT_RANGES)) &&
    (element.type !== 'path' || areValuesInRanges(element.path, PATH_RANGES)) &&
    areValuesInRanges(border, BORDER_RANGES) &&
    areValuesInRanges(effects, EFFECT_RANGES) &&
    areValuesInRanges(animation?.from, POSE_RANGES) &&
    areValuesInRanges(animation?.to, POSE_RANGES)
  )
}

/** Returns whether all of these fields that have a value are within their range. */
function areValuesInRanges(
  values: object | null | undefined,
  ranges: Readonly<Record<string, Range>>,
): boolean {
  const valuesByField = (values ?? {}) as Readonly<Record<string, unknown>>
  return Object.entries(ranges).every(([field, [minimum, maximum]]) => {
    const value = valuesByField[field]
    if (value === undefined || value === null) return true
    return typeof value === 'number' && value >= minimum && value <= maximum
  })
}

import { LIMITS } from '../document/limits.ts'
import { newElementId } from '../document/pages.ts'
import type { PathElement, PathHandles, PathPoint, VectorPath } from '../document/records.ts'
import { getBoundingBox, clamp, getCenter, rotatePoint, type Box, type Point } from './boxes.ts'

/** A line that the user is drawing, in coordinates of the page. */
export interface DrawnPath {
  points: readonly PathPoint[]
  /** The handles that curve the line at each point. Null for a corner. */
  handles: readonly (PathHandles | null)[]
}

/** The default color of drawn lines. */
export const DRAWN_COLOR = '#243d39'

const SAME_POINT_DISTANCE = 0.01

/**
 * Creates a path from the points that were placed with the pen tool. Returns null if there are too
 * few or too many, or if all are at the same position.
 */
export function createPenPath(
  points: readonly PathPoint[],
  handles: readonly (PathHandles | null)[],
  closed: boolean,
  color: string = DRAWN_COLOR,
): PathElement | null {
  if (points.length < getMinPathPointCount(closed) || points.length > LIMITS.pathPoints) return null
  if (areAllPointsAtSamePosition(points)) return null
  const curveHandles = handles.flatMap((pair) => (pair ? [pair.in, pair.out] : []))
  const box = getPathBoundingBox([...points, ...curveHandles])
  const toBox = createPageToBoxConverter(box)
  return {
    ...createPathFields('Pen path', box, color),
    path: {
      points: points.map(toBox),
      handles: points.map((_point, index) => {
        const pair = handles[index]
        return pair ? { in: toBox(pair.in), out: toBox(pair.out) } : null
      }),
      closed,
      ...createStrokeFields(color),
    },
  }
}

/** Creates a path from a freehand movement of the pointer, with as few points as possible. */
export function createFreehandPath(
  points: readonly PathPoint[],
  closed: boolean,
  color: string = DRAWN_COLOR,
  tolerance = 1,
): PathElement | null {
  const weights = getSimplificationWeights(points)
  let currentTolerance = tolerance
  let keptPoints = removeInsignificantPoints(currentTolerance, points, weights)
  while (keptPoints.length > LIMITS.pathPoints) {
    currentTolerance = Math.max(0.01, currentTolerance * 1.5)
    keptPoints = removeInsignificantPoints(currentTolerance, points, weights)
  }
  if (keptPoints.length < getMinPathPointCount(closed) || areAllPointsAtSamePosition(keptPoints))
    return null
  const box = getPathBoundingBox(keptPoints)
  return {
    ...createPathFields(closed ? 'Custom shape' : 'Freehand line', box, color),
    path: {
      points: keptPoints.map(createPageToBoxConverter(box)),
      closed,
      ...createStrokeFields(color),
    },
  }
}

export const getMinPathPointCount = (closed: boolean): number => (closed ? 3 : 2)

const createPathFields = (name: string, box: Box, color: string) => ({
  id: newElementId(),
  type: 'path' as const,
  name,
  ...box,
  fill: color,
  locked: false,
})

const createStrokeFields = (color: string) => ({ stroke: color, stroke_width: 2 })

const areAllPointsAtSamePosition = ([first, ...others]: readonly PathPoint[]): boolean =>
  others.every(([x, y]) => Math.hypot(x - first![0], y - first![1]) < SAME_POINT_DISTANCE)

/**
 * Returns the box around the points of a path. It is at least one pixel high and wide, even for a
 * horizontal line.
 */
function getPathBoundingBox(points: readonly PathPoint[]): Box {
  const { x, y, width, height } = getBoundingBox(points.map(([left, top]) => ({ x: left, y: top })))
  return { x, y, width: Math.max(1, width), height: Math.max(1, height) }
}

const createPageToBoxConverter =
  (box: Box) =>
  ([x, y]: PathPoint): PathPoint => [(x - box.x) / box.width, (y - box.y) / box.height]

const removeInsignificantPoints = (
  tolerance: number,
  points: readonly PathPoint[],
  weights: readonly number[],
): readonly PathPoint[] => points.filter((_point, index) => weights[index]! > tolerance ** 2)

/**
 * Returns how important each point is for the shape of a line, as a squared distance. Points with a
 * small weight can be removed. This is the Ramer–Douglas–Peucker algorithm, but for all tolerances at
 * once.
 *
 * The weight of the point that is farthest from the straight line between both ends is this
 * distance. The point splits the line into two parts, which are processed in the same way. No point
 * in them gets a larger weight than this one.
 */
function getSimplificationWeights(points: readonly PathPoint[]): number[] {
  const weights = points.map(() => 0)
  const last = points.length - 1
  weights[0] = weights[last] = Infinity
  const parts = [{ from: 0, to: last, maxWeight: Infinity }]
  for (let part = parts.pop(); part; part = parts.pop()) {
    const { from, to, maxWeight } = part
    let [farthestDistance, farthestIndex] = [0, 0]
    for (let index = from + 1; index < to; index++) {
      const distance = getSquaredDistanceToSegment(points[index]!, points[from]!, points[to]!)
      if (distance > farthestDistance) [farthestDistance, farthestIndex] = [distance, index]
    }
    if (!farthestIndex) continue
    const weight = Math.min(maxWeight, farthestDistance)
    weights[farthestIndex] = weight
    parts.push(
      { from, to: farthestIndex, maxWeight: weight },
      { from: farthestIndex, to, maxWeight: weight },
    )
  }
  return weights
}

function getSquaredDistanceToSegment(
  [x, y]: PathPoint,
  [ax, ay]: PathPoint,
  [bx, by]: PathPoint,
): number {
  const [dx, dy] = [bx - ax, by - ay]
  const length = dx * dx + dy * dy
  const along = length && clamp(((x - ax) * dx + (y - ay) * dy) / length, [0, 1])
  return (ax + along * dx - x) ** 2 + (ay + along * dy - y) ** 2
}

/** Returns whether a point can be inserted into a path after the one at `index`. */
export const canInsertPathPoint = ({ points, closed }: VectorPath, index: number): boolean =>
  points.length < LIMITS.pathPoints && index in points && (closed || index < points.length - 1)

/**
 * Inserts a point into a path, halfway between the point at `index` and the next one. The shape
 * doesn't change.
 */
export function insertPathPoint(path: VectorPath, index: number): VectorPath {
  if (!canInsertPathPoint(path, index)) return path
  const { points } = path
  const nextPointIndex = (index + 1) % points.length
  const handles = points.map((_point, index) => path.handles?.[index] ?? null)
  const [start, end] = [points[index]!, points[nextPointIndex]!]
  const [startHandles, endHandles] = [handles[index], handles[nextPointIndex]]
  if (!startHandles && !endHandles)
    return {
      ...path,
      points: points.toSpliced(index + 1, 0, getMidpoint(start, end)),
      handles: handles.toSpliced(index + 1, 0, null),
    }

  const { startOut, middlePoint, middleHandles, endIn } = splitCurveInHalf(
    start,
    startHandles?.out ?? start,
    endHandles?.in ?? end,
    end,
  )
  handles[index] = { in: startHandles?.in ?? start, out: startOut }
  handles[nextPointIndex] = { in: endIn, out: endHandles?.out ?? end }
  return {
    ...path,
    points: points.toSpliced(index + 1, 0, middlePoint),
    handles: handles.toSpliced(index + 1, 0, middleHandles),
  }
}

/**
 * Splits a Bézier curve into two halves with the same shape, using De Casteljau's algorithm.
 * Returns the point between them, and the handles that change.
 */
function splitCurveInHalf(start: PathPoint, out: PathPoint, into: PathPoint, end: PathPoint) {
  const startOut = getMidpoint(start, out)
  const middle = getMidpoint(out, into)
  const endIn = getMidpoint(into, end)
  const middleHandles: PathHandles = {
    in: getMidpoint(startOut, middle),
    out: getMidpoint(middle, endIn),
  }
  const middlePoint = getMidpoint(middleHandles.in, middleHandles.out)
  return { startOut, middlePoint, middleHandles, endIn }
}

const getMidpoint = ([ax, ay]: PathPoint, [bx, by]: PathPoint): PathPoint => [
  (ax + bx) / 2,
  (ay + by) / 2,
]

export const canDeletePathPoint = ({ points, closed }: VectorPath): boolean =>
  points.length > getMinPathPointCount(closed)

export const deletePathPoint = (path: VectorPath, index: number): VectorPath => ({
  ...path,
  points: path.points.toSpliced(index, 1),
  ...(path.handles && { handles: path.handles.toSpliced(index, 1) }),
})

/** Turns a point of a path into a symmetrical curve. */
export function turnPointIntoCurve(path: VectorPath, index: number): VectorPath {
  const [x, y] = path.points[index]!
  return setPointHandles(path, index, {
    in: clampPointToUnitBox([x - CURVE_HANDLE_LENGTH, y]),
    out: clampPointToUnitBox([x + CURVE_HANDLE_LENGTH, y]),
  })
}

export const turnPointIntoCorner = (path: VectorPath, index: number): VectorPath =>
  setPointHandles(path, index, null)

const CURVE_HANDLE_LENGTH = 0.1

const clampPointToUnitBox = ([x, y]: PathPoint): PathPoint => [clamp(x, [0, 1]), clamp(y, [0, 1])]

const setPointHandles = (
  path: VectorPath,
  pointIndex: number,
  pointHandles: PathHandles | null,
): VectorPath => ({
  ...path,
  handles: path.points.map((_point, index) =>
    index === pointIndex ? pointHandles : (path.handles?.[index] ?? null),
  ),
})

/**
 * Moves a point of a path together with its curve handles. All of them stay inside the path's box.
 */
export function movePathPoint(path: VectorPath, index: number, to: PathPoint): VectorPath {
  const from = path.points[index]!
  const clampedPoint = clampPointToUnitBox(to)
  const moveHandleWithPoint = ([x, y]: PathPoint) =>
    clampPointToUnitBox([x + (clampedPoint[0] - from[0]), y + (clampedPoint[1] - from[1])])
  const pair = path.handles?.[index]
  const moved = { ...path, points: path.points.with(index, clampedPoint) }
  return pair
    ? setPointHandles(moved, index, {
        in: moveHandleWithPoint(pair.in),
        out: moveHandleWithPoint(pair.out),
      })
    : moved
}

export function movePathHandle(
  path: VectorPath,
  index: number,
  side: keyof PathHandles,
  to: PathPoint,
): VectorPath {
  const point = path.points[index]!
  const pair = path.handles?.[index] ?? { in: point, out: point }
  return setPointHandles(path, index, { ...pair, [side]: clampPointToUnitBox(to) })
}

/**
 * Converts a point on the page to a position in the object's box, from 0 to 1. Considers the
 * rotation of the object.
 */
export function toRelativeBoxPoint(object: Box & { rotation?: number }, point: Point): PathPoint {
  const { x, y } = rotatePoint(point, getCenter(object), -(object.rotation ?? 0))
  return [(x - object.x) / object.width, (y - object.y) / object.height]
}

const ANGLE_STEP = 45

/** Rounds the angle of a line to a multiple of 45 degrees, and returns its new end. */
export function snapLineEndToAngle(from: Point, to: Point): Point {
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  const angle =
    (Math.round((Math.atan2(dy, dx) * 180) / Math.PI / ANGLE_STEP) * ANGLE_STEP * Math.PI) / 180
  const length = Math.hypot(dx, dy)
  return { x: from.x + Math.cos(angle) * length, y: from.y + Math.sin(angle) * length }
}

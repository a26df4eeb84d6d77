/*
 * Provides the plane geometry for moving, arranging and drawing objects: points are rotated around
 * a center, and objects are reduced to the upright box around their corners. Both functions that
 * measure objects collect corner points and pass them to the same reduction; they differ only in
 * whether the corners are rotated first.
 */
import type { DesignElement } from '../document/records.ts'

export interface Point {
  x: number
  y: number
}

export interface Box extends Point {
  width: number
  height: number
}

/**
 * The upper limit is applied last, so it wins if the range is reversed.
 */
export const clamp = (value: number, [least, most]: readonly [number, number]): number =>
  Math.min(most, Math.max(least, value))

export const getCenter = ({ x, y, width, height }: Box): Point => ({
  x: x + width / 2,
  y: y + height / 2,
})

/** Rotates a point clockwise around another one. */
export function rotatePoint({ x, y }: Point, center: Point, degrees: number): Point {
  const angleInRadians = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angleInRadians), Math.sin(angleInRadians)]
  const [dx, dy] = [x - center.x, y - center.y]
  // As y grows downwards, turning the offset (1, 0) by 90 degrees gives (0, 1), which is below the
  // center.
  return { x: center.x + dx * cos - dy * sin, y: center.y + dx * sin + dy * cos }
}

/** The smallest box that contains all points. */
export function getBoundingBox(points: readonly Point[]): Box {
  // Needs at least one point. An empty list leaves the infinite start values in the result.
  const [left, top, right, bottom] = points.reduce(
    ([l, t, r, b], { x, y }) => [Math.min(l, x), Math.min(t, y), Math.max(r, x), Math.max(b, y)],
    [Infinity, Infinity, -Infinity, -Infinity] as [number, number, number, number],
  )
  return { x: left, y: top, width: right - left, height: bottom - top }
}

const getCorners = ({ x, y, width, height }: Box): Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
]

/** Returns the smallest box around objects as if they weren't rotated. */
export const selectionBounds = (objects: readonly Box[]): Box =>
  getBoundingBox(objects.flatMap(getCorners))

/** Returns the smallest box around objects, taking their rotation into account. */
export const elementsBounds = (objects: readonly DesignElement[]): Box =>
  getBoundingBox(
    objects.flatMap((object) =>
      object.rotation
        ? getCorners(object).map((corner) =>
            rotatePoint(corner, getCenter(object), object.rotation!),
          )
        : getCorners(object),
    ),
  )

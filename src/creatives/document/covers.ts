import type { DesignElement, PathPoint } from './records.ts'

type Box = Pick<DesignElement, 'x' | 'y' | 'width' | 'height'>

export const getCenter = ({ x, y, width, height }: Box): PathPoint => [
  x + width / 2,
  y + height / 2,
]

/** Returns whether the object hides what is behind it at this point of the page. */
export function isPointCoveredBy(element: DesignElement, point: PathPoint): boolean {
  if (element.opacity === 0) return false
  const [x, y] = toRelativeObjectPoint(element, point)
  const isInBox = x >= 0 && x <= 1 && y >= 0 && y <= 1
  switch (element.type) {
    case 'text':
      return false
    case 'image':
      return isInBox
    case 'rect':
      return isInBox && element.fill_enabled !== false
    case 'ellipse':
      return Math.hypot(x - 0.5, y - 0.5) <= 0.5 && element.fill_enabled !== false
    case 'path':
      return (
        element.path.closed &&
        element.fill_enabled !== false &&
        isInsidePolygon(element.path.points, x, y)
      )
  }
}

/**
 * Converts a point on the page to a position in the object's box, from 0 to 1. Takes the rotation
 * of the object into account.
 */
function toRelativeObjectPoint(element: DesignElement, [x, y]: PathPoint): PathPoint {
  const [middleX, middleY] = getCenter(element)
  const inverseRotationRadians = (-(element.rotation ?? 0) * Math.PI) / 180
  const [dx, dy] = [x - middleX, y - middleY]
  return [
    (dx * Math.cos(inverseRotationRadians) - dy * Math.sin(inverseRotationRadians)) /
      element.width +
      0.5,
    (dx * Math.sin(inverseRotationRadians) + dy * Math.cos(inverseRotationRadians)) /
      element.height +
      0.5,
  ]
}

/**
 * Returns whether a point is inside a polygon. This is the case if there is an odd number of edges
 * to its right.
 */
function isInsidePolygon(points: readonly PathPoint[], x: number, y: number): boolean {
  const edges = points.filter(([x1, y1], index) => {
    const [x2, y2] = points.at(index - 1)!
    return y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1
  })
  return edges.length % 2 === 1
}

import type { PathElement, PathPoint } from '../document/records.ts'

/** Returns the SVG `stroke-dasharray` of a line. Without a gap, the line is solid. */
export const strokeDashArray = (dash = 0, gap = 0): string | undefined =>
  gap > 0 ? `${dash} ${gap}` : undefined

/**
 * Returns the SVG `d` attribute for a path object, in pixels from the top left corner of its box.
 */
export function pathToSvgD({ path, width, height }: PathElement): string {
  const { points, handles = [], closed } = path
  const formatScaledPoint = ([x, y]: PathPoint) => `${x * width} ${y * height}`
  const getSvgPathSegment = (point: PathPoint, pointIndex: number, previousIndex: number) => {
    const [leaving, arriving] = [handles[previousIndex]?.out, handles[pointIndex]?.in]
    if (!leaving && !arriving) return `L${formatScaledPoint(point)}`
    return `C${formatScaledPoint(leaving ?? points[previousIndex]!)} ${formatScaledPoint(arriving ?? point)} ${formatScaledPoint(point)}`
  }
  const [first, ...rest] = points
  if (!first) return ''
  const lines = rest.map((point, index) => getSvgPathSegment(point, index + 1, index))
  if (closed) lines.push(getSvgPathSegment(first, 0, points.length - 1), 'Z')
  return [`M${formatScaledPoint(first)}`, ...lines].join('')
}

import type { ProgressPoint } from './records.ts'

/** The area of a chart in which points are displayed, in SVG units. */
interface Area {
  left: number
  right: number
  top: number
  bottom: number
  /**
   * Horizontal position of the points if there is only one, or if all of them have the same time.
   */
  alone: number
}

/**
 * Calculates a chart of a goal's readings: the positions and SVG paths of the points, and the
 * vertical position of the target. The vertical scale includes the target.
 */
export function getChartCoordinates(
  points: readonly ProgressPoint[],
  target: number | null,
  area: Area,
) {
  const values = points.map(({ value }) => value)
  if (target !== null) values.push(target)
  // Use a loop, because `Math.min(...values)` fails for very long lists.
  let minValue = Infinity
  let maxValue = -Infinity
  for (const value of values) {
    minValue = Math.min(minValue, value)
    maxValue = Math.max(maxValue, value)
  }
  const range = maxValue - minValue || 1
  const first = points[0]?.at ?? 0
  const timeSpan = (points.at(-1)?.at ?? 0) - first
  const getChartY = (value: number) =>
    roundToTenth(area.bottom - ((value - minValue) / range) * (area.bottom - area.top))
  const positions = points.map(({ at, value }) => ({
    x: timeSpan
      ? roundToTenth(area.left + ((at - first) / timeSpan) * (area.right - area.left))
      : area.alone,
    y: getChartY(value),
  }))
  return {
    positions,
    line: positions.length > 1 ? `M${positions.map((it) => `${it.x} ${it.y}`).join('L')}` : '',
    /**
     * An SVG path that displays the points as dots. It draws lines without length, of which only
     * the round ends are visible.
     */
    dots: positions.map((it) => `M${it.x} ${it.y}h0`).join(''),
    targetY: target === null ? null : getChartY(target),
  }
}

const roundToTenth = (value: number) => Math.round(value * 10) / 10

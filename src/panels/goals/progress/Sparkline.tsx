/*
 * Draws one series as a small chart for a goal card, with the readings summarized in words for
 * screen readers and as a tooltip. Dates and axis labels are left to the progress history.
 */
import type { ProgressSeries } from './records.ts'
import { formatWithUnit } from '../format.ts'
import { getChartCoordinates } from './plot.ts'

/**
 * Leaves 5 units free around a 240 × 34 view box. The target line repeats the left and right
 * edges, so change them together.
 */
const AREA = { left: 5, right: 235, top: 5, bottom: 29, alone: 120 }

/** A small line chart of a goal's readings (measured values). */
export function Sparkline({ series }: { series: ProgressSeries }) {
  const { name, unit, points, target } = series
  const { line, dots, targetY } = getChartCoordinates(points, target, AREA)
  // Needs at least one point, or the text would contain “undefined”. `GoalsList` filters out
  // series without points.
  const valueRange = formatWithUnit(`${points[0]?.value} to ${points.at(-1)?.value}`, unit)
  const goal = target === null ? '' : `; target ${target}`
  const description = `${name}: ${points.length} dated readings; ${valueRange}${goal}. Open progress history for dates and details.`
  return (
    <figure className="qv-goal-trend">
      <figcaption>{name}</figcaption>
      <svg viewBox="0 0 240 34" preserveAspectRatio="none" role="img" aria-label={description}>
        <title>{description}</title>
        {targetY !== null && <path className="qv-goal-target" d={`M5 ${targetY}H235`} />}
        {line && <path d={line} />}
        <path className="qv-goal-dots" d={dots} />
      </svg>
    </figure>
  )
}

import type { ProgressSeries } from '../records.ts'
import { withUnit } from '../words.ts'
import { plot } from './plot.ts'

const AREA = { left: 5, right: 235, top: 5, bottom: 29, alone: 120 }

/** A small chart of one series. */
export function Sparkline({ series }: { series: ProgressSeries }) {
  const { name, unit, points, target } = series
  const { line, dots, targetY } = plot(points, target, AREA)
  const ends = withUnit(`${points[0]?.value} to ${points.at(-1)?.value}`, unit)
  const goal = target === null ? '' : `; target ${target}`
  const words = `${name}: ${points.length} dated readings; ${ends}${goal}. Open progress history for dates and details.`
  return (
    <figure className="qv-goal-trend">
      <figcaption>{name}</figcaption>
      <svg viewBox="0 0 240 34" preserveAspectRatio="none" role="img" aria-label={words}>
        <title>{words}</title>
        {targetY !== null && <path className="qv-goal-target" d={`M5 ${targetY}H235`} />}
        {line && <path d={line} />}
        <path className="qv-goal-dots" d={dots} />
      </svg>
    </figure>
  )
}

/*
 * Draws the readings of a goal as one SVG figure per series, or explains why there is no chart.
 * `getChartCoordinates` converts times and values to positions inside `AREA`; the component then
 * adds the dots, dates, target line and facts. Since colors and positions can't convey everything,
 * the figures also have a text description, and the dots have titles.
 */
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTime, formatDate } from '../../../lib/time.ts'
import { memo } from 'react'
import { HintText, ProgressBar } from '../../../kit/ui/index.ts'
import type { GoalProgress, ProgressPoint, ProgressSeries } from './records.ts'
import { formatSignedChange, formatWithUnit } from '../format.ts'
import { getChartCoordinates } from './plot.ts'

/**
 * Shows a chart for each series of the goal's readings (measured values). It's memoized because it
 * can have hundreds of dots, which don't change when a step is checked off.
 */
export const ProgressChart = memo(function ProgressChart({ progress }: { progress: GoalProgress }) {
  // Series without readings are left out, because a figure needs a first and a latest value.
  const series = progress.series.filter(({ count }) => count > 0)
  if (series.length === 0) return <HintText>{getEmptyChartMessage(progress)}</HintText>
  // Name and unit together identify a series, so two series can share a name if their units
  // differ.
  return series.map((it) => <ProgressSeriesChart key={`${it.name} ${it.unit}`} series={it} />)
})

/**
 * An unavailable log is mentioned first, because adding a measurement wouldn't help then.
 * Otherwise the text depends on whether there are records, such as notes, that just can't be
 * plotted.
 */
function getEmptyChartMessage({ available, record_count }: GoalProgress): string {
  if (!available) return 'The linked log is unavailable.'
  return record_count > 0
    ? 'History is available. Add a dated measurement to see a chart.'
    : 'Your first recorded measurement will start this chart.'
}

/**
 * Fits the 400 × 92 view box: 14 units stay free on both sides, and the dates are below the area
 * at y = 89. A single reading is at the left edge, above its date.
 */
const AREA = { left: 14, right: 386, top: 14, bottom: 70, alone: 14 }

function ProgressSeriesChart({ series }: { series: ProgressSeries }) {
  const { name, unit, count, points, target, percent, change, sampled } = series
  // Taken from the series rather than from `points`, because those can be a sample of all
  // readings.
  const [first, latest] = [series.first.value, series.latest.value]
  // `positions` has the same order as `points`, so a dot finds its position by index.
  const { positions, line, targetY } = getChartCoordinates(points, target, AREA)
  const goal = target === null ? '' : `, target ${target}`
  // A change of 0 is a fact worth showing, so it's compared with null instead of being tested for
  // truth.
  const facts = [
    formatCountWithNoun(count, 'plotted reading'),
    change !== null && formatWithUnit(`Change ${formatSignedChange(change)}`, unit),
    sampled && 'Chart displays 240 evenly spaced observations; history retains every entry.',
  ].filter(Boolean)
  // The target's label is 4 units above its line but not higher than 10, where it would be cut
  // off: a line at 70 gives 66, and one at 14 gives 10. The percentage in the text can exceed 100,
  // while the bar stops there.
  return (
    <figure className="qv-goal-series">
      <figcaption>
        {name} <strong>{formatWithUnit(latest, unit)}</strong>
      </figcaption>
      <svg
        viewBox="0 0 400 92"
        role="img"
        aria-label={`${name}: ${count} readings. First ${first}, latest ${latest}${goal}.`}
      >
        {targetY !== null && (
          <>
            <path className="qv-goal-target" d={`M${AREA.left} ${targetY}H${AREA.right}`} />
            <text x={AREA.right} y={Math.max(10, targetY - 4)} textAnchor="end">
              Target {target}
            </text>
          </>
        )}
        {line && <path d={line} />}
        {points.map((point, index) => (
          // Use the index as the key, because two readings can have the same time and value.
          <circle
            key={index}
            cx={positions[index]?.x}
            cy={positions[index]?.y}
            r={point.extracted ? 3 : 2}
          >
            <title>{getChartPointTitle(point)}</title>
          </circle>
        ))}
        <text x={AREA.left} y={89}>
          {formatDate(points[0]?.at)}
        </text>
        {points.length > 1 && (
          <text x={AREA.right} y={89} textAnchor="end">
            {formatDate(points.at(-1)?.at)}
          </text>
        )}
      </svg>
      {percent !== null && (
        <div className="qv-goal-share">
          <ProgressBar
            label={`${name} progress from baseline to target`}
            value={Math.max(0, Math.min(100, percent))}
          />
          <small>
            {percent}% from {series.baseline_label.toLowerCase()} ({series.baseline}) toward target
            ({target})
          </small>
        </div>
      )}
      <HintText>{facts.join(' · ')}</HintText>
    </figure>
  )
}

/**
 * Lists the value and whatever qualifies it, such as “… · from note · 30 minutes after previous
 * reading”. An interval of 0 is still shown; only null means that there is none.
 */
const getChartPointTitle = ({
  at,
  value,
  extracted,
  time_source,
  interval_minutes,
}: ProgressPoint): string =>
  [
    `${formatDateTime(at)}: ${value}`,
    extracted && 'from note',
    time_source === 'entry' && 'entry time (reading clock not specified)',
    interval_minutes !== null && `${interval_minutes} minutes after previous reading`,
  ]
    .filter(Boolean)
    .join(' · ')

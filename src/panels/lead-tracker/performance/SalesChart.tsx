import { monthName, scaleOf, type SeriesMonth } from './series.ts'

interface SalesChartProps {
  series: readonly SeriesMonth[]
  year: number
  currency: string
}

const BASE = 220
const HEIGHT = 180

/** Shows the sales of each month as bars, and the targets as a line. */
export function SalesChart({ series, year, currency }: SalesChartProps) {
  const scale = scaleOf(series)
  const heightOf = (amount: number) => BASE - (amount / scale) * HEIGHT
  return (
    <svg
      className="qv-lead-chart"
      viewBox="0 0 720 260"
      role="img"
      aria-label={`${year} monthly won deal value and sales targets in ${currency}; exact values in table below`}
    >
      <title>Actual won sales and targets</title>
      <line x1="30" x2="710" y1={BASE} y2={BASE} data-base="" />
      {series.map(({ month, sold, goal }, index) => {
        const x = 36 + 56 * index
        const before = series[index - 1]?.goal ?? null
        return (
          <g key={month}>
            <rect x={x} y={heightOf(sold)} width="32" height={BASE - heightOf(sold)} />
            <text x={x + 16} y="243">
              {monthName(month, { month: 'short' })}
            </text>
            {goal !== null && (
              <line x1={x - 2} x2={x + 34} y1={heightOf(goal)} y2={heightOf(goal)} data-goal="" />
            )}
            {goal !== null && before !== null && (
              <line x1={x - 24} x2={x - 2} y1={heightOf(before)} y2={heightOf(goal)} data-way="" />
            )}
          </g>
        )
      })}
    </svg>
  )
}

import { formatMonth, getHighestSalesOrTarget, type SeriesMonth } from './series.ts'

interface SalesChartProps {
  series: readonly SeriesMonth[]
  year: number
  currency: string
}

const BASELINE_Y = 220
const HEIGHT = 180

/** Shows the sales of each month as bars, and the targets as a line. */
export function SalesChart({ series, year, currency }: SalesChartProps) {
  const scale = getHighestSalesOrTarget(series)
  const getYForAmount = (amount: number) => BASELINE_Y - (amount / scale) * HEIGHT
  return (
    <svg
      className="qv-lead-chart"
      viewBox="0 0 720 260"
      role="img"
      aria-label={`${year} monthly won deal value and sales targets in ${currency}; exact values in table below`}
    >
      <title>Actual won sales and targets</title>
      <line x1="30" x2="710" y1={BASELINE_Y} y2={BASELINE_Y} data-base="" />
      {series.map(({ month, sold, goal }, index) => {
        const x = 36 + 56 * index
        const previousGoal = series[index - 1]?.goal ?? null
        return (
          <g key={month}>
            <rect
              x={x}
              y={getYForAmount(sold)}
              width="32"
              height={BASELINE_Y - getYForAmount(sold)}
            />
            <text x={x + 16} y="243">
              {formatMonth(month, { month: 'short' })}
            </text>
            {goal !== null && (
              <line
                x1={x - 2}
                x2={x + 34}
                y1={getYForAmount(goal)}
                y2={getYForAmount(goal)}
                data-goal=""
              />
            )}
            {goal !== null && previousGoal !== null && (
              <line
                x1={x - 24}
                x2={x - 2}
                y1={getYForAmount(previousGoal)}
                y2={getYForAmount(goal)}
                data-way=""
              />
            )}
          </g>
        )
      })}
    </svg>
  )
}

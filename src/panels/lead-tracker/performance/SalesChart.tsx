import { formatMonth, getHighestSalesOrTarget, type SalesMonth } from './sales.ts'

interface SalesChartProps {
  months: readonly SalesMonth[]
  year: number
  currency: string
}

const BASELINE_Y = 220
const HEIGHT = 180

/** Shows the sales of each month as bars, and the targets as a line. */
export function SalesChart({ months, year, currency }: SalesChartProps) {
  const scale = getHighestSalesOrTarget(months)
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
      {months.map(({ month, actual, target }, index) => {
        const x = 36 + 56 * index
        const previousTarget = months[index - 1]?.target ?? null
        return (
          <g key={month}>
            <rect
              x={x}
              y={getYForAmount(actual)}
              width="32"
              height={BASELINE_Y - getYForAmount(actual)}
            />
            <text x={x + 16} y="243">
              {formatMonth(month, { month: 'short' })}
            </text>
            {target !== null && (
              <line
                x1={x - 2}
                x2={x + 34}
                y1={getYForAmount(target)}
                y2={getYForAmount(target)}
                data-goal=""
              />
            )}
            {target !== null && previousTarget !== null && (
              <line
                x1={x - 24}
                x2={x - 2}
                y1={getYForAmount(previousTarget)}
                y2={getYForAmount(target)}
                data-way=""
              />
            )}
          </g>
        )
      })}
    </svg>
  )
}

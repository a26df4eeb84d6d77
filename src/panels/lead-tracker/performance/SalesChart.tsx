import { formatMonth, getHighestSalesOrTarget, type SalesMonth } from './sales.ts'

interface SalesChartProps {
  months: readonly SalesMonth[]
  year: number
  currency: string
}

const BASELINE_Y = 220
const HEIGHT = 180
const FIRST_BAR_X = 36
const BAR_WIDTH = 32
const BAR_GAP = 24
/** How far the line of a target extends beyond each side of its bar. */
const TARGET_OVERHANG = 2

/** Shows the sales of each month as bars, and the targets as a line. */
export function SalesChart({ months, year, currency }: SalesChartProps) {
  const maxAmount = getHighestSalesOrTarget(months)
  const getYForAmount = (amount: number) => BASELINE_Y - (amount / maxAmount) * HEIGHT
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
        const x = FIRST_BAR_X + (BAR_WIDTH + BAR_GAP) * index
        const previousTarget = months[index - 1]?.target ?? null
        return (
          <g key={month}>
            <rect
              x={x}
              y={getYForAmount(actual)}
              width={BAR_WIDTH}
              height={BASELINE_Y - getYForAmount(actual)}
            />
            <text x={x + BAR_WIDTH / 2} y="243">
              {formatMonth(month, { month: 'short' })}
            </text>
            {target !== null && (
              <line
                x1={x - TARGET_OVERHANG}
                x2={x + BAR_WIDTH + TARGET_OVERHANG}
                y1={getYForAmount(target)}
                y2={getYForAmount(target)}
                data-goal=""
              />
            )}
            {target !== null && previousTarget !== null && (
              <line
                x1={x - BAR_GAP}
                x2={x - TARGET_OVERHANG}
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

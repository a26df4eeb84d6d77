import { formatMoney } from '../../../lib/money.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { monthLabel, type SalesMonth } from './sales.ts'

interface SalesTrendChartProps {
  /** Sales of the last six months, the oldest first. */
  months: readonly SalesMonth[]
  currency: string
}

const BASELINE_Y = 78
const HEIGHT = 66
const BAR_WIDTH = 34
/** Distance between the left edges of two bars. */
const BAR_DISTANCE = 58
const MARGIN_LEFT = 14

/** Chart of sales and targets in the last six months. */
export function SalesTrendChart({ months, currency }: SalesTrendChartProps) {
  const maxAmount = Math.max(1, ...months.flatMap(({ actual, target }) => [actual, target ?? 0]))
  const getBarHeight = (amount: number) => (amount / maxAmount) * HEIGHT
  const formatAmount = (amount: number) => formatMoney(amount, { currency, wholeUnits: true })
  const lastIndex = months.length - 1
  const describeSalesMonth = (
    { month, actual, target, missing_value: missing }: SalesMonth,
    index: number,
  ) =>
    [
      `${monthLabel(month, 'long')}: ${formatAmount(actual)} won`,
      target === null ? 'target not set' : `${formatAmount(target)} target`,
      index === lastIndex && 'month to date',
      missing > 0 && `${formatCountWithNoun(missing, 'won deal')} missing values`,
    ]
      .filter(Boolean)
      .join('; ')
  return (
    <figure className="qv-sales-chart">
      <svg
        viewBox="0 0 360 112"
        role="img"
        aria-label={`Six-month won sales trend in ${currency}. Bars are actual sales; dashes are targets. Last month is month to date.`}
      >
        <title>Monthly won sales and targets</title>
        {months.map((month, index) => {
          const left = MARGIN_LEFT + BAR_DISTANCE * index
          const center = left + BAR_WIDTH / 2
          const { actual, target } = month
          return (
            <g key={month.month} data-current={index === lastIndex || undefined}>
              <rect
                x={left}
                y={BASELINE_Y - getBarHeight(actual)}
                width={BAR_WIDTH}
                height={getBarHeight(actual)}
                rx={2}
              >
                <title>{describeSalesMonth(month, index)}</title>
              </rect>
              {/* The line for the target is slightly wider than the bar. */}
              {target !== null && (
                <path d={`M${left - 3} ${BASELINE_Y - getBarHeight(target)}h40`} strokeWidth={2} />
              )}
              <text x={center} y={96}>
                {monthLabel(month.month)}
              </text>
              {index === lastIndex && (
                <text x={center} y={109} className="qv-sales-now">
                  MTD
                </text>
              )}
            </g>
          )
        })}
      </svg>
      <figcaption>
        <span>Bars: won sales</span>
        <span>Dashes: targets</span>
      </figcaption>
    </figure>
  )
}

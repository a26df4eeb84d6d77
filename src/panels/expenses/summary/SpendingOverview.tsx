import { UiIcon } from '../../../kit/icons/index.ts'
import { Donut, Section, StatisticCard, StatisticCards, useIsPhone } from '../../../kit/ui/index.ts'
import { formatUsd, type ExpenseSummary } from '../expenses.ts'
import {
  getBudgetAlerts,
  getCategoryChartSlices,
  TREND_SIZE,
  getWeeklyTrendPoints,
} from './charts.ts'

interface SummaryProps {
  totals: ExpenseSummary
}

/** Shows the expenses, revenue and net result of a period. */
export const Totals = ({ totals: { total_expenses, total_income, net } }: SummaryProps) => (
  <StatisticCards isCompact>
    <StatisticCard label="Expenses" tone="error" value={formatUsd(total_expenses)} />
    <StatisticCard label="Revenue" tone="success" value={formatUsd(total_income)} />
    <StatisticCard label="Net" tone={net < 0 ? 'error' : 'success'} value={formatUsd(net)} />
  </StatisticCards>
)

/**
 * Shows spending by category, the weekly trend, and alerts for categories near their budget limit.
 */
export function SpendingOverview({ totals }: SummaryProps) {
  const isPhone = useIsPhone()
  const { total_expenses, weekly_trend } = totals
  const slices = getCategoryChartSlices(totals)
  const alerts = getBudgetAlerts(totals.categories)
  return (
    <>
      {(slices.length > 0 || weekly_trend.length > 0) && (
        <Section
          title="Spending breakdown & trend"
          icon="chart"
          hint={!isPhone && slices[0] && `${slices[0].name} ${slices[0].percent}%`}
          toolGroup="expense"
          className="qv-section-quiet"
        >
          <div className="qv-expense-charts">
            {slices.length > 0 && (
              <>
                <Donut slices={slices} total={total_expenses} size={132}>
                  <small>Total</small>
                  <strong>{formatUsd(total_expenses)}</strong>
                </Donut>
                <ul aria-label="Spending by category">
                  {slices.map(({ name, value, color, percent, isOverLimit }) => (
                    <li key={name}>
                      <i style={{ background: color }} />
                      <span>
                        {name}
                        {isOverLimit && (
                          <span role="img" aria-label="Over budget" data-tone="warning">
                            <UiIcon name="warning" />
                          </span>
                        )}
                      </span>
                      <span>{formatUsd(value)}</span>
                      <small>{percent}%</small>
                    </li>
                  ))}
                </ul>
              </>
            )}
            {weekly_trend.length > 0 && <WeeklySpendingChart weeks={weekly_trend} />}
          </div>
        </Section>
      )}
      {alerts.length > 0 && (
        <ul className="qv-expense-alerts" aria-label="Budget Alerts">
          {alerts.map(({ id, name, percent, spent, limit }) => (
            <li key={id} data-tone={percent >= 100 ? 'error' : 'warning'}>
              <UiIcon name="warning" />
              {name} <strong>{percent}%</strong>
              <small>
                {formatUsd(spent)} / {formatUsd(limit)}
              </small>
            </li>
          ))}
        </ul>
      )}
    </>
  )
}

function WeeklySpendingChart({ weeks }: { weeks: ExpenseSummary['weekly_trend'] }) {
  const points = getWeeklyTrendPoints(weeks)
  const linePoints = points.map(({ x, y }) => `${x},${y}`).join(' ')
  const { width, height, margin } = TREND_SIZE
  const baseline = height - margin
  return (
    <figure className="qv-expense-trend">
      <figcaption>
        <UiIcon name="chart" />
        Weekly Spending Trend
        <small>Last 12 weeks — always current regardless of period above</small>
      </figcaption>
      <svg
        viewBox={`0 0 ${width} ${height}`}
        preserveAspectRatio="none"
        role="img"
        aria-label={weeks.map(({ week, total }) => `${week} ${formatUsd(total)}`).join(', ')}
      >
        <polygon points={`${linePoints} ${width - margin},${baseline} ${margin},${baseline}`} />
        <polyline points={linePoints} vectorEffect="non-scaling-stroke" />
        {points.map(({ x, y }) => (
          // A line without a length is displayed as a dot. Unlike a circle, it isn't distorted.
          <path key={x} d={`M${x} ${y}h0`} vectorEffect="non-scaling-stroke" />
        ))}
      </svg>
      <div>
        <span>{weeks[0]?.week}</span>
        <span>{weeks.at(-1)?.week}</span>
      </div>
    </figure>
  )
}

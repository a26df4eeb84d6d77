/*
 * Shows one month of the sales summary: a month picker, the amounts won and targeted, and a
 * progress bar. The figures come from getTargetProgress, and a null percentage switches the bar
 * for a hint chosen by explainMissingPercentage. The component keeps no state: a new choice goes
 * out through onMonthChange, and the target form arrives as children, rendered only when
 * canSetTarget is true.
 */
import type { ReactNode } from 'react'
import {
  HintText,
  ProgressBar,
  SelectField,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { formatMonth, getTargetProgress, type SalesMonth } from './sales.ts'

interface MonthOverviewProps {
  month: SalesMonth
  /**
   * Has to contain the very object passed as `month`, because the picker finds its value with
   * indexOf, which compares by identity. An equal copy would give -1, which matches no option.
   */
  months: readonly SalesMonth[]
  canSetTarget: boolean
  formatAmount: (amount: number) => string
  /** Called with the index of the selected month in `months`. */
  onMonthChange: (monthIndex: number) => void
  /** The form for the month's sales target. */
  children: ReactNode
}

export function SalesMonthOverview(props: MonthOverviewProps) {
  const { month, months, canSetTarget, formatAmount, onMonthChange, children } = props
  // With 1500 won and a target of 1200, percent is 125 and differenceToTarget is 300. The
  // difference is never negative, so the card's label tells whether it is above the target or
  // remaining. The bar stops at 100, while its text still says 125 percent.
  const { actual, target, percent, differenceToTarget } = getTargetProgress(month)
  const name = formatMonth(month.month)
  return (
    <section aria-label="Monthly sales overview" className="qv-sales-month">
      <h3>Monthly target &amp; progress</h3>
      <div className="qv-sales-choice">
        <SelectField
          label="Month"
          aria-label="Summary month"
          options={months.map((entry, index) => ({
            value: index,
            label: formatMonth(entry.month),
          }))}
          value={months.indexOf(month)}
          onChange={onMonthChange}
        />
        {canSetTarget ? (
          children
        ) : (
          <HintText>
            Account administrators set company targets. Choose My Sales to set your own.
          </HintText>
        )}
      </div>
      <StatisticCards aria-label={`${name} saved sales progress`}>
        <StatisticCard label={`Actual won · ${name}`} value={formatAmount(actual)} />
        <StatisticCard
          label="Saved target"
          value={target === null ? 'Not set' : formatAmount(target)}
        />
        <StatisticCard
          label={target !== null && actual > target ? 'Above target' : 'Remaining'}
          value={differenceToTarget === null ? '—' : formatAmount(differenceToTarget)}
        />
      </StatisticCards>
      {target === null || percent === null ? (
        <HintText>{explainMissingPercentage(target, canSetTarget)}</HintText>
      ) : (
        <>
          <ProgressBar
            label="Selected month sales target progress"
            value={Math.min(100, percent)}
            text={`${formatAmount(actual)} of ${formatAmount(target)}; ${percent} percent`}
          />
          <p>{percent}% of saved target reached</p>
        </>
      )}
      {Boolean(month.missing_value) && (
        <HintText>
          {month.missing_value} won deal(s) this month have no value and are excluded from the
          amount.
        </HintText>
      )}
    </section>
  )
}

/**
 * Called only if the target or the percentage is null. A target that exists is therefore handled
 * first, and canSetTarget matters only when there is none.
 */
function explainMissingPercentage(target: number | null, canSetTarget: boolean): string {
  if (target !== null) return 'The saved target is zero; a percentage does not apply.'
  return canSetTarget
    ? 'Set a target above to track progress.'
    : 'A company administrator can set this monthly target.'
}

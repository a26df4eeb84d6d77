/*
 * Shows the totals of a sales summary as cards, followed by notes on what the amounts leave out.
 * The numbers are displayed as the service sent them; nothing is recalculated from the months. The
 * notes about incomplete leads and other currencies appear only when their counts are above zero.
 */
import { HintText, StatisticCard, StatisticCards } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { SalesSummary } from './sales.ts'

export function SalesSummaryStats({
  summary,
  formatAmount,
}: {
  summary: SalesSummary
  /**
   * Has to format in the currency for which the summary was loaded, since the summary's amounts
   * carry no currency of their own.
   */
  formatAmount: (amount: number) => string
}) {
  // A null rate or average means there is no figure and shows a dash, whereas a win rate of 0 is a
  // real result and shows "0%".
  const { win_rate, average_deal, other_currency_count: otherCurrencyCount } = summary
  // These three counts share one notice, which appears if their sum is above zero. With 0, 2 and 0
  // the sum is 2, and the notice then lists all three, including the zeros.
  const { open_missing_value, won_missing_value, closed_missing_date } = summary
  return (
    <>
      <StatisticCards>
        <StatisticCard label="Won this year" value={formatAmount(summary.won_value)} />
        <StatisticCard label="Open pipeline" value={formatAmount(summary.pipeline_value)} />
        <StatisticCard label="Win rate" value={win_rate === null ? '—' : `${win_rate}%`} />
        <StatisticCard
          label="Average valued win"
          value={average_deal === null ? '—' : formatAmount(average_deal)}
        />
      </StatisticCards>
      <HintText as="div">
        <p>
          Won deal value by actual close date. This is sales tracking, not accounting revenue. Bars:
          won value. Line: target. Missing targets leave gaps; cumulative targets appear only when
          every preceding month has a target, including an explicit zero where appropriate.
        </p>
        {open_missing_value + won_missing_value + closed_missing_date > 0 && (
          <p role="status">
            Needs details: {formatCountWithNoun(open_missing_value, 'open lead')} without value;{' '}
            {formatCountWithNoun(won_missing_value, 'win')} this year without value;{' '}
            {formatCountWithNoun(closed_missing_date, 'closed lead')} without a close date. Missing
            values and dates are excluded from money totals.
          </p>
        )}
        {otherCurrencyCount > 0 && (
          <p>
            {formatCountWithNoun(otherCurrencyCount, 'lead uses', 'leads use')} another currency and{' '}
            {otherCurrencyCount === 1 ? 'is' : 'are'} excluded. Currencies are never added together
            or converted.
          </p>
        )}
        <p>
          CRM and agent leads retain their source. Enter deal values and close dates locally; CRM
          deal import is not included. Archived wins remain in sales totals; trashed and purged
          leads do not.
        </p>
      </HintText>
    </>
  )
}

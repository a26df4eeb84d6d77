import { CheckboxField, Table, type Column } from '../../../kit/ui/index.ts'
import { formatMoney, isCurrency } from '../../../lib/money.ts'
import { MonthlySalesTargetForm } from './MonthlySalesTargetForm.tsx'
import { SalesChart } from './SalesChart.tsx'
import { SalesMonthOverview } from './SalesMonthOverview.tsx'
import { SalesSummaryStats } from './SalesSummaryStats.tsx'
import {
  formatMonth,
  getMonthlySalesAndTargets,
  type SalesQuery,
  type SalesSummary,
  type SalesMonth,
} from './sales.ts'

interface SalesOfYearProps {
  summary: SalesSummary
  query: SalesQuery
  /** Index of the selected month, from 0 to 11. */
  monthIndex: number
  onMonthChange: (monthIndex: number) => void
  isCumulative: boolean
  onCumulativeChange: (isCumulative: boolean) => void
  /** If this number changes, an unsaved sales target is discarded. */
  targetFormVersion: number
  onTargetSaved: (month: string, target: number) => Promise<void>
}

/** The selected month with its sales target, and a chart and table of all months. */
export function SalesOfYear(props: SalesOfYearProps) {
  const { summary, query, monthIndex, onMonthChange, targetFormVersion, onTargetSaved } = props
  const { isCumulative, onCumulativeChange } = props
  const { year, currency } = query
  // If the browser doesn't know the currency, put its code before the amount.
  const formatAmount = (amount: number) =>
    formatMoney(amount, { currency, withCode: !isCurrency(currency) })
  const selectedMonth = summary.months[monthIndex]
  const displayedMonths = getMonthlySalesAndTargets(summary.months, isCumulative)
  return (
    <>
      {selectedMonth && (
        <SalesMonthOverview
          month={selectedMonth}
          months={summary.months}
          canSetTarget={summary.can_set_target}
          formatAmount={formatAmount}
          onMonthChange={onMonthChange}
        >
          <MonthlySalesTargetForm
            // Remount the form to discard an unsaved sales target when the month or the filters
            // change, or when the user refreshes the sales.
            key={JSON.stringify([query, monthIndex, targetFormVersion])}
            month={selectedMonth}
            query={query}
            onSaved={(target) => onTargetSaved(selectedMonth.month, target)}
          />
        </SalesMonthOverview>
      )}
      <CheckboxField
        label="Cumulative annual totals"
        value={isCumulative}
        onChange={onCumulativeChange}
      />
      <SalesChart months={displayedMonths} year={year} currency={currency} />
      <SalesSummaryStats summary={summary} formatAmount={formatAmount} />
      <Table
        label={`${isCumulative ? 'Cumulative' : 'Monthly'} sales — ${currency}`}
        entries={displayedMonths.map((entry) => ({ ...entry, id: entry.month }))}
        columns={getSalesColumns(formatAmount)}
        getName={(entry) => formatMonth(entry.month)}
      />
    </>
  )
}

const getSalesColumns = (
  formatAmount: (amount: number) => string,
): Column<SalesMonth & { id: string }>[] => [
  { name: 'Month', cell: ({ month }) => formatMonth(month) },
  { name: 'Actual won', align: 'end', cell: ({ actual }) => formatAmount(actual) },
  {
    name: 'Target',
    align: 'end',
    cell: ({ target }) => (target === null ? 'Not set' : formatAmount(target)),
  },
  { name: 'Won / lost', align: 'end', cell: ({ won, lost }) => `${won} / ${lost}` },
]

import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { bindFields, useSelectedPeriod, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  NumberField,
  RecordStates,
  SelectField,
  Table,
  Toolbar,
  useToast,
  type Column,
} from '../../../kit/ui/index.ts'
import { formatMoney, isCurrency } from '../../../lib/money.ts'
import { request, type LeadScope } from '../requests.ts'
import { SalesChart } from './SalesChart.tsx'
import {
  formatMonth,
  readSales,
  parseYear,
  getMonthlySalesAndGoals,
  type SalesQuery,
  type SalesSummary,
  type SeriesMonth,
} from './series.ts'
import { SalesMonthOverview } from './SalesMonthOverview.tsx'
import { MonthlySalesTargetForm } from './MonthlySalesTargetForm.tsx'
import { SalesSummaryStats } from './SalesSummaryStats.tsx'
import './performance.css'

const SCOPES: { value: LeadScope; label: string }[] = [
  { value: 'mine', label: 'My Sales' },
  { value: 'company', label: 'Company Sales' },
]

/** The sales of a year by month, compared with the targets. */
export function SalesPerformance({ team }: { team: boolean }) {
  const [filters, setFilters] = useState<Omit<SalesQuery, 'year'>>({
    scope: 'mine',
    currency: 'USD',
  })
  const [{ year, month }, setTime] = useSelectedPeriod((now) => ({
    year: now.getFullYear(),
    month: now.getMonth(),
  }))
  const query: SalesQuery = { ...filters, year }
  const [isCumulative, setCumulative] = useState(false)
  /** Number of clicks on "Refresh sales". Each click discards an unsaved sales target. */
  const [refreshCount, setRefreshCount] = useState(0)
  const toast = useToast(5000)
  const confirmLeave = useConfirmLeave('Discard the unsaved sales target?')
  const sales = useLoad(
    ['sales', query],
    (signal) => request('/summary', { query: { ...query }, signal, read: readSales }),
    { keepOld: true, reloadOn: ['lead_tracker'] },
  )
  const { currency } = filters
  const formatAmount = (amount: number) =>
    formatMoney(amount, { currency, withCode: !isCurrency(currency) })
  /** Changing the filters discards an unsaved sales target, so ask the user first. */
  const field = bindFields(filters, (part) =>
    confirmLeave(() => setFilters({ ...filters, ...part })),
  )
  return (
    <>
      <Toolbar>
        {team && <SelectField label="Sales scope" hideLabel options={SCOPES} {...field('scope')} />}
        <YearField
          year={year}
          onChange={(next) => confirmLeave(() => setTime({ year: next, month }))}
        />
        <SelectField
          label="Currency"
          hideLabel
          options={sales.data?.currencies ?? [currency]}
          {...field('currency')}
        />
        <Button
          size="small"
          icon="refresh"
          busy={sales.refreshing}
          onClick={() =>
            confirmLeave(() => {
              setRefreshCount((count) => count + 1)
              void sales.reload()
            })
          }
        >
          Refresh sales
        </Button>
      </Toolbar>
      <RecordStates load={sales}>
        {(summary) => {
          const selectedMonth = summary.months[month]
          const series = getMonthlySalesAndGoals(summary.months, isCumulative)
          // While the sales for new filters are loading, don't show those for the previous filters.
          if (sales.outdated) return <p role="status">Updating sales…</p>
          return (
            <>
              {selectedMonth && (
                <SalesMonthOverview
                  month={selectedMonth}
                  months={summary.months}
                  canSetTarget={summary.can_set_target}
                  formatAmount={formatAmount}
                  onMonthChange={(next) => confirmLeave(() => setTime({ year, month: next }))}
                >
                  <MonthlySalesTargetForm
                    // Remount the form to discard an unsaved sales target when the month or the
                    // filters change, or when the user refreshes the sales.
                    key={JSON.stringify([query, month, refreshCount])}
                    month={selectedMonth}
                    query={query}
                    onSaved={async (amount) => {
                      sales.change((current) =>
                        setSalesTargetInSummary(current, selectedMonth.month, Number(amount)),
                      )
                      toast('Sales target saved.')
                      await sales.reload()
                    }}
                  />
                </SalesMonthOverview>
              )}
              <CheckboxField
                label="Cumulative annual totals"
                value={isCumulative}
                onChange={setCumulative}
              />
              <SalesChart series={series} year={year} currency={currency} />
              <SalesSummaryStats summary={summary} formatAmount={formatAmount} />
              <Table
                label={`${isCumulative ? 'Cumulative' : 'Monthly'} sales — ${currency}`}
                entries={series.map((entry) => ({ ...entry, id: entry.month }))}
                columns={getSalesColumns(formatAmount)}
                getName={(entry) => formatMonth(entry.month)}
              />
            </>
          )
        }}
      </RecordStates>
    </>
  )
}

const setSalesTargetInSummary = (
  summary: SalesSummary,
  month: string,
  target: number,
): SalesSummary => ({
  ...summary,
  months: summary.months.map((entry) => (entry.month === month ? { ...entry, target } : entry)),
})

const getSalesColumns = (
  formatAmount: (amount: number) => string,
): Column<SeriesMonth & { id: string }>[] => [
  { name: 'Month', cell: ({ month }) => formatMonth(month) },
  { name: 'Actual won', align: 'end', cell: ({ sold }) => formatAmount(sold) },
  {
    name: 'Target',
    align: 'end',
    cell: ({ goal }) => (goal === null ? 'Not set' : formatAmount(goal)),
  },
  { name: 'Won / lost', align: 'end', cell: ({ won, lost }) => `${won} / ${lost}` },
]

interface YearFieldProps {
  year: number
  onChange: (year: number) => void
}

/**
 * Field for the year. It shows any input while the user types, but only calls `onChange` with valid
 * years.
 */
function YearField({ year, onChange }: YearFieldProps) {
  const [text, setText] = useState<string | null>(null)
  return (
    <NumberField
      isTextValue
      label="Year"
      hideLabel
      min={2000}
      max={2100}
      className="qv-sales-year"
      value={text ?? String(year)}
      onChange={(next) => {
        setText(next)
        const parsedYear = parseYear(next)
        if (parsedYear !== null && parsedYear !== year) onChange(parsedYear)
      }}
      onBlur={() => setText(null)}
    />
  )
}

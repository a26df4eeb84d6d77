import { useState, type ReactNode } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { bindFields, useSelectedPeriod, useForm, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  NumberField,
  ProgressBar,
  RecordStates,
  ActionError,
  SelectField,
  StatisticCard,
  Stats,
  Table,
  Toolbar,
  useToast,
  type Column,
} from '../../../kit/ui/index.ts'
import { formatMoney, isCurrency } from '../../../lib/money.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { request, saveSalesTarget, type LeadScope } from '../requests.ts'
import { SalesChart } from './SalesChart.tsx'
import {
  isValidAmount,
  formatMonth,
  getTargetProgress,
  readSales,
  parseYear,
  getMonthlySalesAndGoals,
  type SalesMonth,
  type SalesQuery,
  type SalesSummary,
  type SeriesMonth,
} from './series.ts'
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
  const [refreshes, setRefreshes] = useState(0)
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
              setRefreshes((count) => count + 1)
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
                    // Remount the form when the month or the filters change, to discard an unsaved
                    // sales target.
                    key={JSON.stringify([query, month, refreshes])}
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

type FormatAmount = (amount: number) => string

const getSalesColumns = (formatAmount: FormatAmount): Column<SeriesMonth & { id: string }>[] => [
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

interface MonthOverviewProps {
  month: SalesMonth
  months: readonly SalesMonth[]
  canSetTarget: boolean
  formatAmount: FormatAmount
  onMonthChange: (month: number) => void
  /** The form for the month's sales target. */
  children: ReactNode
}

function SalesMonthOverview(props: MonthOverviewProps) {
  const { month, months, canSetTarget, formatAmount, onMonthChange, children } = props
  const { sold, goal, percent, left: remaining } = getTargetProgress(month)
  const name = formatMonth(month.month)
  const clampedPercent = percent === null ? null : Math.min(100, percent)
  return (
    <section aria-label="Monthly sales overview" className="qv-sales-month">
      <h3>Monthly target &amp; progress</h3>
      <div className="qv-sales-choice">
        <SelectField
          label="Month"
          aria-label="Summary month"
          options={months.map((entry, value) => ({ value, label: formatMonth(entry.month) }))}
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
      <Stats aria-label={`${name} saved sales progress`}>
        <StatisticCard label={`Actual won · ${name}`} value={formatAmount(sold)} />
        <StatisticCard
          label="Saved target"
          value={goal === null ? 'Not set' : formatAmount(goal)}
        />
        <StatisticCard
          label={goal !== null && sold > goal ? 'Above target' : 'Remaining'}
          value={remaining === null ? '—' : formatAmount(remaining)}
        />
      </Stats>
      {clampedPercent === null ? (
        <HintText>{explainMissingPercentage(goal, canSetTarget)}</HintText>
      ) : (
        <>
          <ProgressBar
            label="Selected month sales target progress"
            value={clampedPercent}
            text={`${formatAmount(sold)} of ${formatAmount(goal ?? 0)}; ${percent} percent`}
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

interface MonthTargetProps {
  month: SalesMonth
  query: SalesQuery
  onSaved: (amount: string) => Promise<void>
}

function MonthlySalesTargetForm({ month, query, onSaved }: MonthTargetProps) {
  const { scope, currency } = query
  const form = useForm({ amount: String(month.target ?? '') }, async ({ amount }) => {
    const target = { scope, period_start: `${month.month}-01`, currency, amount }
    await saveSalesTarget(target, month.target_revision)
    await onSaved(amount)
    return { amount }
  })
  return (
    <form onSubmit={form.submit} noValidate>
      <NumberField
        isTextValue
        label={`Target (${currency})`}
        aria-label="Sales target amount"
        min={0}
        step={0.01}
        {...form.field('amount')}
      />
      <Button
        type="submit"
        tone="primary"
        size="small"
        busy={form.saving}
        disabled={!form.dirty || !isValidAmount(form.values.amount)}
      >
        Save target
      </Button>
      <ActionError>{form.error}</ActionError>
      {form.dirty && (
        <HintText>
          Unsaved target change. The summary below uses your saved target until you save.
        </HintText>
      )}
    </form>
  )
}

function explainMissingPercentage(goal: number | null, canSetTarget: boolean): string {
  if (goal !== null) return 'The saved target is zero; a percentage does not apply.'
  return canSetTarget
    ? 'Set a target above to track progress.'
    : 'A company administrator can set this monthly target.'
}

function SalesSummaryStats({
  summary,
  formatAmount,
}: {
  summary: SalesSummary
  formatAmount: FormatAmount
}) {
  const { win_rate, average_deal, other_currency_count: otherCurrencyCount } = summary
  const { open_missing_value, won_missing_value, closed_missing_date } = summary
  return (
    <>
      <Stats>
        <StatisticCard label="Won this year" value={formatAmount(summary.won_value)} />
        <StatisticCard label="Open pipeline" value={formatAmount(summary.pipeline_value)} />
        <StatisticCard label="Win rate" value={win_rate === null ? '—' : `${win_rate}%`} />
        <StatisticCard
          label="Average valued win"
          value={average_deal === null ? '—' : formatAmount(average_deal)}
        />
      </Stats>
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

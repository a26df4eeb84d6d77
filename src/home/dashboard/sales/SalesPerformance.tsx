import { useStore } from '../../../kit/data/index.ts'
import { Notice, ProgressBar, Section, SelectField } from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleBlock } from '../modules/ModuleRow.tsx'
import { ModuleNote } from '../modules/moduleParts.tsx'
import { OPEN_LEADS } from '../modules/selectors/business.ts'
import { useDashboardModuleData } from '../useDashboardModuleData.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { loadSalesOfLastSixMonths } from './loadSalesOfLastSixMonths.ts'
import { monthLabel, targetProgress, type SalesMonth, type SalesSummary } from './sales.ts'
import { SalesTrendChart } from './SalesTrendChart.tsx'
import './sales.css'

const BUTTONS = [OPEN_LEADS]

export const SalesPerformanceCard = () => (
  <ModuleCard buttons={BUTTONS}>
    <SalesPerformance />
  </ModuleCard>
)

export const SalesPerformanceRow = () => (
  <ModuleBlock buttons={BUTTONS}>
    <SalesPerformance />
  </ModuleBlock>
)

const SCOPES = [
  { value: 'mine', label: 'My Sales' },
  { value: 'company', label: 'Company Sales' },
] as const

/** Shows this month's won sales compared with the target, and the trend of the last six months. */
function SalesPerformance() {
  const { eligible, current_month: currentMonth } = useDashboardSection('sales_performance')
  const view = useViewStore()
  const selection = useStore(view, (state) => state.sales)
  const { scope, currency } = selection
  const changeSalesSelection = (choice: Partial<typeof selection>) =>
    view.change({ sales: { ...selection, ...choice } })
  const sales = useDashboardModuleData(
    ['sales', scope, currency, currentMonth],
    (signal) => loadSalesOfLastSixMonths(currentMonth, scope, currency, signal),
    {
      reloadOnSection: 'sales_performance',
      isEnabled: eligible && currentMonth !== '',
      keepPreviousData: true,
    },
  )
  if (!eligible) return <ModuleNote>Sales performance is unavailable for this account.</ModuleNote>
  const { summary } = sales.data ?? {}
  const matchesSelection = sales.data?.scope === scope && sales.data.currency === currency
  // While other sales are loading, the previous ones stay visible. Hide them if loading fails.
  const shouldHideSales = Boolean(sales.error) && !matchesSelection
  return (
    <>
      <div className="qv-sales-choices">
        <SelectField
          label="Scope"
          aria-label="Sales scope"
          assistantFieldName="salesScope"
          value={scope}
          onChange={(next) => changeSalesSelection({ scope: next })}
          options={summary?.team || scope === 'company' ? SCOPES : SCOPES.slice(0, 1)}
        />
        <SelectField
          label="Currency"
          aria-label="Sales currency"
          assistantFieldName="salesCurrency"
          value={currency}
          onChange={(next) => changeSalesSelection({ currency: next })}
          options={[...new Set([...(summary?.currencies ?? []), currency])]}
        />
      </div>
      {sales.refreshing && !sales.data && <ModuleNote>Updating sales…</ModuleNote>}
      {sales.error && (
        <Notice tone="error" retrying={sales.refreshing} onRetry={() => void sales.reload()}>
          {sales.error}
        </Notice>
      )}
      {!currentMonth && <ModuleNote>Refresh the dashboard to load sales performance.</ModuleNote>}
      {sales.data && !shouldHideSales && (
        <div aria-busy={sales.isPreviousData}>
          <CurrentMonthSales {...sales.data} />
        </div>
      )}
    </>
  )
}

interface CurrentMonthSalesProps {
  summary: Omit<SalesSummary, 'months'>
  months: readonly SalesMonth[]
  isPartial: boolean
  currentMonth: string
  currency: string
}

function CurrentMonthSales({
  summary,
  months,
  isPartial,
  currentMonth,
  currency,
}: CurrentMonthSalesProps) {
  const current = months.find(({ month }) => month === currentMonth)
  if (!current) return null
  const { actual, target, missing_value: missingCount } = current
  const formatAmount = (amount: number) => formatMoney(amount, { currency })
  const progress = targetProgress(actual, target)
  const { closed_missing_date: undatedCount, other_currency_count: otherCurrencyCount } = summary
  return (
    <>
      <p className="qv-sales-total">
        <b>{formatAmount(actual)}</b> {monthLabel(currentMonth, 'long')} · won sales
      </p>
      <p className="qv-sales-target">
        <span>{target === null ? 'Monthly target not set' : `Target ${formatAmount(target)}`}</span>
        {progress && <span>{progress.percent}%</span>}
      </p>
      {progress && target !== null && (
        <ProgressBar
          label="Monthly sales target progress"
          value={progress.width}
          text={`${formatAmount(actual)} of ${formatAmount(target)}; ${progress.percent} percent`}
        />
      )}
      {target === null && (
        <p className="qv-module-state">Set a monthly target in Lead Tracker → Performance.</p>
      )}
      {target === 0 && (
        <p className="qv-module-state">Target is zero; a percentage does not apply.</p>
      )}
      {isPartial ? (
        <output className="qv-module-state">
          Some earlier months could not refresh. Current-month totals are available.
        </output>
      ) : (
        months.length === 6 && <SalesTrendChart months={months} currency={currency} />
      )}
      {(missingCount > 0 || undatedCount > 0) && (
        <p className="qv-module-state">
          {missingCount > 0 &&
            `${missingCount} won deal(s) this month have no value and are excluded from the amount. `}
          {undatedCount > 0 &&
            `${undatedCount} closed deal(s) have no close date and cannot be placed in a month.`}
        </p>
      )}
      {otherCurrencyCount > 0 && (
        <p className="qv-module-state">
          Other currencies are excluded; change currency to view them.
        </p>
      )}
      <MonthlySalesTable months={months} currentMonth={currentMonth} currency={currency} />
    </>
  )
}

function MonthlySalesTable({
  months,
  currentMonth,
  currency,
}: Pick<CurrentMonthSalesProps, 'months' | 'currentMonth' | 'currency'>) {
  const formatAmount = (amount: number) => formatMoney(amount, { currency })
  return (
    <Section title="Monthly figures" className="qv-section-quiet" hidesTitleFromAssistant>
      <table className="qv-sales-months">
        <caption>Won deal value by close date ({currency})</caption>
        <thead>
          <tr>
            <th scope="col">Month</th>
            <th scope="col">Actual</th>
            <th scope="col">Target</th>
          </tr>
        </thead>
        <tbody>
          {months.map(({ month, actual, target, missing_value: missingCount }) => (
            <tr key={month}>
              <th scope="row">
                {month}
                {month === currentMonth && ' MTD'}
              </th>
              <td>
                {formatAmount(actual)}
                {missingCount > 0 && ' *'}
              </td>
              <td>{target === null ? 'Not set' : formatAmount(target)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {months.some(({ missing_value }) => missing_value > 0) && (
        <p className="qv-module-state">
          * Won deals without values are excluded from these amounts.
        </p>
      )}
    </Section>
  )
}

/*
 * Holds the filters, the selected period and the cumulative switch of the sales view, loads the
 * matching summary and hands both to SalesOfYear. Changing a filter, the year or the month, or
 * refreshing, goes through confirmLeave first, since each gives the target form a new key and so
 * drops its input. A saved target is put into the loaded summary at once and then confirmed by a
 * reload.
 */
import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import { bindFields, useSelectedPeriod, useLoad } from '../../../kit/data/index.ts'
import { Button, RecordOrStatus, SelectField, Toolbar, useToast } from '../../../kit/ui/index.ts'
import { request, type LeadScope } from '../requests.ts'
import { SalesOfYear } from './SalesOfYear.tsx'
import { readSales, type SalesQuery, type SalesSummary } from './sales.ts'
import { YearField } from './YearField.tsx'
import './performance.css'

const SCOPES: { value: LeadScope; label: string }[] = [
  { value: 'mine', label: 'My Sales' },
  { value: 'company', label: 'Company Sales' },
]

/** The sales of a year by month, compared with the targets. */
export function SalesPerformance({ hasTeam }: { hasTeam: boolean }) {
  const [filters, setFilters] = useState<Omit<SalesQuery, 'year'>>({
    scope: 'mine',
    currency: 'USD',
  })
  const [{ year, monthIndex }, setPeriod] = useSelectedPeriod((now) => ({
    year: now.getFullYear(),
    monthIndex: now.getMonth(),
  }))
  // The year lives with the selected month rather than in `filters`, so the complete query is put
  // together here on each render.
  const query: SalesQuery = { ...filters, year }
  // The query is part of the key, so another scope, currency or year loads its own summary.
  // monthIndex is left out because a summary covers all its months. Keeping the previous data lets
  // the currency list stay filled during loading, while isPreviousData hides the old amounts.
  const sales = useLoad(
    ['sales', query],
    (signal) => request('/summary', { query: { ...query }, signal, read: readSales }),
    { keepPreviousData: true, reloadOn: ['lead_tracker'] },
  )
  const [isCumulative, setCumulative] = useState(false)
  /** Increased to remount the target form, which discards an unsaved sales target. */
  const [targetFormVersion, setTargetFormVersion] = useState(0)
  const toast = useToast(5000)

  // All of these discard an unsaved sales target, so they ask the user first.
  const confirmLeave = useConfirmLeave('Discard the unsaved sales target?')
  const changeFilters = (part: Partial<typeof filters>) =>
    confirmLeave(() => setFilters({ ...filters, ...part }))
  // Keeps the month: going from March 2025 to another year selects March there too.
  const changeYear = (newYear: number) =>
    confirmLeave(() => setPeriod({ year: newYear, monthIndex }))
  const changeMonth = (newIndex: number) =>
    confirmLeave(() => setPeriod({ year, monthIndex: newIndex }))
  const refreshSales = () =>
    confirmLeave(() => {
      // A reload alone leaves the query and month as they were, so the form's key would not change
      // and the unsaved target would survive the refresh.
      setTargetFormVersion((version) => version + 1)
      void sales.reload()
    })

  async function handleTargetSaved(savedMonth: string, target: number) {
    // Shows the new target before the reload ends. Only `target` is replaced here; the entry's
    // target_revision stays as loaded until the reload brings the current one.
    sales.setData((current) => setSalesTargetInSummary(current, savedMonth, target))
    toast('Sales target saved.')
    await sales.reload()
  }

  const field = bindFields(filters, changeFilters)
  return (
    <>
      <Toolbar>
        {hasTeam && (
          <SelectField label="Sales scope" hideLabel options={SCOPES} {...field('scope')} />
        )}
        <YearField year={year} onChange={changeYear} />
        <SelectField
          label="Currency"
          hideLabel
          options={sales.data?.currencies ?? [filters.currency]}
          {...field('currency')}
        />
        <Button size="small" icon="refresh" busy={sales.refreshing} onClick={refreshSales}>
          Refresh sales
        </Button>
      </Toolbar>
      <RecordOrStatus loadState={sales}>
        {(summary) =>
          // While the sales for new filters are loading, don't show those for the previous filters.
          sales.isPreviousData ? (
            <p role="status">Updating sales…</p>
          ) : (
            <SalesOfYear
              summary={summary}
              query={query}
              monthIndex={monthIndex}
              onMonthChange={changeMonth}
              isCumulative={isCumulative}
              onCumulativeChange={setCumulative}
              targetFormVersion={targetFormVersion}
              onTargetSaved={handleTargetSaved}
            />
          )
        }
      </RecordOrStatus>
    </>
  )
}

/**
 * Finds the entry by its month text, not by the selected index. The summary and the changed entry
 * are copied, not mutated, and a month that isn't in the list leaves every entry as it was.
 */
const setSalesTargetInSummary = (
  summary: SalesSummary,
  month: string,
  target: number,
): SalesSummary => ({
  ...summary,
  months: summary.months.map((entry) => (entry.month === month ? { ...entry, target } : entry)),
})

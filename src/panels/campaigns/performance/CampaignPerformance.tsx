import { MessageCircle } from 'lucide-react'
import { useMemo, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useIncrementallyRenderedList, useLoad } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  SelectFilesButton,
  HintText,
  ImportGuides,
  LoadMoreAtListEnd,
  ListOrStatus,
  StatisticCard,
  StatisticCards,
  Table,
  useIsPhone,
  type Column,
} from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import { formatCount } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { formatMoneyOrDash } from '../campaigns.ts'
import { useReloadOnPanelRefresh, type SectionContext } from '../sectionContext.ts'
import { AD_GUIDES } from './adGuides.ts'
import { CampaignGoalCard } from './CampaignGoalCard.tsx'
import { ImportResultNotice } from './ImportResultNotice.tsx'
import {
  formatRatio,
  loadPerformanceRows,
  getRowSourceLabel,
  getPerformanceTotals,
  type PerformanceRow,
} from './performance.ts'
import { ReportedCampaignTotalsForm } from './ReportedCampaignTotalsForm.tsx'
import type { AdReportImports } from './useAdReportImports.ts'

interface CampaignPerformanceProps {
  sectionContext: SectionContext
  adReportImports: AdReportImports
  /**
   * Called when the results of the ads have changed, because that can also change the campaign's
   * alerts.
   */
  onResultsChanged: () => void
}

/** Results of a campaign's ads, based on imported reports. */
export function CampaignPerformance({
  sectionContext,
  adReportImports,
  onResultsChanged,
}: CampaignPerformanceProps) {
  const { campaign, onAsk, toast } = sectionContext
  const { id, name } = campaign
  const rows = useLoad(['campaign performance', id], (signal) => loadPerformanceRows(id, signal), {
    reloadOn: ['campaigns'],
  })
  useReloadOnPanelRefresh(sectionContext, rows)
  const [isTotalsFormOpen, setTotalsFormOpen] = useState(false)
  /** Each increase scrolls the form for reported totals into view. */
  const [scrollRequests, setScrollRequests] = useState(0)
  const showReportedTotalsForm = () => {
    setTotalsFormOpen(true)
    setScrollRequests(scrollRequests + 1)
  }
  usePanelAdapter({ dirty: isTotalsFormOpen })
  const renderedRows = useIncrementallyRenderedList(rows.data ?? [], id)
  const isPhone = useIsPhone()
  const columns = useMemo(() => getPerformanceColumns(rows.data ?? []), [rows.data])
  const hasRows = Boolean(rows.data?.length)
  const totals = rows.data && getPerformanceTotals(rows.data)
  const importResult = adReportImports.getResult(id)
  const isImporting = adReportImports.isBusy(id)
  const reloadResultsAndNotifyParent = async () => {
    onResultsChanged()
    await rows.reload()
  }
  const importFile = async (file: File) => {
    await adReportImports.importFile(id, file)
    // Reload the results even if the import has failed. If only the response was lost, the report
    // was imported anyway.
    await reloadResultsAndNotifyParent()
  }
  // Reports from Yelp can't be imported, so the user has to enter their totals.
  const totalsButton = <Button onClick={showReportedTotalsForm}>Enter reported totals</Button>
  const guides = AD_GUIDES.map((guide) =>
    guide.id === 'yelp' ? { ...guide, action: totalsButton } : guide,
  )
  return (
    <>
      <CampaignGoalCard sectionContext={sectionContext} performanceRows={rows.data} />
      <ImportGuides
        label="Get your ad report"
        checklistHeading="Your report checklist"
        guides={guides}
      >
        <strong>Need a report? Start here.</strong>
        <p>
          Choose your provider for the exact setup, export and upload steps. A computer is usually
          easiest.
        </p>
      </ImportGuides>
      <HintText>
        Import only the campaigns represented here. CSV, maximum 5 MB. PDF reports and ad-creation
        templates cannot be imported. Keep the same reporting level, currency and conversion
        definition when comparing providers.
      </HintText>
      {isTotalsFormOpen ? (
        <ReportedCampaignTotalsForm
          campaign={campaign}
          scrollRequests={scrollRequests}
          onSaved={async () => {
            toast('Reported totals saved. Review them against your goal above.')
            await reloadResultsAndNotifyParent()
          }}
          onOutcomeUnknown={() => void rows.reload()}
          onClose={() => setTotalsFormOpen(false)}
        />
      ) : (
        <button type="button" className="qv-campaigns-link" onClick={showReportedTotalsForm}>
          Enter reported totals instead
        </button>
      )}
      <div className="qv-campaigns-import qv-shape-container">
        <SelectFilesButton
          accept=".csv,.txt"
          busy={isImporting}
          onFiles={([file]) => {
            if (file) void importFile(file)
          }}
        >
          {isImporting ? 'Importing…' : 'Choose a Google Ads, Meta Ads, or LinkedIn CSV'}
        </SelectFilesButton>
        <HintText>
          Exact rows are skipped. Changed rows for the same date and dimensions stop the import for
          review.
        </HintText>
      </div>
      {importResult && (
        <ImportResultNotice
          result={importResult}
          onDismiss={() => adReportImports.dismissResult(id)}
        />
      )}
      {totals && hasRows && (
        <StatisticCards isCompact>
          <StatisticCard label="Spend" value={formatMoneyOrDash(totals.spend)} />
          <StatisticCard label="Clicks" value={formatCount(totals.clicks)} />
          <StatisticCard label="Conv." value={formatCount(totals.conversions)} />
          <StatisticCard label="Avg CPL" value={formatMoneyOrDash(totals.cpl)} />
        </StatisticCards>
      )}
      {hasRows && (
        <Button
          icon={<MessageCircle />}
          onClick={() =>
            onAsk(
              `Analyze the performance data for my "${name}" campaign. What's working, what's not, and what should I adjust?`,
            )
          }
        >
          Ask Quorvin to analyze this data
        </Button>
      )}
      <ListOrStatus
        loadState={rows}
        count={rows.data?.length}
        empty={{
          icon: 'chart',
          title: 'No performance data yet.',
          text: 'Upload a CSV or tell Quorvin your metrics in chat.',
        }}
      >
        <Table
          label="Saved performance"
          className="qv-campaigns-rows"
          entries={renderedRows.items}
          columns={columns}
          wide={!isPhone}
          getName={formatPeriod}
        />
        <LoadMoreAtListEnd list={renderedRows} />
      </ListOrStatus>
    </>
  )
}

const formatPeriod = ({ date_from: from, date_to: to }: PerformanceRow): string =>
  to && to !== from ? `${formatDate(from)} → ${formatDate(to)}` : formatDate(from)

const DATES_COLUMN: Column<PerformanceRow> = {
  name: 'Dates',
  cell: (row) => (
    <span className="qv-campaigns-period">
      {formatPeriod(row)} <Badge>{getRowSourceLabel(row)}</Badge>
    </span>
  ),
  note: ({ import_filename: file }) => file && <small>From: {file}</small>,
}

const FIGURES: readonly [
  name: string,
  getValue: (row: PerformanceRow) => number | null,
  format: (value: number) => string,
][] = [
  ['Spend', (row) => row.spend, formatMoney],
  ['Clicks', (row) => row.clicks, formatCount],
  ['Conv.', (row) => row.conversions, formatCount],
  ['CPL', (row) => row.cpl, formatMoney],
  ['Impr.', (row) => row.impressions, formatCount],
  ['CTR', (row) => row.ctr, formatRatio],
  ['Reach', (row) => row.reach, formatCount],
  ['Freq.', (row) => row.frequency, (value) => value.toFixed(1)],
]

/**
 * Returns the columns of the table with the campaign's results. Missing figures stay empty, because
 * they aren't 0. Columns without any figures are left out.
 */
const getPerformanceColumns = (rows: readonly PerformanceRow[]): Column<PerformanceRow>[] => [
  DATES_COLUMN,
  ...FIGURES.filter(([, getValue]) => rows.some((row) => getValue(row) !== null)).map(
    ([name, getValue, format]): Column<PerformanceRow> => ({
      name,
      align: 'end',
      cell(row) {
        const value = getValue(row)
        return value === null ? null : format(value)
      },
    }),
  ),
]

import { useMemo } from 'react'
import { Button, Notice } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { Market } from '../createMarketController.ts'
import type { ResearchRun } from '../records.ts'
import { getVisibleAreaComparisonId, getVisibleSavedListId } from '../state.ts'
import { useMarketState, useMarket } from '../useMarket.ts'
import {
  getActiveResearchRuns,
  groupRunsForNotices,
  getContactLookupsOfBusiness,
  needsAttention,
  getRunNoticeKey,
  getResearchRunTitle,
} from './notices.ts'

const MAX_SHOWN = 4

function useActiveResearchRuns() {
  const runs = useMarketState((state) => state.runs)
  const dismissed = useMarketState((state) => state.dismissed)
  return useMemo(() => getActiveResearchRuns(runs, dismissed), [runs, dismissed])
}

/**
 * Notices about research that runs in the background. They are rendered once for all tabs of the
 * panel, because screen readers would announce them again if each tab had its own.
 */
export function ResearchRunNotices() {
  const runs = useActiveResearchRuns()
  const visiblePeople = useMarketState((state) => state.visiblePeople)
  const visibleListId = useMarketState(getVisibleSavedListId)
  const visibleComparisonId = useMarketState(getVisibleAreaComparisonId)
  const awaitedReportRunId = useMarketState(({ view, reports }) =>
    view === 'market-report' && !reports.visibleReport ? reports.runId : null,
  )
  /** Returns whether the current tab already displays the progress of this research. */
  const isShownInTab = (run: ResearchRun): boolean => {
    const { id, kind, resource_id } = run
    if (kind === 'market_report') return String(id) === String(awaitedReportRunId)
    if (resource_id === null) return false
    if (kind === 'residential_areas') return resource_id === visibleComparisonId
    // The list displays the progress, but not what needs attention.
    return kind === 'enrichment' && resource_id === visibleListId && !needsAttention(run)
  }
  const runsToShow = runs.filter((run) => !isShownInTab(run))
  return groupRunsForNotices(runsToShow, visiblePeople)
    .slice(0, MAX_SHOWN)
    .map((group) => <ResearchRunNotice key={String(group[0]?.id)} group={group} />)
}

/** `group` is either a single run, or all contact lookups for the same business. */
function ResearchRunNotice({ group }: { group: readonly ResearchRun[] }) {
  const market = useMarket()
  const openingListId = useMarketState((state) => state.openingListId)
  const [run] = group
  if (!run) return null
  const isLookup = run.kind === 'apollo_phone'
  const openAction = getOpenResultAction(run)
  return (
    <Notice
      tone={needsAttention(run) ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismissNotices(group.map(getRunNoticeKey))}
    >
      <div className="qv-market-run">
        <span>
          <b>{getResearchRunTitle(run)}</b>{' '}
          <span className="qv-market-run-note">
            {isLookup
              ? `Open the business to see ${group.length === 1 ? 'the contact’s result' : formatCountWithNoun(group.length, 'contact result')}.`
              : run.note}
          </span>
        </span>
        {openAction && (
          <Button
            tone="quiet"
            size="small"
            disabled={openingListId !== null}
            onClick={() => openAction.go(market)}
          >
            {openingListId !== null && run.resource_id === openingListId
              ? 'Opening…'
              : openAction.label}
          </Button>
        )}
      </div>
    </Notice>
  )
}

/**
 * Returns the label and action of the button that opens the result of background research, or null
 * if there is nothing to open.
 */
function getOpenResultAction({ kind, resource_id, result_id, result }: ResearchRun) {
  const { report_id: reportId } = result
  if (kind === 'market_report' && reportId)
    return {
      label: 'Open saved report',
      go: (market: Market) => openReportOrShowError(market, reportId),
    }
  if (!resource_id) return null
  if (kind === 'residential_areas')
    return {
      label: 'Open saved list',
      go: (market: Market) => market.openAreaComparison(resource_id),
    }
  return {
    label: result_id ? 'View affected business' : 'Open saved list',
    go: (market: Market) => void market.openList(resource_id, result_id),
  }
}

export const openReportOrShowError = (market: Market, id: number): void =>
  void market
    .openReport(id)
    .catch((failure: unknown) => market.showNotice(getErrorMessage(failure)))

/** Notices about the contact lookups of one business, displayed next to its people. */
export function ContactLookupNotices({ businessId }: { businessId: number }) {
  const market = useMarket()
  return getContactLookupsOfBusiness(useActiveResearchRuns(), businessId).map((run) => (
    <Notice
      key={run.id}
      tone={needsAttention(run) ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismissNotices([getRunNoticeKey(run)])}
    >
      <b>Contact lookup · {needsAttention(run) ? 'Needs attention' : 'In progress'}</b> {run.note}
    </Notice>
  ))
}

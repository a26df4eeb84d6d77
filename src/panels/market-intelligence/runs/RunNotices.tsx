/*
 * Shows notices about background research, both for the whole panel and next to the people of one
 * business. Both places start from the same active runs, derived from `runs` and `dismissed` in
 * the market state. The panel's notices leave out what the current area already displays, then
 * combine the remaining runs into groups, each with one notice and, if there is something to open,
 * a button that does so through the market.
 */
import { useMemo } from 'react'
import { Button, Notice } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { plural } from '../../../lib/text.ts'
import type { Market } from '../createMarket.ts'
import type { ResearchRun } from '../records.ts'
import { shownAreasOf, shownListOf } from '../state.ts'
import { useMarket, useMarketPanel } from '../useMarket.ts'
import { activeRuns, groupRuns, lookupsOf, needsAttention, noticeKey, titleOf } from './notices.ts'

const MAX_SHOWN = 4

function useActiveRuns() {
  const runs = useMarket((state) => state.runs)
  const dismissed = useMarket((state) => state.dismissed)
  return useMemo(() => activeRuns(runs, dismissed), [runs, dismissed])
}

/**
 * Notices about running research. They are shared by all areas of the panel: separate ones would be
 * announced again after each switch.
 */
export function RunNotices() {
  const runs = useActiveRuns()
  const visiblePeople = useMarket((state) => state.visiblePeople)
  const shownList = useMarket(shownListOf)
  const shownAreas = useMarket(shownAreasOf)
  const awaitedReport = useMarket(({ area, reports }) =>
    area === 'market-report' && !reports.shown ? reports.runId : null,
  )
  // Leave out research whose progress is already displayed in the current area.
  const others = runs.filter((run) => {
    // Compared as text, so 7 matches '7'. If no report is awaited, the null becomes 'null' and
    // report runs stay.
    if (run.kind === 'market_report') return String(run.id) !== String(awaitedReport)
    // Kept before the comparisons below, so that a missing resource can't match a shown ID that is
    // null too.
    if (run.resource_id === null) return true
    if (run.kind === 'residential_areas') return run.resource_id !== shownAreas
    // The displayed list replaces the notice of its enrichment only while the run needs no
    // attention.
    return run.kind !== 'enrichment' || needsAttention(run) || run.resource_id !== shownList
  })
  // Cutting comes last, so runs left out above take no place, and a group of three lookups counts
  // as one notice.
  return groupRuns(others, visiblePeople)
    .slice(0, MAX_SHOWN)
    .map((group) => <RunNotice key={String(group[0]?.id)} group={group} />)
}

/**
 * The first run of the group determines the tone, title and button, but dismissing covers all its
 * runs.
 */
function RunNotice({ group }: { group: readonly ResearchRun[] }) {
  const market = useMarketPanel()
  // While a list is opening, the buttons of all notices are disabled, and those for that list say
  // so.
  const opening = useMarket((state) => state.opening)
  const [run] = group
  if (!run) return null
  const isLookup = run.kind === 'apollo_phone'
  const way = wayOf(run)
  return (
    <Notice
      tone={needsAttention(run) ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismiss(group.map(noticeKey))}
    >
      <div className="qv-market-run">
        <span>
          <b>{titleOf(run)}</b>{' '}
          <span className="qv-market-run-note">
            {isLookup
              ? `Open the business to see ${group.length === 1 ? 'the contact’s result' : plural(group.length, 'contact result')}.`
              : run.note}
          </span>
        </span>
        {way && (
          <Button
            tone="quiet"
            size="small"
            disabled={opening !== null}
            onClick={() => way.go(market)}
          >
            {opening !== null && run.resource_id === opening ? 'Opening…' : way.label}
          </Button>
        )}
      </div>
    </Notice>
  )
}

/** Returns the button for a run, which opens what it works on or has created. */
function wayOf({ kind, resource_id, result_id, result }: ResearchRun) {
  const { report_id: reportId } = result
  if (kind === 'market_report' && reportId)
    return { label: 'Open saved report', go: (market: Market) => openReport(market, reportId) }
  // Checked after reports, which are opened by `report_id` and need no resource.
  if (!resource_id) return null
  if (kind === 'residential_areas')
    return { label: 'Open saved list', go: (market: Market) => market.openArea(resource_id) }
  return {
    label: result_id ? 'View affected business' : 'Open saved list',
    go: (market: Market) => void market.openList(resource_id, result_id),
  }
}

/**
 * Returns at once; a failure is caught here and shown as a message, so callers needn't handle a
 * rejection.
 */
export const openReport = (market: Market, id: number): void =>
  void market.openReport(id).catch((failure: unknown) => market.tell(messageOf(failure)))

/** Contact lookups of one business, displayed next to its people. */
export function LookupNotices({ resultId }: { resultId: number }) {
  const market = useMarketPanel()
  // Not grouped or cut, so each lookup has its own status and is dismissed separately.
  return lookupsOf(useActiveRuns(), resultId).map((run) => (
    <Notice
      key={run.id}
      tone={needsAttention(run) ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismiss([noticeKey(run)])}
    >
      <b>Contact lookup · {needsAttention(run) ? 'Needs attention' : 'In progress'}</b> {run.note}
    </Notice>
  ))
}

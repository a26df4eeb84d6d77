import { useCallback, useEffect, useEffectEvent, useMemo, useRef, type ReactNode } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  Notice,
  ProgressBar,
  Section,
  SelectAllBox,
  SelectionBar,
  Skeleton,
  Spinner,
  useIsPhone,
  useAnnounceStateChange,
} from '../../../kit/ui/index.ts'
import { startDeepDives } from '../deep-dives/startDeepDives.ts'
import { DeepDiveCard } from '../deep-dives/DeepDiveCard.tsx'
import { DeepDiveProgress } from '../deep-dives/DeepDiveProgress.tsx'
import {
  findDeepDiveForBusiness,
  getUniqueResearchQuestions,
  filterDeepDivesByCompany,
  filterDeepDivesByQuestion,
} from '../deep-dives/deepDives.ts'
import { ResearchQuestionChooser } from '../deep-dives/ResearchQuestionChooser.tsx'
import { SavedBusiness } from '../detail/SavedBusiness.tsx'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  assignUniqueBusinessKeys,
  type Business,
  type DeepDive,
  type BusinessEntry,
  type Progress,
} from '../records.ts'
import { loadSavedDeepDives, loadCompetitiveSummary } from '../requests.ts'
import { getSearchTabName } from '../state.ts'
import { useMarketState, useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { BusinessResultsHeader } from './BusinessResultsHeader.tsx'
import { BusinessRows } from './BusinessRows.tsx'
import { useSavedBusinessList } from './useSavedBusinessList.ts'
import { useBusinessSelection } from './useBusinessSelection.ts'

const NONE: readonly never[] = []

/**
 * Shows a saved list of businesses, with the progress of the research on them, and their deep dives
 * (detailed research).
 */
export function SavedBusinessList({ listId }: { listId: number }) {
  const market = useMarketPanel()
  const isPhone = useIsPhone()
  const isForLeads = useMarketState((state) => getSearchTabName(state) === 'find-leads')
  const list = useSavedBusinessList(listId)
  const justSaved = useSearchTabState(({ searchResults }) => searchResults?.results)
  const progress = useSearchTabState((searchTab) => searchTab.progress)
  const showsDives = useSearchTabState((searchTab) => searchTab.showsDeepDives)
  const hasFailed = useSearchTabState((searchTab) => searchTab.error !== null)
  const { dives, companyDives, divesLoad } = useDeepDivesOfList(listId)
  const runningDive = useRunningDeepDive(listId)
  const results = list.data?.results ?? justSaved
  const entries = useMemo(() => assignUniqueBusinessKeys(results ?? NONE), [results])
  const startDeepResearch = useCallback(
    (id: number, key: string) => {
      market.setSelectedKeys([key])
      void startDeepDives(market, dives, [id])
    },
    [market, dives],
  )
  const { reload } = list
  const isDone = progress?.status === 'complete'
  useAnnounceStateChange(progress?.status, isDone && 'Research finished.')
  const hasDeepDiveEnded = !runningDive && showsDives && !hasFailed
  useAnnounceStateChange(runningDive !== null, hasDeepDiveEnded && 'Deep research finished.')
  const canStartDeepDive = isDone && !showsDives && !runningDive && entries.length > 0
  const selectionToolbar = canStartDeepDive && <DeepDiveToolbar entries={entries} dives={dives} />
  const deepDiveControls = (
    <>
      {dives.length > 0 && !showsDives && (
        <ViewDeepDivesButton count={dives.length} isPhone={isPhone} />
      )}
      <ResearchQuestionChooser earlierQuestions={getUniqueResearchQuestions(companyDives)} />
    </>
  )
  return (
    <>
      <ErrorNotices loadState={list} />
      <ErrorNotices loadState={divesLoad} />
      {!results && !list.error && <Skeleton label="Opening your list…" />}
      {results &&
        (isPhone && selectionToolbar ? (
          <PhoneResultsHeader
            entries={entries}
            results={results}
            tools={deepDiveControls}
            selectionToolbar={selectionToolbar}
          />
        ) : (
          <BusinessResultsHeader results={results} isSaved>
            {deepDiveControls}
          </BusinessResultsHeader>
        ))}
      {progress?.status !== 'failed' && !isDone && <ListProgress progress={progress} />}
      {isDone && progress && <ResearchFinishedNotice listId={listId} progress={progress} />}
      {runningDive && <DeepDiveProgress run={runningDive} onDone={divesLoad.reload} />}
      {!isForLeads && <CompetitiveSummary listId={listId} />}
      {results?.length === 0 && <EmptyState icon="search" title="This list has no businesses." />}
      {!isPhone && selectionToolbar}
      {showsDives ? (
        <DeepDiveList entries={entries} dives={dives} isPhone={isPhone} />
      ) : (
        // Mount the rows only after the results have loaded. As soon as they are mounted, they
        // scroll to the business for which the list was opened.
        results && (
          <BusinessRows
            entries={entries}
            listKey={`list ${listId}`}
            renderEntry={(entry) => (
              <SavedBusiness
                key={entry.key}
                entry={entry}
                isPhone={isPhone}
                isForLeads={isForLeads}
                isSelectable={isDone}
                deepDive={findDeepDiveForBusiness(dives, entry.business.id)}
                reload={reload}
                onStartDeepDive={startDeepResearch}
              />
            )}
          />
        )
      )}
    </>
  )
}

interface DeepDiveListProps {
  entries: readonly BusinessEntry[]
  dives: readonly DeepDive[]
  isPhone: boolean
}

/** Shows all deep dives of the list, and scrolls to that of the expanded business. */
function DeepDiveList({ entries, dives, isPhone }: DeepDiveListProps) {
  const market = useMarketPanel()
  const expandedKey = useSearchTabState((searchTab) => searchTab.expandedKey)
  const expandedEntry = entries.find(({ key }) => key === expandedKey)
  const expandedDive = expandedEntry && findDeepDiveForBusiness(dives, expandedEntry.business.id)
  return (
    <>
      <p className="qv-market-links">
        <Button
          tone="quiet"
          size="small"
          icon="back"
          onClick={() => market.changeCurrentSearchTab({ showsDeepDives: false })}
        >
          Back to results list
        </Button>
        {formatCountWithNoun(dives.length, 'business', 'businesses')} analyzed
      </p>
      {dives.map((dive) => (
        <DeepDiveCard
          key={dive.id}
          dive={dive}
          isPhone={isPhone}
          shouldScrollIntoView={dive === expandedDive}
        />
      ))}
    </>
  )
}

/**
 * Loads the deep dives (detailed research) into businesses of a list. `companyDives` are those for
 * the current company, and `dives` only those that also answer the current research question.
 */
function useDeepDivesOfList(listId: number) {
  const companyId = useMarketState((state) => state.companyId)
  const focus = useSearchTabState((searchTab) => searchTab.researchQuestion)
  const divesLoad = useLoad(['market dives', listId, companyId], () =>
    loadSavedDeepDives(listId, companyId),
  )
  const companyDives = useMemo(
    () => filterDeepDivesByCompany(divesLoad.data ?? NONE, companyId),
    [divesLoad.data, companyId],
  )
  const dives = useMemo(() => filterDeepDivesByQuestion(companyDives, focus), [companyDives, focus])
  return { divesLoad, companyDives, dives }
}

/**
 * Returns the running deep dive if it belongs to the displayed list, company and research question.
 */
function useRunningDeepDive(listId: number) {
  const companyId = useMarketState((state) => state.companyId)
  const dive = useSearchTabState((searchTab) => searchTab.deepDiveRun)
  const focus = useSearchTabState((searchTab) => searchTab.researchQuestion.trim())
  const isVisible = dive?.listId === listId && dive.companyId === companyId && dive.researchQuestion === focus
  return isVisible ? dive : null
}

interface PhoneHeadProps {
  entries: readonly BusinessEntry[]
  results: readonly Business[]
  tools: ReactNode
  /** Toolbar with the actions for the selected businesses. */
  selectionToolbar: ReactNode
}

/**
 * Header of a list of businesses on phones. While businesses are selected, their toolbar replaces
 * the key figures, to leave more space for the list.
 */
function PhoneResultsHeader({ entries, results, tools, selectionToolbar }: PhoneHeadProps) {
  const selection = useBusinessSelection()
  if (selection.ids.length > 0) return selectionToolbar
  return (
    <BusinessResultsHeader
      results={results}
      isSaved
      start={<SelectAllBox selection={selection} ids={getSelectableBusinessKeys(entries)} />}
    >
      {tools}
    </BusinessResultsHeader>
  )
}

function ViewDeepDivesButton({ count, isPhone }: { count: number; isPhone: boolean }) {
  const market = useMarketPanel()
  const name = `View Deep Dives (${count})`
  return (
    <Button
      tone="quiet"
      size="small"
      icon="chart"
      {...(isPhone && { 'aria-label': name })}
      onClick={() => market.changeCurrentSearchTab({ showsDeepDives: true })}
    >
      {isPhone ? count : name}
    </Button>
  )
}

/**
 * Returns the keys of the businesses that can be selected. Deep dives require that the business is
 * already saved.
 */
const getSelectableBusinessKeys = (entries: readonly BusinessEntry[]): string[] =>
  entries.flatMap(({ key, business }) => (business.id ? key : []))

function DeepDiveToolbar({
  entries,
  dives,
}: {
  entries: readonly BusinessEntry[]
  dives: readonly DeepDive[]
}) {
  const market = useMarketPanel()
  const isPhone = useIsPhone()
  const selection = useBusinessSelection()
  const ids = entries.flatMap(({ key, business }) =>
    business.id && selection.has(key) ? business.id : [],
  )
  return (
    <SelectionBar
      selection={selection}
      visibleIds={getSelectableBusinessKeys(entries)}
      {...(!isPhone &&
        selection.ids.length === 0 && {
          summary: 'Select 1-5 businesses for competitive deep dive',
        })}
    >
      <Button size="small" icon="search" onClick={() => void startDeepDives(market, dives, ids)}>
        Deep Dive ({selection.ids.length}
        {!isPhone && ' selected'})
      </Button>
    </SelectionBar>
  )
}

const ListProgress = ({ progress }: { progress: Progress | null }) => {
  const { enriched = 0, total = 0, enrichment_note: note } = progress ?? {}
  return (
    <div className="qv-market-progress" role="status">
      <Spinner />
      <div>
        {/* Don't announce each change of the numbers. Without `aria-live`, screen readers would
            even announce the whole status each time. */}
        <b aria-live="off">
          {progress ? `Enriching ${enriched} of ${total}` : 'Starting research…'}
        </b>{' '}
        <small>Safe to close this panel</small>
        <ProgressBar label="Research" value={total > 0 ? (100 * enriched) / total : 0} />
        {note && <p>{note}</p>}
      </div>
    </div>
  )
}

function ResearchFinishedNotice({ listId, progress }: { listId: number; progress: Progress }) {
  const market = useMarketPanel()
  const { enriched, total } = progress
  const key = `enriched:${listId}:${enriched}:${total}`
  const isDismissed = useMarketState(({ dismissed }) => dismissed.includes(key))
  if (isDismissed) return null
  return (
    <Notice
      tone="success"
      // Don't announce this notice, because every finished list shows it. `useAnnounceStateChange`
      // announces the end of the research.
      aria-live="off"
      className="qv-market-finished"
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismissNotices([key])}
    >
      Research finished — {enriched} of {total} businesses enriched.{' '}
      <span className="qv-market-more">Available details remain saved.</span>
    </Notice>
  )
}

/** The service's summary of what the competitors in a list have in common and how they differ. */
function CompetitiveSummary({ listId }: { listId: number }) {
  const summary = useLoad(['market summary', listId], () => loadCompetitiveSummary(listId))
  // The service writes the summary once the research has finished, so reload it then.
  const isDone = useSearchTabState(({ progress }) => progress?.status === 'complete')
  const wasDone = useRef(isDone)
  const reload = useEffectEvent(summary.reload)
  useEffect(() => {
    if (isDone && !wasDone.current) void reload()
    wasDone.current = isDone
  }, [isDone])
  const action = useActionRunner()
  const regenerateCompetitiveSummary = () =>
    action.run('refresh', async () => {
      const text = await loadCompetitiveSummary(listId, true)
      summary.setData(() => text)
    })
  if (!summary.data && !summary.error) return null
  return (
    <Section title="Competitive Summary" icon="clipboard">
      <ErrorNotices loadState={summary} actionRunner={action} />
      <p className="qv-market-text">
        {action.busy ? '⏳ Regenerating competitive summary...' : summary.data}
      </p>
      <div>
        <Button
          size="small"
          icon="refresh"
          busy={action.busy}
          onClick={() => void regenerateCompetitiveSummary()}
        >
          Refresh
        </Button>
      </div>
    </Section>
  )
}

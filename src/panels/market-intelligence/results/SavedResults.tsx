/*
 * Shows one saved list, either as rows of businesses or as cards of their deep dives. The
 * businesses and the dives are loaded separately, while progress, the open row, the running dive
 * and the choice between rows and cards come from the slot state. Dives are narrowed first to the
 * current company and then to the current question, and the rows, the cards and the dive button
 * all use that narrowed list. Selection is kept by entry key and translated to business ids just
 * before a dive starts. Once the research is complete, dives can be started and the competitive
 * summary is loaded again.
 */
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, type ReactNode } from 'react'
import { useAction, useLoad } from '../../../kit/data/index.ts'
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
  useAnnounceChange,
} from '../../../kit/ui/index.ts'
import { startDive } from '../deep-dives/startDive.ts'
import { DiveCard } from '../deep-dives/DiveCard.tsx'
import { DiveProgress } from '../deep-dives/DiveProgress.tsx'
import { findDive, getFocuses, filterByCompany, filterByFocus } from '../deep-dives/dives.ts'
import { FocusChooser } from '../deep-dives/FocusChooser.tsx'
import { SavedBusiness } from '../detail/SavedBusiness.tsx'
import { plural } from '../../../lib/text.ts'
import { withKeys, type Business, type DeepDive, type Entry, type Progress } from '../records.ts'
import { loadDeepDives, loadSummary } from '../requests.ts'
import { getSlotName } from '../state.ts'
import { useMarketState, useMarketPanel, useSlotState } from '../useMarket.ts'
import { ResultsHead, Rows } from './Rows.tsx'
import { useSavedList } from './useSavedList.ts'
import { useBusinessSelection } from './useBusinessSelection.ts'

/**
 * Typed with `never` elements, so it can stand in for a missing list of businesses as well as a
 * missing list of dives.
 */
const NONE: readonly never[] = []

/** A saved list: the progress of its research, its businesses, and their deep dives. */
export function SavedResults({ listId }: { listId: number }) {
  const market = useMarketPanel()
  const phone = useIsPhone()
  const isForLeads = useMarketState((state) => getSlotName(state) === 'find-leads')
  const list = useSavedList(listId)
  // Search results still held in the slot fill the rows until the saved list has loaded.
  const justSaved = useSlotState(({ searchResults }) => searchResults?.results)
  const progress = useSlotState((slot) => slot.progress)
  const showsDives = useSlotState((slot) => slot.showsDives)
  const hasFailed = useSlotState((slot) => slot.error !== null)
  const openKey = useSlotState((slot) => slot.openKey)
  const { dives, companyDives, load } = useDives(listId)
  const running = useRunningDive(listId)
  // Undefined means that nothing is available yet and leads to the skeleton, while an empty array
  // is a loaded list without businesses and leads to the empty state. Keep the two apart when
  // changing this fallback.
  const results = list.data?.results ?? justSaved
  const entries = useMemo(() => withKeys(results ?? NONE), [results])
  // Replaces the current selection with this one business, so that the selection matches the dive
  // being started. The function keeps its identity until `market` or `dives` changes.
  const onDive = useCallback(
    (id: number, key: string) => {
      market.setSelectedKeys([key])
      void startDive(market, dives, [id])
    },
    [market, dives],
  )
  // Stays undefined if no row is open or the open key isn't in this list. No card is scrolled into
  // view then, because the cards are compared with `openedDive` by identity.
  const openedEntry = entries.find(({ key }) => key === openKey)
  const openedDive = openedEntry && findDive(dives, openedEntry.business.id)
  const { reload } = list
  const isDone = progress?.status === 'complete'
  useAnnounceChange(progress?.status, isDone && 'Research finished.')
  // The running dive also becomes null when it fails or when another company or question is
  // chosen. The message therefore also requires that the dives are displayed and that the slot has
  // no error.
  const hasEnded = !running && showsDives && !hasFailed
  useAnnounceChange(running !== null, hasEnded && 'Deep research finished.')
  // Dives need finished research, and the bar belongs to the rows, so it is left out while the
  // cards are displayed. A dive running for another company or question doesn't count here,
  // because `useRunningDive` returns null for it.
  const canStartDive = isDone && !showsDives && !running && entries.length > 0
  const diveBar = canStartDive && <DiveBar entries={entries} dives={dives} />
  // The chooser gets the questions of all dives of the company, not just those matching the
  // current question. Otherwise the other saved questions would be missing from it.
  const tools = (
    <>
      {dives.length > 0 && !showsDives && <ViewDives count={dives.length} phone={phone} />}
      <FocusChooser savedFocuses={getFocuses(companyDives)} />
    </>
  )
  // Progress that is still null counts as research that hasn't begun, so the progress box is
  // displayed for it. Failed research gets neither the progress box nor the finished notice.
  return (
    <>
      <ErrorNotices load={list} />
      <ErrorNotices load={load} />
      {!results && !list.error && <Skeleton label="Opening your list…" />}
      {results &&
        (phone && diveBar ? (
          <PhoneHead entries={entries} results={results} tools={tools} bar={diveBar} />
        ) : (
          <ResultsHead results={results} isSaved>
            {tools}
          </ResultsHead>
        ))}
      {progress?.status !== 'failed' && !isDone && <ListProgress progress={progress} />}
      {isDone && progress && <FinishedNotice listId={listId} progress={progress} />}
      {running && <DiveProgress run={running} onDone={load.reload} />}
      {!isForLeads && <CompetitiveSummary listId={listId} />}
      {results?.length === 0 && <EmptyState icon="search" title="This list has no businesses." />}
      {!phone && diveBar}
      {showsDives ? (
        <>
          <p className="qv-market-links">
            <Button
              tone="quiet"
              size="small"
              icon="back"
              onClick={() => market.change({ showsDives: false })}
            >
              Back to results list
            </Button>
            {plural(dives.length, 'business', 'businesses')} analyzed
          </p>
          {dives.map((dive) => (
            <DiveCard
              key={dive.id}
              dive={dive}
              phone={phone}
              shouldScrollIntoView={dive === openedDive}
            />
          ))}
        </>
      ) : (
        // Wait for the results before rendering the rows, because they initially scroll to the
        // business that a notice is about.
        results && (
          <Rows
            entries={entries}
            subject={`list ${listId}`}
            renderEntry={(entry) => (
              <SavedBusiness
                key={entry.key}
                entry={entry}
                phone={phone}
                isForLeads={isForLeads}
                isSelectable={isDone}
                dive={findDive(dives, entry.business.id)}
                reload={reload}
                onDive={onDive}
              />
            )}
          />
        )
      )}
    </>
  )
}

/**
 * Returns the deep dives of a list for the current company (`companyDives`), and those for the current
 * question (`dives`).
 */
function useDives(listId: number) {
  const companyId = useMarketState((state) => state.companyId)
  const focus = useSlotState((slot) => slot.focus)
  // The question is left out of the load key, because choosing another one just filters the dives
  // that are already loaded. The company is part of it, since the request depends on it.
  const load = useLoad(['market dives', listId, companyId], () => loadDeepDives(listId, companyId))
  const companyDives = useMemo(
    () => filterByCompany(load.data ?? NONE, companyId),
    [load.data, companyId],
  )
  const dives = useMemo(() => filterByFocus(companyDives, focus), [companyDives, focus])
  return { load, companyDives, dives }
}

/** Returns the running deep dive if its list, company and question are displayed. */
function useRunningDive(listId: number) {
  const companyId = useMarketState((state) => state.companyId)
  const dive = useSlotState((slot) => slot.dive)
  const focus = useSlotState((slot) => slot.focus.trim())
  // The question in the slot is trimmed before the comparison, so "pricing " still matches a dive
  // started for "pricing". Without a dive, the first comparison fails and the others aren't
  // evaluated.
  const isVisible = dive?.listId === listId && dive.companyId === companyId && dive.focus === focus
  return isVisible ? dive : null
}

interface PhoneHeadProps {
  entries: readonly Entry[]
  results: readonly Business[]
  tools: ReactNode
  /** Actions for the selected businesses. */
  bar: ReactNode
}

/** Combines two rows into one, to leave more space for the list. */
function PhoneHead({ entries, results, tools, bar }: PhoneHeadProps) {
  // As soon as something is selected, the selection bar takes the place of the whole head,
  // including the tools. With an empty selection, the head returns and carries the box that
  // selects all.
  const selection = useBusinessSelection()
  if (selection.ids.length > 0) return bar
  return (
    <ResultsHead
      results={results}
      isSaved
      start={<SelectAllBox selection={selection} ids={getSelectableKeys(entries)} />}
    >
      {tools}
    </ResultsHead>
  )
}

function ViewDives({ count, phone }: { count: number; phone: boolean }) {
  const market = useMarketPanel()
  // Phones have room for just the number, so the full name is then passed to screen readers as the
  // label.
  const name = `View Deep Dives (${count})`
  return (
    <Button
      tone="quiet"
      size="small"
      icon="chart"
      {...(phone && { 'aria-label': name })}
      onClick={() => market.change({ showsDives: true })}
    >
      {phone ? count : name}
    </Button>
  )
}

/** Only businesses that are saved in the list can be researched. */
const getSelectableKeys = (entries: readonly Entry[]): string[] =>
  entries.flatMap(({ key, business }) => (business.id ? key : []))

function DiveBar({ entries, dives }: { entries: readonly Entry[]; dives: readonly DeepDive[] }) {
  const market = useMarketPanel()
  const phone = useIsPhone()
  const selection = useBusinessSelection()
  // The selection holds entry keys, but a dive needs business ids. With entries a (id 7), b (id 8)
  // and c (no id), selecting a and c gives [7]. The ids follow the order of the entries, not the
  // order of selection.
  const ids = entries.flatMap(({ key, business }) =>
    business.id && selection.has(key) ? business.id : [],
  )
  // `visibleIds` receives entry keys, because that is what the selection stores. Passing business
  // ids here would break selecting all.
  return (
    <SelectionBar
      selection={selection}
      visibleIds={getSelectableKeys(entries)}
      {...(!phone &&
        selection.ids.length === 0 && {
          summary: 'Select 1-5 businesses for competitive deep dive',
        })}
    >
      <Button size="small" icon="search" onClick={() => void startDive(market, dives, ids)}>
        Deep Dive ({selection.ids.length}
        {!phone && ' selected'})
      </Button>
    </SelectionBar>
  )
}

const ListProgress = ({ progress }: { progress: Progress | null }) => {
  // The defaults cover progress that is still null. The bar then stays at 0 instead of dividing by
  // a total of zero, while 3 of 12 gives 25.
  const { enriched = 0, total = 0, enrichment_note: note } = progress ?? {}
  return (
    <div className="qv-market-progress" role="status">
      <Spinner />
      <div>
        {/* Without this, screen readers would announce the whole status again with each new
            figure. */}
        <b aria-live="off">
          {progress ? `Enriching ${enriched} of ${total}` : 'Research is beginning…'}
        </b>{' '}
        <small>Safe to close this panel</small>
        <ProgressBar label="Research" value={total > 0 ? (100 * enriched) / total : 0} />
        {note && <p>{note}</p>}
      </div>
    </div>
  )
}

function FinishedNotice({ listId, progress }: { listId: number; progress: Progress }) {
  const market = useMarketPanel()
  const { enriched, total } = progress
  // The figures are part of the key, so dismissing "8 of 10" doesn't hide a later notice for "9 of
  // 10" in the same list.
  const key = `enriched:${listId}:${enriched}:${total}`
  const isDismissed = useMarketState(({ dismissed }) => dismissed.includes(key))
  if (isDismissed) return null
  return (
    <Notice
      tone="success"
      // Displayed with every finished list. `useAnnounceChange` already announces the end of the
      // research.
      aria-live="off"
      className="qv-market-finished"
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismiss([key])}
    >
      Research finished — {enriched} of {total} businesses enriched.{' '}
      <span className="qv-market-more">Available details remain saved.</span>
    </Notice>
  )
}

/** Summarizes what the competitors in a list have in common, and how they differ. */
function CompetitiveSummary({ listId }: { listId: number }) {
  const summary = useLoad(['market summary', listId], () => loadSummary(listId))
  // The service writes the summary after it has researched the businesses.
  const isDone = useSlotState(({ progress }) => progress?.status === 'complete')
  // Starts with the current status, so opening a list that is already finished doesn't load the
  // summary twice. A reload needs a change from unfinished to finished while this component is
  // mounted.
  const wasDone = useRef(isDone)
  // Lets the effect call the latest `reload` without depending on it, so a new function identity
  // doesn't run the effect again.
  const reload = useEffectEvent(summary.reload)
  useEffect(() => {
    if (isDone && !wasDone.current) void reload()
    wasDone.current = isDone
  }, [isDone])
  const action = useAction()
  const refresh = () =>
    action.run('refresh', async () => {
      // The second argument distinguishes this request from the normal load. Its text is put
      // straight into the loaded data, so no further request is needed to display it.
      const text = await loadSummary(listId, true)
      summary.change(() => text)
    })
  // Stays hidden while loading and also if the summary is empty. An error still opens the section,
  // so that it can be read and the refresh button can be used.
  if (!summary.data && !summary.error) return null
  return (
    <Section title="Competitive Summary" icon="clipboard">
      <ErrorNotices load={summary} action={action} />
      <p className="qv-market-text">
        {action.busy ? '⏳ Regenerating competitive summary...' : summary.data}
      </p>
      <div>
        <Button size="small" icon="refresh" busy={action.busy} onClick={() => void refresh()}>
          Refresh
        </Button>
      </div>
    </Section>
  )
}

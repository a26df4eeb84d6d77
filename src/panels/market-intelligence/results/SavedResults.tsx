import { useCallback, useMemo } from 'react'
import { useAction, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  Failures,
  Notice,
  ProgressBar,
  Section,
  SelectionBar,
  Skeleton,
  Spinner,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { beginDive } from '../deep-dives/beginDive.ts'
import { DiveCard } from '../deep-dives/DiveCard.tsx'
import { DiveProgress } from '../deep-dives/DiveProgress.tsx'
import { diveOf, focusesIn, ofCompany, ofFocus } from '../deep-dives/dives.ts'
import { FocusChooser } from '../deep-dives/FocusChooser.tsx'
import { SavedBusiness } from '../detail/SavedBusiness.tsx'
import { plural } from '../../../lib/text.ts'
import { slotNameOf } from '../createMarket.ts'
import { withKeys, type DeepDive, type Entry, type Progress } from '../records.ts'
import { loadDeepDives, loadSummary } from '../requests.ts'
import { useMarket, useMarketPanel, useSlot } from '../useMarket.ts'
import { ResultsHead, Rows } from './Rows.tsx'
import { useSavedList } from './useSavedList.ts'
import { useTicks } from './useTicks.ts'

const NONE: readonly never[] = []

/** A saved list: how far its research is, its businesses, and the close looks at some of them. */
export function SavedResults({ listId }: { listId: number }) {
  const market = useMarketPanel()
  const phone = useIsPhone()
  const isForLeads = useMarket((state) => slotNameOf(state) === 'find-leads')
  const list = useSavedList(listId)
  const justSaved = useSlot(({ found }) => found?.results)
  const progress = useSlot((slot) => slot.progress)
  const showsDives = useSlot((slot) => slot.showsDives)
  const { dives, ofList, load } = useDives(listId)
  const running = useRunningDive(listId)
  const results = list.data?.results ?? justSaved
  const entries = useMemo(() => withKeys(results ?? NONE), [results])
  const onDive = useCallback(
    (id: number, key: string) => {
      market.tick([key])
      void beginDive(market, dives, [id])
    },
    [market, dives],
  )
  const { reload } = list
  const isDone = progress?.status === 'complete'
  return (
    <>
      <Failures load={list} />
      <Failures load={load} />
      {!results && !list.error && <Skeleton label="Opening your list…" />}
      {results && (
        <ResultsHead results={results} isSaved>
          {dives.length > 0 && !showsDives && (
            <Button
              tone="quiet"
              size="small"
              icon="chart"
              onClick={() => market.change({ showsDives: true })}
            >
              View Deep Dives ({dives.length})
            </Button>
          )}
          <FocusChooser asked={focusesIn(ofList)} />
        </ResultsHead>
      )}
      {progress?.status !== 'failed' && !isDone && <ListProgress progress={progress} />}
      {isDone && progress && <FinishedNotice listId={listId} progress={progress} />}
      {running && <DiveProgress run={running} onDone={load.reload} />}
      {!isForLeads && <CompetitiveSummary listId={listId} />}
      {results?.length === 0 && <EmptyState icon="search" title="This list has no businesses." />}
      {isDone && !showsDives && !running && entries.length > 0 && (
        <DiveBar entries={entries} dives={dives} />
      )}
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
            <DiveCard key={dive.id} dive={dive} phone={phone} />
          ))}
        </>
      ) : (
        <Rows
          entries={entries}
          subject={`list ${listId}`}
          draw={(entry) => (
            <SavedBusiness
              key={entry.key}
              entry={entry}
              phone={phone}
              isForLeads={isForLeads}
              isTickable={isDone}
              dive={diveOf(dives, entry.business.id)}
              reload={reload}
              onDive={onDive}
            />
          )}
        />
      )}
    </>
  )
}

/** The dives of a list for the company at hand, and of these the ones that answer its question. */
function useDives(listId: number) {
  const companyId = useMarket((state) => state.companyId)
  const focus = useSlot((slot) => slot.focus)
  const load = useLoad(['market dives', listId, companyId], () => loadDeepDives(listId, companyId))
  const ofList = useMemo(() => ofCompany(load.data ?? NONE, companyId), [load.data, companyId])
  const dives = useMemo(() => ofFocus(ofList, focus), [ofList, focus])
  return { load, ofList, dives }
}

/** The deep dive under way, while its list, company and question are on screen. */
function useRunningDive(listId: number) {
  const companyId = useMarket((state) => state.companyId)
  const dive = useSlot((slot) => slot.dive)
  const focus = useSlot((slot) => slot.focus.trim())
  const isHere = dive?.listId === listId && dive.companyId === companyId && dive.focus === focus
  return isHere ? dive : null
}

function DiveBar({ entries, dives }: { entries: readonly Entry[]; dives: readonly DeepDive[] }) {
  const market = useMarketPanel()
  const phone = useIsPhone()
  const ticks = useTicks()
  const ids = entries.flatMap(({ key, business }) =>
    business.id && ticks.has(key) ? business.id : [],
  )
  return (
    <SelectionBar
      selection={ticks}
      all={entries.flatMap(({ key, business }) => (business.id ? key : []))}
      {...(!phone &&
        ticks.ids.length === 0 && { summary: 'Select 1-5 businesses for competitive deep dive' })}
    >
      <Button size="small" icon="search" onClick={() => void beginDive(market, dives, ids)}>
        Deep Dive ({ticks.ids.length}
        {!phone && ' selected'})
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
        <b>{progress ? `Enriching ${enriched} of ${total}` : 'Research is beginning…'}</b>{' '}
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
  const key = `enriched:${listId}:${enriched}:${total}`
  const isDismissed = useMarket(({ dismissed }) => dismissed.includes(key))
  if (isDismissed) return null
  return (
    <Notice
      tone="success"
      className="qv-market-finished"
      dismissLabel="Dismiss notice"
      onDismiss={() => market.dismiss([key])}
    >
      Research finished — {enriched} of {total} businesses enriched.{' '}
      <span className="qv-market-more">Available details remain saved.</span>
    </Notice>
  )
}

/** What the competitors of a list have in common, and where they differ. */
function CompetitiveSummary({ listId }: { listId: number }) {
  const summary = useLoad(['market summary', listId], () => loadSummary(listId))
  const action = useAction()
  const refresh = () =>
    action.run('refresh', async () => {
      const text = await loadSummary(listId, true)
      summary.change(() => text)
    })
  if (!summary.data && !summary.error) return null
  return (
    <Section title="Competitive Summary" icon="clipboard">
      <Failures load={summary} action={action} />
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

/*
 * Combines the loaded list, its research progress and its deep dives into one view. Businesses
 * come from the loaded list or, until then, from the search results in the tab, and get unique
 * keys that the header, toolbar, rows and deep dives share. The research has to be complete before
 * deep dives can be started. When a running deep dive is done, its progress component reloads the
 * deep dives. The tab state decides whether the lower part shows the rows or the deep dives.
 */
import { useCallback, useMemo } from 'react'
import { EmptyState, ErrorNotices, Skeleton, useIsPhone } from '../../../kit/ui/index.ts'
import { DeepDiveList } from '../deep-dives/DeepDiveList.tsx'
import { DeepDiveProgress } from '../deep-dives/DeepDiveProgress.tsx'
import { findDeepDiveForBusiness } from '../deep-dives/deepDives.ts'
import { DeepDiveToolbar } from '../deep-dives/DeepDiveToolbar.tsx'
import { startDeepDives } from '../deep-dives/startDeepDives.ts'
import { useDeepDivesOfList, useRunningDeepDive } from '../deep-dives/useDeepDivesOfList.ts'
import { SavedBusiness } from '../detail/SavedBusiness.tsx'
import { assignUniqueBusinessKeys, type BusinessEntry } from '../businesses.ts'
import type { DeepDive } from '../records.ts'
import { getSearchTabName } from '../state.ts'
import { useMarket, useMarketState, useSearchTabState } from '../useMarket.ts'
import { BusinessRows } from './BusinessRows.tsx'
import { CompetitiveSummary } from './CompetitiveSummary.tsx'
import { ListResearchStatus } from './ListResearchStatus.tsx'
import { SavedListHeader } from './SavedListHeader.tsx'
import { useSavedBusinessList } from './useSavedBusinessList.ts'

/**
 * Takes the place of missing businesses, so that `entries` is an array from the first render. An
 * array of `never` fits any readonly array type.
 */
const NONE: readonly never[] = []

/**
 * Shows a saved list of businesses, with the progress of the research on them, or the deep dives
 * (detailed research) into them.
 */
export function SavedBusinessList({ listId }: { listId: number }) {
  const isPhone = useIsPhone()
  const isForLeads = useMarketState((state) => getSearchTabName(state) === 'find-leads')
  const list = useSavedBusinessList(listId)
  // Until the list has loaded, show the search results that were saved in it.
  const savedSearchResults = useSearchTabState(({ searchResults }) => searchResults?.results)
  // `??` falls back only while there is no loaded list. A list that loads as an empty array stays
  // empty and leads to the empty state, even if the search results still hold businesses.
  const businesses = list.data?.results ?? savedSearchResults
  const entries = useMemo(() => assignUniqueBusinessKeys(businesses ?? NONE), [businesses])

  const { deepDives, companyDeepDives, deepDivesLoad } = useDeepDivesOfList(listId)
  const runningDeepDive = useRunningDeepDive(listId)
  const showsDeepDives = useSearchTabState((searchTab) => searchTab.showsDeepDives)
  const isResearchFinished = useSearchTabState(({ progress }) => progress?.status === 'complete')
  // All four conditions must hold. For example, a researched list of 3 businesses loses the
  // toolbar while a deep dive runs, and gets it back afterwards if the rows are still showing.
  const canStartDeepDives =
    isResearchFinished && !showsDeepDives && !runningDeepDive && entries.length > 0

  // A failed load doesn't hide businesses that are known from the search: the error and the rows
  // then appear together. The skeleton shows only if there are neither businesses nor an error.
  return (
    <>
      <ErrorNotices loadState={list} />
      <ErrorNotices loadState={deepDivesLoad} />
      {!businesses && !list.error && <Skeleton label="Opening your list…" />}
      {businesses && (
        <SavedListHeader
          entries={entries}
          deepDives={deepDives}
          companyDeepDives={companyDeepDives}
          canStartDeepDives={canStartDeepDives}
          isPhone={isPhone}
        />
      )}
      <ListResearchStatus listId={listId} />
      {runningDeepDive && <DeepDiveProgress run={runningDeepDive} onDone={deepDivesLoad.reload} />}
      {!isForLeads && <CompetitiveSummary listId={listId} />}
      {businesses?.length === 0 && (
        <EmptyState icon="search" title="This list has no businesses." />
      )}
      {/* On phones, the header contains the toolbar. */}
      {!isPhone && canStartDeepDives && <DeepDiveToolbar entries={entries} deepDives={deepDives} />}
      {showsDeepDives ? (
        <DeepDiveList entries={entries} deepDives={deepDives} isPhone={isPhone} />
      ) : (
        // Mount the rows only after the businesses have loaded. As soon as they are mounted, they
        // scroll to the business for which the list was opened.
        businesses && (
          <SavedBusinessRows
            listId={listId}
            entries={entries}
            deepDives={deepDives}
            isPhone={isPhone}
            isForLeads={isForLeads}
            isSelectable={isResearchFinished}
            reload={list.reload}
          />
        )
      )}
    </>
  )
}

/**
 * `isSelectable` depends only on the end of the research, so unlike `canStartDeepDives` it stays
 * true while a deep dive runs.
 */
interface SavedBusinessRowsProps {
  listId: number
  entries: readonly BusinessEntry[]
  deepDives: readonly DeepDive[]
  isPhone: boolean
  isForLeads: boolean
  isSelectable: boolean
  reload: () => Promise<boolean>
}

/**
 * The props collected in `rowProps` go to each `SavedBusiness` unchanged.
 */
function SavedBusinessRows({ listId, entries, deepDives, ...rowProps }: SavedBusinessRowsProps) {
  const market = useMarket()
  // The key identifies the row in the selection, and the ID identifies the business for the deep
  // dive, so both are needed. `deepDives` is a dependency because an older callback would pass on
  // an outdated array.
  const selectBusinessAndStartDeepDive = useCallback(
    (businessId: number, key: string) => {
      // Selects just this business before the start, so the selection matches the one ID that is
      // passed on.
      market.setSelectedKeys([key])
      void startDeepDives(market, deepDives, [businessId])
    },
    [market, deepDives],
  )
  // The list ID is part of `listKey`, so list 12 gets "list 12" and another list starts with its
  // first rows again.
  return (
    <BusinessRows
      entries={entries}
      listKey={`list ${listId}`}
      renderEntry={(entry) => (
        <SavedBusiness
          key={entry.key}
          entry={entry}
          {...rowProps}
          deepDive={findDeepDiveForBusiness(deepDives, entry.business.id)}
          onStartDeepResearch={selectBusinessAndStartDeepDive}
        />
      )}
    />
  )
}

/*
 * Decides what the results area shows from the state of the search tab: an opened list wins over
 * search results, and results win over the loading skeleton and the introduction. Found businesses
 * are given unique keys in one place, and the same keyed entries go to the selection bar and to
 * the rows, so both refer to a business by the same key. Selection, saving and paging aren't
 * passed down as props. Each component reads them through hooks and changes them through the
 * market object.
 */
import { useMemo, useState } from 'react'
import {
  Button,
  EmptyState,
  Section,
  SelectionBar,
  Skeleton,
  ToolWelcome,
  useIsPhone,
  useAnnounceStateChange,
} from '../../../kit/ui/index.ts'
import { COMPETITORS_WELCOME, LEADS_WELCOME } from '../intro.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { scrollToResultsIfBarelyVisible } from '../focusAndScroll.ts'
import { assignUniqueBusinessKeys, type BusinessEntry } from '../businesses.ts'
import type { SearchResults } from '../search/searchTab.ts'
import { getSearchTabName } from '../state.ts'
import { useMarketState, useMarket, useSearchTabState } from '../useMarket.ts'
import { ResultRow } from './ResultRow.tsx'
import { BusinessResultsHeader } from './BusinessResultsHeader.tsx'
import { BusinessRows } from './BusinessRows.tsx'
import { SavedBusinessList } from './SavedBusinessList.tsx'
import { useBusinessSelection } from './useBusinessSelection.ts'

/** Shows the results of a search, or the businesses of the opened list. */
export function BusinessResults() {
  const listId = useSearchTabState((searchTab) => searchTab.listId)
  const searchResults = useSearchTabState((searchTab) => searchTab.searchResults)
  const searching = useSearchTabState((searchTab) => searchTab.searching)
  // Only scroll to the results of a new search, not to those that already existed when this
  // component was mounted.
  const [initialSearchId] = useState(searchResults?.searchId)
  const results = searchResults?.results ?? null
  // This has to stay above the returns below, because React needs the same hooks in the same order
  // on each render. An empty array is truthy, so a search without matches also gets a message,
  // while null results or an opened list give none.
  useAnnounceStateChange(results, listId === null && results && formatFoundBusinessCount(results))
  // The key mounts a new component for each list, so local state of one list can't carry over to
  // the next.
  if (listId !== null) return <SavedBusinessList key={listId} listId={listId} />
  if (searchResults)
    return (
      <FoundBusinesses found={searchResults} isNew={searchResults.searchId !== initialSearchId} />
    )
  // Reached only without results, so earlier results that are still in the state stay visible
  // during a search.
  return searching ? <Skeleton label="Searching…" /> : <HowResearchWorks />
}

const formatFoundBusinessCount = ({ length }: SearchResults['results']) =>
  `${formatCountWithNoun(length, 'business', 'businesses')} found.`

function FoundBusinesses({ found, isNew }: { found: SearchResults; isNew: boolean }) {
  const market = useMarket()
  const isPhone = useIsPhone()
  const searching = useSearchTabState((searchTab) => searchTab.searching)
  const entries = useMemo(() => assignUniqueBusinessKeys(found.results), [found.results])
  // React calls this callback ref when the element is mounted. The `searchId` keys below mount a
  // new element for each search, so a second search scrolls again although this component stays
  // mounted.
  const scrollRef = isNew ? scrollToResultsIfBarelyVisible : undefined
  if (entries.length === 0)
    return (
      <div key={found.searchId} ref={scrollRef}>
        <EmptyState icon="search" title="No businesses found. Try a different search." />
      </div>
    )
  return (
    <>
      <BusinessResultsHeader key={found.searchId} ref={scrollRef} results={found.results} />
      <SaveSelectedBusinessesBar entries={entries} />
      <BusinessRows
        entries={entries}
        listKey={found.label}
        renderEntry={(entry) => <ResultRow key={entry.key} entry={entry} isPhone={isPhone} />}
      />
      {found.hasMore && (
        <Button busy={searching} onClick={() => void market.loadNextPage()}>
          Load More ({entries.length} of {found.total})
        </Button>
      )}
    </>
  )
}

/**
 * The bar gets the keys of all loaded entries, including those for which `BusinessRows` hasn't
 * rendered a row yet.
 */
function SaveSelectedBusinessesBar({ entries }: { entries: readonly BusinessEntry[] }) {
  const market = useMarket()
  const selection = useBusinessSelection()
  const saving = useSearchTabState((searchTab) => searchTab.saving)
  return (
    <SelectionBar
      className="qv-market-save-bar"
      selection={selection}
      visibleIds={entries.map(({ key }) => key)}
    >
      <Button
        tone="primary"
        size="small"
        icon="save"
        busy={saving}
        onClick={() => void market.saveSelected()}
      >
        {saving ? 'Saving...' : `Save list & research (${selection.ids.length})`}
      </Button>
    </SelectionBar>
  )
}

function HowResearchWorks() {
  // Any tab name other than 'competitors' gets the text for leads.
  const name = useMarketState(getSearchTabName)
  return (
    <Section
      title="How research works"
      isCollapsedOnPhone
      hidesTitleFromAssistant
      className="qv-phone-disclosure"
    >
      <ToolWelcome content={name === 'competitors' ? COMPETITORS_WELCOME : LEADS_WELCOME} />
    </Section>
  )
}

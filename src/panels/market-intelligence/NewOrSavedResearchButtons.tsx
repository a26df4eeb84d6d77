import { Button } from '../../kit/ui/index.ts'
import { confirmReplaceUnsavedResults } from './results/BusinessResults.tsx'
import type { SearchTabName } from './search/searchTab.ts'
import {
  getCurrentSearchTab,
  getSearchMode,
  getSearchTabName,
  getSelectedTab,
  type MarketState,
  type SavedResearchType,
  type SearchType,
} from './state.ts'
import { useMarketPanel, useMarketState } from './useMarket.ts'

/** Buttons that switch between the search or report form of a tab and its saved research. */
export function NewOrSavedResearchButtons() {
  const selectedTab = useMarketState(getSelectedTab)
  if (selectedTab === 'market-report') return <NewOrSavedReportsButton />
  if (selectedTab === 'find-leads' || selectedTab === 'competitors')
    return <SearchOrSavedListsButtons searchTabName={selectedTab} />
  return null
}

const isSavedResearchDisplayed = ({ view }: MarketState) => view === 'my-research'

function NewOrSavedReportsButton() {
  const market = useMarketPanel()
  const isSavedResearchOpen = useMarketState(isSavedResearchDisplayed)
  return isSavedResearchOpen ? (
    <Button size="small" icon="add" onClick={() => market.switchTab('market-report')}>
      Create a report
    </Button>
  ) : (
    <Button size="small" icon="save" onClick={() => market.openSavedResearch('reports')}>
      Saved reports
    </Button>
  )
}

function SearchOrSavedListsButtons({ searchTabName }: { searchTabName: SearchTabName }) {
  const market = useMarketPanel()
  const isSavedResearchOpen = useMarketState(isSavedResearchDisplayed)
  const searchType = useMarketState((state) => state.searchType)
  const canReturnToResults = useMarketState(hasResultsInSearchTab) && isSavedResearchOpen
  const returnToSearch = () => market.switchTab(searchTabName)
  const handleNewSearchClick = () => {
    const isAreaSearch = searchType === 'residential' && searchTabName === 'find-leads'
    // Nearby searches and area comparisons have their own forms. This resets them.
    if (searchType === 'nearby' || isAreaSearch) return market.startNewSearch()
    // The search tab has no results to clear, so return to it and keep the search text.
    if (isSavedResearchOpen) return returnToSearch()
    const { searchResults, listId } = getCurrentSearchTab(market.store.getState())
    if (confirmReplaceUnsavedResults(searchResults, listId)) market.clearSearch()
  }
  return (
    <div className="qv-market-switch" role="group" aria-label="Research view">
      <Button
        size="small"
        icon="search"
        aria-pressed={!isSavedResearchOpen}
        onClick={canReturnToResults ? returnToSearch : handleNewSearchClick}
      >
        {canReturnToResults ? 'Current results' : 'New search'}
      </Button>
      <Button
        size="small"
        icon="save"
        aria-pressed={isSavedResearchOpen}
        onClick={() => market.openSavedResearch(getSavedResearchType(searchTabName, searchType))}
      >
        {searchType === 'nearby' ? 'Saved research' : 'Saved lists'}
      </Button>
    </div>
  )
}

/**
 * Returns whether the search tab from which the user opened the saved research still contains
 * results.
 */
function hasResultsInSearchTab(state: MarketState): boolean {
  // Area searches have their own form, and no results in the search tab.
  if (state.searchType === 'residential') return false
  if (state.searchType === 'nearby') {
    const mode = getSearchMode(getSearchTabName(state))
    return state.nearby[mode].searchResponse !== null
  }
  const { searchResults, listId } = getCurrentSearchTab(state)
  return searchResults !== null || listId !== null
}

/** Returns the type of saved research that a search creates. */
function getSavedResearchType(
  searchTabName: SearchTabName,
  searchType: SearchType,
): SavedResearchType {
  if (searchTabName === 'competitors') return 'competitors'
  return searchType === 'residential' ? 'areas' : 'leads'
}

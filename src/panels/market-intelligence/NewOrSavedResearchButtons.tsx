import { Button, confirmAction } from '../../kit/ui/index.ts'
import type { SearchResults, SearchTabName } from './search/searchTab.ts'
import {
  getCurrentSearchTab,
  getSearchMode,
  getSearchTabName,
  getSelectedTab,
  type MarketState,
  type SavedResearchType,
  type SearchType,
} from './state.ts'
import { useMarket, useMarketState } from './useMarket.ts'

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
  const market = useMarket()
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
  const market = useMarket()
  const isSavedResearchOpen = useMarketState(isSavedResearchDisplayed)
  const searchType = useMarketState((state) => state.searchType)
  const hasResults = useMarketState(hasSearchResults)

  const canReturnToResults = isSavedResearchOpen && hasResults
  const returnToSearch = () => market.switchTab(searchTabName)
  const startNewSearch = () => {
    // The nearby and the residential search have forms of their own.
    const hasOwnForm = searchType === 'nearby' || searchType === 'residential'
    if (hasOwnForm) return market.resetSearchForm()
    // There are no results to clear. Otherwise, this button would be "Current results."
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
        onClick={canReturnToResults ? returnToSearch : startNewSearch}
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

/** Returns whether the search from which the user opened the saved research still has results. */
function hasSearchResults(state: MarketState): boolean {
  const searchTabName = getSearchTabName(state)
  switch (state.searchType) {
    case 'residential':
      // The residential search only has a form. Its results are a saved comparison of areas.
      return false
    case 'nearby':
      return state.nearby[getSearchMode(searchTabName)].searchResponse !== null
    default: {
      const { searchResults, listId } = state.searchTabs[searchTabName]
      return searchResults !== null || listId !== null
    }
  }
}

/**
 * Returns whether a new search may replace the current results. If the results aren't saved, asks
 * the user to confirm this.
 */
const confirmReplaceUnsavedResults = (
  currentResults: SearchResults | null,
  listId: number | null,
): boolean =>
  !currentResults?.results.length ||
  listId !== null ||
  confirmAction('Start a new search? Unsaved results will be replaced.')

/** Returns the type of saved research that a search creates. */
function getSavedResearchType(
  searchTabName: SearchTabName,
  searchType: SearchType,
): SavedResearchType {
  if (searchTabName === 'competitors') return 'competitors'
  return searchType === 'residential' ? 'areas' : 'leads'
}

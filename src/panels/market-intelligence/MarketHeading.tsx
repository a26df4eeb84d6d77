import { useEffect, useRef } from 'react'
import { Button } from '../../kit/ui/index.ts'
import { moveFocusIfInPanelOrLost } from './moveFocusIfInPanelOrLost.ts'
import { confirmReplaceUnsavedResults } from './results/BusinessResults.tsx'
import { SEARCH_TYPES } from './search/choices.ts'
import {
  getSelectedTab,
  getCurrentSearchTab,
  getSearchMode,
  getVisibleSavedListId,
  getSearchTabName,
  type MarketState,
  type SavedResearchType,
} from './state.ts'
import { useMarketState, useMarketPanel, useSearchTabState } from './useMarket.ts'

const SAVED_LABELS: Record<SavedResearchType, string> = {
  leads: 'lead lists',
  competitors: 'competitor lists',
  reports: 'market reports',
  plans: 'business plans',
  areas: 'residential areas',
}

function getMarketPanelTitle(state: MarketState): string {
  const { view, savedResearchTab, savedResearchType, searchType } = state
  const { query } = getCurrentSearchTab(state)
  if (view === 'my-research')
    return savedResearchTab ? `Saved ${SAVED_LABELS[savedResearchType]}` : 'All saved research'
  if (view === 'market-report') return 'Understand a market'
  if (view === 'import') return 'Bring your list into Quorvin'
  const type = SEARCH_TYPES.find(({ value }) => value === searchType)
  if (type?.isOnlyForLeads) return type.title
  if (getVisibleSavedListId(state) !== null) return query || 'Saved research list'
  if (view === 'competitors') return 'Understand your competitors'
  return type?.title ?? 'Find businesses'
}

function getMarketPanelSubtitle(state: MarketState): string {
  const { view, searchType } = state
  if (view !== 'find-leads' && view !== 'competitors') return ''
  if (getVisibleSavedListId(state) !== null)
    return 'Research options and saved Lead / Contact details are available on each business.'
  return SEARCH_TYPES.find(({ value }) => value === searchType)?.note ?? ''
}

/**
 * Heading of the market research panel: the title of the selected tab, with buttons to switch
 * between the search and the saved research.
 */
export function MarketHeading() {
  const title = useMarketState(getMarketPanelTitle)
  const note = useMarketState(getMarketPanelSubtitle)
  // The selected tab already shows this title, so only screen readers need it.
  const isTitleInTab = useMarketState(
    ({ view, savedResearchTab }) => view === 'my-research' && !savedResearchTab,
  )
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  const heading = useRef<HTMLHeadingElement>(null)
  const lastHandledToken = useRef(0)
  // When a saved list is opened, move the focus to the heading. Two exceptions: if the list was
  // opened to show one of its businesses, and if the user only switches back to the list's tab,
  // where the focus stays on the tab.
  useEffect(() => {
    if (!openTarget || openTarget.openedAt <= lastHandledToken.current) return
    lastHandledToken.current = openTarget.openedAt
    if (!openTarget.businessId) moveFocusIfInPanelOrLost(heading.current)
  }, [openTarget])
  return (
    <div className={isTitleInTab ? 'qv-hidden-text' : 'qv-market-heading'}>
      <div>
        <h3 ref={heading} tabIndex={-1}>
          {title}
        </h3>
        {note && <p>{note}</p>}
      </div>
      <NewOrSavedResearchButtons />
    </div>
  )
}

/**
 * Returns whether the search tab from which the user opened the saved research still contains
 * results.
 */
function hasResultsInSearchTab(state: MarketState): boolean {
  if (state.searchType === 'nearby')
    return state.nearby[getSearchMode(getSearchTabName(state))].searchResponse !== null
  const { searchResults, listId } = getCurrentSearchTab(state)
  return state.searchType !== 'residential' && (searchResults !== null || listId !== null)
}

function NewOrSavedResearchButtons() {
  const market = useMarketPanel()
  const selectedTab = useMarketState(getSelectedTab)
  const isSavedResearchOpen = useMarketState((state) => state.view === 'my-research')
  const searchType = useMarketState((state) => state.searchType)
  const searchTabName = useMarketState(getSearchTabName)
  const hasResults = useMarketState(hasResultsInSearchTab)
  if (selectedTab === 'market-report')
    return (
      <Button
        size="small"
        icon={isSavedResearchOpen ? 'add' : 'save'}
        onClick={() =>
          isSavedResearchOpen
            ? market.switchTab('market-report')
            : market.openSavedResearch('reports')
        }
      >
        {isSavedResearchOpen ? 'Create a report' : 'Saved reports'}
      </Button>
    )
  if (selectedTab !== 'find-leads' && selectedTab !== 'competitors') return null

  const canReturnToResults = isSavedResearchOpen && hasResults
  const handleSearchClick = () => {
    if (canReturnToResults) return market.switchTab(selectedTab)
    // Nearby searches and area comparisons have their own forms. This resets them.
    if (searchType === 'nearby' || (searchType === 'residential' && selectedTab === 'find-leads'))
      return market.startNewSearch()
    if (isSavedResearchOpen) return market.switchTab(selectedTab)
    const { searchResults, listId } = market.store.getState().searchTabs[searchTabName]
    if (confirmReplaceUnsavedResults(searchResults, listId)) market.clearSearch()
  }
  const savedView =
    selectedTab === 'competitors' ? 'competitors' : searchType === 'residential' ? 'areas' : 'leads'
  return (
    <div className="qv-market-switch" role="group" aria-label="Research view">
      <Button
        size="small"
        icon="search"
        aria-pressed={!isSavedResearchOpen}
        onClick={handleSearchClick}
      >
        {canReturnToResults ? 'Current results' : 'New search'}
      </Button>
      <Button
        size="small"
        icon="save"
        aria-pressed={isSavedResearchOpen}
        onClick={() => market.openSavedResearch(savedView)}
      >
        {searchType === 'nearby' ? 'Saved research' : 'Saved lists'}
      </Button>
    </div>
  )
}

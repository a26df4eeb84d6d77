import type { MarketLaunch } from '../../kit/panels/index.ts'
import { NEW_COMPARISON } from './areas/areas.ts'
import type { Mode } from './requests.ts'
import {
  changeSearchTabState,
  getCurrentSearchTab,
  getSearchMode,
  getSearchTabName,
  getSelectedTab,
  switchTab,
  type MarketState,
  type MarketStore,
  type MarketTab,
  type SavedResearchType,
  type SearchType,
} from './state.ts'

interface Dependencies {
  /**
   * Calls `go`, which leaves the current view. If there is unsaved input, first asks whether to
   * discard it, and doesn't call `go` if the user wants to keep it.
   */
  confirmLeave: (go: () => void) => void
  clearSearch: () => void
  resetNearbySearch: (mode: Mode) => void
  openList: (listId: number) => Promise<void>
  openReportFromLink: (reportId: number) => Promise<void>
}

const TABS_BY_SAVED_RESEARCH_TYPE: Record<SavedResearchType, MarketTab | null> = {
  leads: 'find-leads',
  areas: 'find-leads',
  competitors: 'competitors',
  reports: 'market-report',
  plans: null,
}

/** Creates the actions that switch between tabs, types of search, and saved research. */
export function createNavigationActions(
  store: MarketStore,
  { confirmLeave, clearSearch, resetNearbySearch, openList, openReportFromLink }: Dependencies,
) {
  const { getState, setState } = store

  const openAreaComparison = (areaComparisonId: number) =>
    confirmLeave(() => {
      switchTab(store, 'find-leads')
      setState({ areaComparisonId, searchType: 'residential' })
    })

  return {
    switchTab: (tab: MarketTab) => confirmLeave(() => switchTab(store, tab)),
    openSavedResearch: (savedResearchType: SavedResearchType) =>
      confirmLeave(() =>
        setState({
          view: 'my-research',
          savedResearchType,
          savedResearchTab: TABS_BY_SAVED_RESEARCH_TYPE[savedResearchType],
        }),
      ),
    /** Switches to another type of saved research, for example from lists to reports. */
    switchSavedResearchType: (savedResearchType: SavedResearchType) =>
      setState({ savedResearchType }),
    chooseSearchType: (searchType: SearchType) => confirmLeave(() => setState({ searchType })),

    /** Resets the form of the nearby search or of the residential search, whichever is selected. */
    resetSearchForm: () =>
      confirmLeave(() => {
        // If saved research is displayed, return to the search from which it was opened.
        switchTab(store, getSelectedTab(getState()))
        const state = getState()
        setState({ resetCount: state.resetCount + 1 })
        if (state.searchType === 'nearby') resetNearbySearch(getSearchMode(getSearchTabName(state)))
        else setState({ comparisonForm: NEW_COMPARISON, areaComparisonId: null })
      }),

    openAreaComparison,
    /**
     * Opens a comparison that was just started, unless the user has switched to another view or
     * reset the form since. In that case, a notice shows its progress.
     */
    openNewAreaComparison(
      id: number,
      from: Pick<MarketState, 'view' | 'searchType' | 'resetCount'>,
    ) {
      const { view, searchType, resetCount } = getState()
      const isFormStillOpen =
        view === from.view && searchType === from.searchType && resetCount === from.resetCount
      if (isFormStillOpen) openAreaComparison(id)
    },

    /** Shows the search, saved list or other research for which the panel was opened. */
    async openLaunchTarget(launch: MarketLaunch) {
      switch (launch.kind) {
        case 'area':
          return openAreaComparison(launch.id)
        case 'search':
          switchTab(store, 'find-leads')
          setState({ searchType: 'local' })
          // Close the opened list. Otherwise, it would be displayed below the text of the new
          // search.
          if (getCurrentSearchTab(getState()).listId !== null) clearSearch()
          return changeSearchTabState(store, 'find-leads', { query: launch.query, error: null })
        case 'job':
          return openList(launch.id)
        case 'research':
          return setState({ view: 'my-research', savedResearchType: launch.tab })
        case 'report':
          return openReportFromLink(launch.id)
      }
    },
  }
}

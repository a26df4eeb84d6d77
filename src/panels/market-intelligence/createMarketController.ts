import { createStore } from 'zustand/vanilla'
import type { MarketLaunch } from '../../kit/panels/index.ts'
import { NEW_COMPARISON, type ComparisonForm } from './areas/areas.ts'
import { createCompanyActions } from './createCompanyActions.ts'
import { createBusinessActionStores } from './detail/businessActionStores.ts'
import { createNearbyActions } from './nearby/createNearbyActions.ts'
import type { NotificationPreferences } from './records.ts'
import {
  createReportActions,
  readReportDraft,
  type ReportRequests,
} from './reports/createReportActions.ts'
import { loadMarketReport, requestAnalysis } from './reports/report.ts'
import {
  loadActiveCompanies,
  loadBusinessList,
  loadOwnCompanyId,
  saveBusinessSearchResults,
  searchBusinessDirectory,
  searchPlaces,
} from './requests.ts'
import { createResearchRunActions, dismissedNotices } from './runs/createResearchRunActions.ts'
import { createSavedListActions } from './saved/createSavedListActions.ts'
import { createMarketSearchActions } from './search/createMarketSearchActions.ts'
import type { DirectoryFilters } from './search/directory.ts'
import type { SearchTab } from './search/searchTab.ts'
import {
  getSelectedTab,
  changeSearchTabState,
  getCurrentSearchTab,
  INITIAL_STATE,
  switchTab,
  getSearchMode,
  getSearchTabName,
  showNotice,
  type MarketTab,
  type MarketState,
  type PanelNotice,
  type PartnerForm,
  type SavedResearchType,
  type SearchType,
} from './state.ts'

const TABS_BY_SAVED_RESEARCH_TYPE: Record<SavedResearchType, MarketTab | null> = {
  leads: 'find-leads',
  areas: 'find-leads',
  competitors: 'competitors',
  reports: 'market-report',
  plans: null,
}

const REQUESTS = {
  loadActiveCompanies,
  loadBusinessList,
  loadOwnCompanyId,
  saveBusinessSearchResults,
  searchBusinessDirectory,
  searchPlaces,
}

export type Market = ReturnType<typeof createMarketController>

interface Dependencies {
  api?: typeof REQUESTS
  reports?: ReportRequests
  /**
   * Calls `go`, which leaves the current view. If there is unsaved input, first asks whether to
   * discard it, and doesn't call `go` if the user wants to keep it.
   */
  confirmLeave?: (go: () => void) => void
}

/**
 * Creates the state and actions that all tabs of the market research panel share, such as the
 * current view, the selected company, the searches and the report.
 */
export function createMarketController({
  api = REQUESTS,
  reports: reportRequests = { loadReport: loadMarketReport, requestAnalysis },
  confirmLeave = (go) => go(),
}: Dependencies = {}) {
  const store = createStore<MarketState>(() => ({
    ...INITIAL_STATE,
    dismissed: dismissedNotices(),
    reports: { ...INITIAL_STATE.reports, form: readReportDraft() },
  }))
  const { getState, setState } = store
  const businessActionStores = createBusinessActionStores()
  let closeController = new AbortController()

  const { resetNearbySearch, resetNearbySearchesForOtherCompany, ...nearbySearches } =
    createNearbyActions(store)
  const { loadCompanies, waitForCompanyId, setCompany } = createCompanyActions(
    store,
    api,
    resetNearbySearchesForOtherCompany,
  )
  const { cancelSearch, ...searches } = createMarketSearchActions(store, api, waitForCompanyId)
  const lists = createSavedListActions(store, api, {
    confirmLeave,
    setCompany,
    onOpen(name, { results }) {
      cancelSearch(name)
      businessActionStores.clearMessages(results.map(({ id }) => id))
    },
  })
  const { updateReportStatus, openReportFromLink, ...reports } = createReportActions(
    store,
    reportRequests,
    {
      confirmLeave,
      setCompany,
      waitForCompanyId,
    },
  )
  const runs = createResearchRunActions(store, updateReportStatus)

  const openAreaComparison = (areaComparisonId: number) =>
    confirmLeave(() => {
      switchTab(store, 'find-leads')
      setState({ areaComparisonId, searchType: 'residential' })
    })

  return {
    store,
    // The actions of single topics. Those below concern the whole panel, or several topics.
    ...searches,
    ...nearbySearches,
    ...lists,
    ...reports,
    ...runs,
    changeCurrentSearchTab: (changes: Partial<SearchTab>) =>
      changeSearchTabState(store, getSearchTabName(getState()), changes),
    showNotice: (text: string, tone?: PanelNotice['tone']) => showNotice(store, text, tone),
    /** Call this when the panel opens. Returns the function to call when it closes. */
    handlePanelOpen() {
      const current = new AbortController()
      closeController = current
      return () => current.abort()
    },
    /** Returns a signal that is aborted when the panel closes, for work that must stop then. */
    getCloseSignal: (): AbortSignal => closeController.signal,
    getBusinessActionStore: businessActionStores.getStore,

    loadCompanies,
    waitForCompanyId,
    chooseCompany(companyId: number | null) {
      confirmLeave(() => {
        setCompany(companyId)
        setState({ areaComparisonId: null })
      })
    },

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
        const { searchType, resetCount } = getState()
        setState({ resetCount: resetCount + 1 })
        if (searchType === 'nearby') resetNearbySearch(getSearchMode(getSearchTabName(getState())))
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
          if (getCurrentSearchTab(getState()).listId !== null) searches.clearSearch()
          return changeSearchTabState(store, 'find-leads', { query: launch.query, error: null })
        case 'job':
          return lists.openList(launch.id)
        case 'research':
          return setState({ view: 'my-research', savedResearchType: launch.tab })
        case 'report':
          return openReportFromLink(launch.id)
      }
    },

    changeDirectoryFilters: (changes: Partial<DirectoryFilters>) =>
      setState(({ directory }) => ({ directory: { ...directory, ...changes } })),
    changePartnerForm: (changes: Partial<PartnerForm>) =>
      setState(({ partners }) => ({ partners: { ...partners, ...changes } })),
    changeComparisonForm: (changes: Partial<ComparisonForm>) =>
      setState(({ comparisonForm }) => ({ comparisonForm: { ...comparisonForm, ...changes } })),

    applyPreferences: ({ waterfall_enabled }: NotificationPreferences) =>
      setState({ hasBroaderLookup: waterfall_enabled }),
  }
}

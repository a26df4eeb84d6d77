import { createStore } from 'zustand/vanilla'
import type { MarketLaunch } from '../../kit/panels/index.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { NEW_COMPARISON, type ComparisonForm } from './areas/areas.ts'
import { createBusinessActionStores } from './detail/businessActionStores.ts'
import {
  resetNearbySearchExceptCriteria,
  NEW_NEARBY_SEARCH,
  type NearbySearchState,
} from './nearby/nearby.ts'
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
  type Mode,
} from './requests.ts'
import { createResearchRunActions, readDismissedNotices } from './runs/createResearchRunActions.ts'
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
    dismissed: readDismissedNotices(),
    reports: { ...INITIAL_STATE.reports, form: readReportDraft() },
  }))
  const { getState, setState } = store
  /**
   * Used to ignore the response to a nearby search if the search criteria have changed since the
   * request. Created here, because the search component is unmounted when the user switches tabs.
   */
  const nearbyRequests = {
    prospecting: createLatestRequestTracker(),
    competitive: createLatestRequestTracker(),
  }
  const workStores = createBusinessActionStores()
  let closeController = new AbortController()

  let loadingCompanies = Promise.resolve()
  /**
   * Returns the id of the selected company, for requests that create something. Waits until the
   * user's own company was preselected. Otherwise, a retry could contain another company, and would
   * count as a new request.
   */
  async function waitForCompanyId() {
    await loadingCompanies
    return getState().companyId
  }

  const { cancelSearch, ...searches } = createMarketSearchActions(store, api, waitForCompanyId)
  const lists = createSavedListActions(store, api, {
    confirmLeave,
    setCompany,
    onOpen(name, { results }) {
      cancelSearch(name)
      workStores.clearMessages(results.map(({ id }) => id))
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

  /**
   * Prefills the business type of the report with the company's industry, unless the user has
   * entered one.
   */
  function prefillBusinessType() {
    const { companies, companyId, reports: report } = getState()
    const industry = companies.find(({ id }) => id === companyId)?.industry
    if (industry && !report.form.businessType)
      setState({ reports: { ...report, form: { ...report.form, businessType: industry } } })
  }

  async function loadCompaniesAndPreselectOwn() {
    const companies = await api.loadActiveCompanies()
    setState({ companies })
    prefillBusinessType()
    if (getState().isCompanyChosen) return
    const ownCompanyId = await api.loadOwnCompanyId()
    if (getState().isCompanyChosen || !companies.some(({ id }) => id === ownCompanyId)) return
    setState({ companyId: ownCompanyId })
    prefillBusinessType()
  }

  /**
   * Selects a company without asking about unsaved input. Also closes the deep dives (detailed
   * research) and, if the company has changed, resets the nearby searches.
   */
  function setCompany(companyId: number | null) {
    const closedDeepDives = { focus: '', showsDives: false }
    if (companyId !== getState().companyId) {
      // Ignore responses to pending nearby searches, because they belong to the previous company.
      for (const requestTracker of Object.values(nearbyRequests)) requestTracker.invalidate()
      setState(({ resetCount, nearby }) => ({
        resetCount: resetCount + 1,
        nearby: {
          prospecting: resetNearbySearchExceptCriteria(nearby.prospecting),
          competitive: resetNearbySearchExceptCriteria(nearby.competitive),
        },
      }))
    }
    setState(({ searchTabs }) => ({
      companyId,
      isCompanyChosen: true,
      searchTabs: {
        'find-leads': { ...searchTabs['find-leads'], ...closedDeepDives },
        competitors: { ...searchTabs.competitors, ...closedDeepDives },
      },
    }))
    prefillBusinessType()
  }

  const openAreaComparison = (areaComparisonId: number) =>
    confirmLeave(() => {
      switchTab(store, 'find-leads')
      setState({ areaComparisonId, searchType: 'residential' })
    })

  const changeNearbySearch = (mode: Mode, changes: Partial<NearbySearchState>) =>
    setState(({ nearby }) => ({ nearby: { ...nearby, [mode]: { ...nearby[mode], ...changes } } }))

  return {
    store,
    ...searches,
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
    getBusinessActionStore: workStores.getStore,

    loadCompanies() {
      // Ignore errors, because general research is possible without a company.
      loadingCompanies = loadCompaniesAndPreselectOwn()
        .catch(() => {})
        .finally(() => setState({ isFindingCompany: false }))
      return loadingCompanies
    },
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
    openAreaComparison,
    /**
     * Opens a comparison that was just started, unless the user has switched to another view or
     * reset the form since. In that case, a notice shows its progress.
     */
    openNewAreaComparison(id: number, stateAtStart: MarketState) {
      const { view, searchType, resetCount } = getState()
      const isFormStillOpen =
        view === stateAtStart.view &&
        searchType === stateAtStart.searchType &&
        resetCount === stateAtStart.resetCount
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

    nearbyRequests,
    changeNearbySearch,
    startNewSearch: () =>
      confirmLeave(() => {
        switchTab(store, getSelectedTab(getState()))
        const { searchType, resetCount } = getState()
        setState({ resetCount: resetCount + 1 })
        if (searchType !== 'nearby')
          return setState({ comparisonForm: NEW_COMPARISON, areaComparisonId: null })
        const mode = getSearchMode(getSearchTabName(getState()))
        nearbyRequests[mode].invalidate()
        changeNearbySearch(mode, NEW_NEARBY_SEARCH)
      }),

    applyPreferences: ({ waterfall_enabled }: NotificationPreferences) =>
      setState({ hasBroaderLookup: waterfall_enabled }),
  }
}

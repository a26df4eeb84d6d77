import { createStore } from 'zustand/vanilla'
import type { ComparisonForm } from './areas/areas.ts'
import { createCompanyActions } from './createCompanyActions.ts'
import { createNavigationActions } from './createNavigationActions.ts'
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
  changeSearchTabState,
  getSearchTabName,
  INITIAL_STATE,
  showNotice,
  type MarketState,
  type PanelNotice,
  type PartnerForm,
} from './state.ts'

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

  const nearbySearches = createNearbyActions(store)
  const companies = createCompanyActions(
    store,
    api,
    nearbySearches.resetNearbySearchesForOtherCompany,
  )
  const { setCompany, waitForCompanyId } = companies
  const searches = createMarketSearchActions(store, api, waitForCompanyId)
  const savedLists = createSavedListActions(store, api, {
    confirmLeave,
    setCompany,
    onOpen(tabName, { results }) {
      searches.cancelSearch(tabName)
      businessActionStores.clearMessages(results.map(({ id }) => id))
    },
  })
  const reports = createReportActions(store, reportRequests, {
    confirmLeave,
    setCompany,
    waitForCompanyId,
  })
  const researchRuns = createResearchRunActions(store, reports.updateReportStatus)
  const navigation = createNavigationActions(store, {
    confirmLeave,
    clearSearch: searches.clearSearch,
    resetNearbySearch: nearbySearches.resetNearbySearch,
    openList: savedLists.openList,
    openReportFromLink: reports.openReportFromLink,
  })

  return {
    store,
    ...navigation,
    ...companies,
    ...searches,
    ...nearbySearches,
    ...savedLists,
    ...reports,
    ...researchRuns,

    // The following actions concern several topics, or only change the state.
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

    chooseCompany(companyId: number | null) {
      confirmLeave(() => {
        setCompany(companyId)
        setState({ areaComparisonId: null })
      })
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

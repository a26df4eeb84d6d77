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
  reportRequests?: ReportRequests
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
  reportRequests = { loadReport: loadMarketReport, requestAnalysis },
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

  const nearbyActions = createNearbyActions(store)
  const companyActions = createCompanyActions(
    store,
    api,
    nearbyActions.resetNearbySearchesForOtherCompany,
  )
  const { setCompany, waitForCompanyId } = companyActions
  const searchActions = createMarketSearchActions(store, api, waitForCompanyId)
  const savedListActions = createSavedListActions(store, api, {
    confirmLeave,
    setCompany,
    onOpen(tabName, { results }) {
      searchActions.cancelSearch(tabName)
      businessActionStores.clearMessages(results.map(({ id }) => id))
    },
  })
  const reportActions = createReportActions(store, reportRequests, {
    confirmLeave,
    setCompany,
    waitForCompanyId,
  })
  const researchRunActions = createResearchRunActions(store, reportActions.updateReportStatus)
  const navigationActions = createNavigationActions(store, {
    confirmLeave,
    clearSearch: searchActions.clearSearch,
    resetNearbySearch: nearbyActions.resetNearbySearch,
    openList: savedListActions.openList,
    openReportFromLink: reportActions.openReportFromLink,
  })

  return {
    store,
    ...navigationActions,
    ...companyActions,
    ...searchActions,
    ...nearbyActions,
    ...savedListActions,
    ...reportActions,
    ...researchRunActions,

    // The following actions concern several topics, or only change the state.
    changeCurrentSearchTab: (changes: Partial<SearchTab>) =>
      changeSearchTabState(store, getSearchTabName(getState()), changes),
    showNotice: (text: string, tone?: PanelNotice['tone']) => showNotice(store, text, tone),
    /**
     * Creates the signal for `getCloseSignal`. Call this when the panel opens, and the returned
     * function when it closes.
     */
    renewCloseSignal() {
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

import { createStore } from 'zustand/vanilla'
import type { MarketLaunch } from '../../kit/panels/index.ts'
import { createRequestSequence } from '../../lib/requestSequence.ts'
import { NEW_COMPARISON, type ComparisonForm } from './areas/areas.ts'
import { createWorkStores } from './detail/work.ts'
import { withoutResults, NEW_NEARBY, type NearbyForm } from './nearby/nearby.ts'
import type { NotificationPreferences } from './records.ts'
import { createReports, readReportDraft, type ReportRequests } from './reports/createReports.ts'
import { loadReport, requestAnalysis } from './reports/report.ts'
import {
  loadCompanies,
  loadList,
  loadOwnCompany,
  saveResults,
  searchDirectory,
  searchPlaces,
  type Mode,
} from './requests.ts'
import { createRuns, dismissedNotices } from './runs/createRuns.ts'
import { createLists } from './saved/createLists.ts'
import { createSearches } from './search/createSearches.ts'
import type { DirectoryFilters } from './search/directory.ts'
import type { Slot } from './search/slot.ts'
import {
  getSelectedArea,
  changeSlot,
  getCurrentSlot,
  INITIAL_STATE,
  switchArea,
  getMode,
  getSlotName,
  showNotice,
  type Area,
  type MarketState,
  type PanelNotice,
  type PartnerForm,
  type SavedView,
  type SearchType,
} from './state.ts'

const AREAS_BY_VIEW: Record<SavedView, Area | null> = {
  leads: 'find-leads',
  areas: 'find-leads',
  competitors: 'competitors',
  reports: 'market-report',
  plans: null,
}

const REQUESTS = {
  loadCompanies,
  loadList,
  loadOwnCompany,
  saveResults,
  searchDirectory,
  searchPlaces,
}

export type Market = ReturnType<typeof createMarket>

interface Dependencies {
  api?: typeof REQUESTS
  reports?: ReportRequests
  /** Asks about unsaved input before it calls `go`. */
  confirmLeave?: (go: () => void) => void
}

/**
 * State and actions of the panel that are kept when the user switches areas: the current view, the
 * company, both searches and the report. Components load saved data themselves with `useLoad`.
 */
export function createMarket({
  api = REQUESTS,
  reports: reportRequests = { loadReport, requestAnalysis },
  confirmLeave = (go) => go(),
}: Dependencies = {}) {
  const store = createStore<MarketState>(() => ({
    ...INITIAL_STATE,
    dismissed: dismissedNotices(),
    reports: { ...INITIAL_STATE.reports, form: readReportDraft() },
  }))
  const { getState, setState } = store
  /**
   * Ignores responses to searches whose input has changed since, even after a switch to another
   * area.
   */
  const nearbyAnswers = {
    prospecting: createRequestSequence(),
    competitive: createRequestSequence(),
  }
  const workStores = createWorkStores()
  let closeController = new AbortController()

  let loadingCompanies = Promise.resolve()
  /**
   * Returns the company for a request that creates something. Waits until the user's own company
   * has loaded: without it, a retry after a lost response would look like a different request.
   */
  async function waitForCompanyId() {
    await loadingCompanies
    return getState().companyId
  }

  const { cancelSearch, ...searches } = createSearches(store, api, waitForCompanyId)
  const lists = createLists(store, api, {
    confirmLeave,
    setCompany,
    onOpen(name, { results }) {
      cancelSearch(name)
      workStores.clearMessages(results.map(({ id }) => id))
    },
  })
  const { followReport, launchReport, ...reports } = createReports(store, reportRequests, {
    confirmLeave,
    setCompany,
    waitForCompanyId,
  })
  const runs = createRuns(store, followReport)

  /**
   * Fills in the company's industry as the business type of the report, unless the user has typed
   * one.
   */
  function suggestBusinessType() {
    const { companies, companyId, reports: report } = getState()
    const industry = companies.find(({ id }) => id === companyId)?.industry
    if (industry && !report.form.businessType)
      setState({ reports: { ...report, form: { ...report.form, businessType: industry } } })
  }

  async function preselectCompany() {
    const companies = await api.loadCompanies()
    setState({ companies })
    suggestBusinessType()
    if (getState().isCompanyChosen) return
    const ownCompanyId = await api.loadOwnCompany()
    if (getState().isCompanyChosen || !companies.some(({ id }) => id === ownCompanyId)) return
    setState({ companyId: ownCompanyId })
    suggestBusinessType()
  }

  function setCompany(companyId: number | null) {
    const closedDives = { focus: '', showsDives: false }
    if (companyId !== getState().companyId) {
      // The nearby results belong to the previous company.
      for (const answers of Object.values(nearbyAnswers)) answers.invalidate()
      setState(({ resetCount, nearby }) => ({
        resetCount: resetCount + 1,
        nearby: {
          prospecting: withoutResults(nearby.prospecting),
          competitive: withoutResults(nearby.competitive),
        },
      }))
    }
    setState(({ slots }) => ({
      companyId,
      isCompanyChosen: true,
      slots: {
        'find-leads': { ...slots['find-leads'], ...closedDives },
        competitors: { ...slots.competitors, ...closedDives },
      },
    }))
    suggestBusinessType()
  }

  const openArea = (areaResearchId: number) =>
    confirmLeave(() => {
      switchArea(store, 'find-leads')
      setState({ areaResearchId, searchType: 'residential' })
    })

  const setNearby = (mode: Mode, part: Partial<NearbyForm>) =>
    setState(({ nearby }) => ({ nearby: { ...nearby, [mode]: { ...nearby[mode], ...part } } }))

  return {
    store,
    ...searches,
    ...lists,
    ...reports,
    ...runs,
    change: (part: Partial<Slot>) => changeSlot(store, getSlotName(getState()), part),
    showNotice: (text: string, tone?: PanelNotice['tone']) => showNotice(store, text, tone),
    /** Called when the panel opens. Returns the function to call when it closes. */
    open() {
      const current = new AbortController()
      closeController = current
      return () => current.abort()
    },
    /** Aborted when the panel closes, for work that must not continue without it. */
    closingSignal: (): AbortSignal => closeController.signal,
    getWorkStore: workStores.getStore,

    loadCompanies() {
      // If the companies can't be loaded, general research is still possible.
      loadingCompanies = preselectCompany()
        .catch(() => {})
        .finally(() => setState({ isFindingCompany: false }))
      return loadingCompanies
    },
    waitForCompanyId,
    chooseCompany(companyId: number | null) {
      confirmLeave(() => {
        setCompany(companyId)
        setState({ areaResearchId: null })
      })
    },

    switchArea: (area: Area) => confirmLeave(() => switchArea(store, area)),
    openSaved: (savedView: SavedView) =>
      confirmLeave(() =>
        setState({ area: 'my-research', savedView, scope: AREAS_BY_VIEW[savedView] }),
      ),
    /** Switches to another kind of saved research. */
    showSaved: (savedView: SavedView) => setState({ savedView }),
    chooseType: (searchType: SearchType) => confirmLeave(() => setState({ searchType })),
    openArea,

    /** Opens what the panel was launched with, for example a search or a saved list. */
    async launch(launch: MarketLaunch) {
      switch (launch.kind) {
        case 'area':
          return openArea(launch.id)
        case 'search':
          switchArea(store, 'find-leads')
          setState({ searchType: 'local' })
          // Otherwise, the opened list would be displayed below the text of another search.
          if (getCurrentSlot(getState()).listId !== null) searches.clearSearch()
          return changeSlot(store, 'find-leads', { query: launch.query, error: null })
        case 'job':
          return lists.openList(launch.id)
        case 'research':
          return setState({ area: 'my-research', savedView: launch.tab })
        case 'report':
          return launchReport(launch.id)
      }
    },

    setDirectory: (part: Partial<DirectoryFilters>) =>
      setState(({ directory }) => ({ directory: { ...directory, ...part } })),
    setPartners: (part: Partial<PartnerForm>) =>
      setState(({ partners }) => ({ partners: { ...partners, ...part } })),
    setComparison: (part: Partial<ComparisonForm>) =>
      setState(({ comparison }) => ({ comparison: { ...comparison, ...part } })),

    nearbyAnswers,
    setNearby,
    startNewSearch: () =>
      confirmLeave(() => {
        switchArea(store, getSelectedArea(getState()))
        const { searchType, resetCount } = getState()
        setState({ resetCount: resetCount + 1 })
        if (searchType !== 'nearby')
          return setState({ comparison: NEW_COMPARISON, areaResearchId: null })
        const mode = getMode(getSlotName(getState()))
        nearbyAnswers[mode].invalidate()
        setNearby(mode, NEW_NEARBY)
      }),

    updatePreferences: ({ waterfall_enabled }: NotificationPreferences) =>
      setState({ hasBroaderLookup: waterfall_enabled }),
  }
}

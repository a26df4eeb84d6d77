import { createStore } from 'zustand/vanilla'
import type { MarketLaunch } from '../../kit/panels/index.ts'
import { createLatest } from '../../lib/latest.ts'
import { NEW_COMPARISON, type StartForm } from './areas/areas.ts'
import { createWorks } from './detail/work.ts'
import { withoutResults, NEW_NEARBY, type NearbyForm } from './nearby/nearby.ts'
import type { NotificationPreferences } from './records.ts'
import { createReports, typedReport, type ReportRequests } from './reports/createReports.ts'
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
  areaOf,
  changeSlot,
  currentSlot,
  FIRST,
  goTo,
  modeOf,
  slotNameOf,
  tell,
  type Area,
  type MarketState,
  type PanelNotice,
  type PartnerForm,
  type SavedView,
  type SearchType,
} from './state.ts'

const SCOPES: Record<SavedView, Area | null> = {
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

interface Ports {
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
  reports: reporting = { loadReport, requestAnalysis },
  confirmLeave = (go) => go(),
}: Ports = {}) {
  const store = createStore<MarketState>(() => ({
    ...FIRST,
    dismissed: dismissedNotices(),
    reports: { ...FIRST.reports, form: typedReport() },
  }))
  const { getState: now, setState } = store
  /**
   * Ignores responses to searches whose input has changed since, even after a switch to another
   * area.
   */
  const nearbyAnswers = { prospecting: createLatest(), competitive: createLatest() }
  const works = createWorks()
  let closing = new AbortController()

  let loadingCompanies = Promise.resolve()
  /**
   * Returns the company for a request that creates something. Waits until the user's own company
   * has loaded: without it, a retry after a lost response would look like a different request.
   */
  async function companyOfOrder() {
    await loadingCompanies
    return now().companyId
  }

  const { drop, ...searches } = createSearches(store, api, companyOfOrder)
  const lists = createLists(store, api, {
    confirmLeave,
    setCompany,
    onOpen(name, { results }) {
      drop(name)
      works.clearMessages(results.map(({ id }) => id))
    },
  })
  const { followReport, launchReport, ...reports } = createReports(store, reporting, {
    confirmLeave,
    setCompany,
    companyOfOrder,
  })
  const runs = createRuns(store, followReport)

  /**
   * Fills in the company's industry as the business type of the report, unless the user has typed
   * one.
   */
  function suggestBusinessType() {
    const { companies, companyId, reports: report } = now()
    const industry = companies.find(({ id }) => id === companyId)?.industry
    if (industry && !report.form.businessType)
      setState({ reports: { ...report, form: { ...report.form, businessType: industry } } })
  }

  async function findCompany() {
    const companies = await api.loadCompanies()
    setState({ companies })
    suggestBusinessType()
    if (now().isCompanyChosen) return
    const own = await api.loadOwnCompany()
    if (now().isCompanyChosen || !companies.some(({ id }) => id === own)) return
    setState({ companyId: own })
    suggestBusinessType()
  }

  function setCompany(companyId: number | null) {
    const quiet = { focus: '', showsDives: false }
    if (companyId !== now().companyId) {
      // The nearby results belong to the previous company.
      for (const answers of Object.values(nearbyAnswers)) answers.invalidate()
      setState(({ fresh, nearby }) => ({
        fresh: fresh + 1,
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
        'find-leads': { ...slots['find-leads'], ...quiet },
        competitors: { ...slots.competitors, ...quiet },
      },
    }))
    suggestBusinessType()
  }

  const openArea = (areaResearchId: number) =>
    confirmLeave(() => {
      goTo(store, 'find-leads')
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
    change: (part: Partial<Slot>) => changeSlot(store, slotNameOf(now()), part),
    tell: (text: string, tone?: PanelNotice['tone']) => tell(store, text, tone),
    /** Called when the panel opens. Returns the function to call when it closes. */
    open() {
      const current = new AbortController()
      closing = current
      return () => current.abort()
    },
    /** Aborted when the panel closes, for work that must not continue without it. */
    closingSignal: (): AbortSignal => closing.signal,
    workOf: works.of,

    loadCompanies() {
      // If the companies can't be loaded, general research is still possible.
      loadingCompanies = findCompany()
        .catch(() => {})
        .finally(() => setState({ isFindingCompany: false }))
      return loadingCompanies
    },
    companyOfOrder,
    chooseCompany(companyId: number | null) {
      confirmLeave(() => {
        setCompany(companyId)
        setState({ areaResearchId: null })
      })
    },

    switchArea: (area: Area) => confirmLeave(() => goTo(store, area)),
    openSaved: (savedView: SavedView) =>
      confirmLeave(() => setState({ area: 'my-research', savedView, scope: SCOPES[savedView] })),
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
          goTo(store, 'find-leads')
          setState({ searchType: 'local' })
          // Otherwise, the opened list would be displayed below the text of another search.
          if (currentSlot(now()).listId !== null) searches.clearSearch()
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
    setComparison: (part: Partial<StartForm>) =>
      setState(({ comparison }) => ({ comparison: { ...comparison, ...part } })),

    nearbyAnswers,
    setNearby,
    startNewSearch: () =>
      confirmLeave(() => {
        goTo(store, areaOf(now()))
        const { searchType, fresh } = now()
        setState({ fresh: fresh + 1 })
        if (searchType !== 'nearby')
          return setState({ comparison: NEW_COMPARISON, areaResearchId: null })
        const mode = modeOf(slotNameOf(now()))
        nearbyAnswers[mode].invalidate()
        setNearby(mode, NEW_NEARBY)
      }),

    updatePreferences: ({ waterfall_enabled }: NotificationPreferences) =>
      setState({ hasBroaderLookup: waterfall_enabled }),
  }
}

import type { StoreApi } from 'zustand/vanilla'
import { NEW_COMPARISON, type ComparisonForm } from './areas/areas.ts'
import { NEW_NEARBY_SEARCH, type NearbySearchState } from './nearby/nearbySearchState.ts'
import type { Company, ResearchRun } from './records.ts'
import { NEW_REPORT, type MarketReport, type ReportForm } from './reports/report.ts'
import type { Mode } from './requests.ts'
import { NO_FILTERS, type DirectoryFilters } from './search/directory.ts'
import { EMPTY_SEARCH_TAB, type SearchTab, type SearchTabName } from './search/searchTab.ts'

export type MarketTab = 'find-leads' | 'competitors' | 'market-report' | 'import' | 'my-research'
export type SearchType = 'nearby' | 'local' | 'b2b' | 'residential' | 'referral'
export type SavedResearchType = 'leads' | 'competitors' | 'reports' | 'plans' | 'areas'

const NO_PARTNERS = {
  service: '',
  location: '',
  partner: 'general contractors',
  custom: '',
}

export type PartnerForm = typeof NO_PARTNERS

export interface Reports {
  form: ReportForm
  /** Form values with which the last report was requested. */
  requestedForm: ReportForm | null
  visibleReport: MarketReport | null
  requesting: boolean
  /** Id of the research run that creates the requested report. */
  runId: number | string | null
  note: string
  error: string | null
  openSections: ReadonlySet<string>
}

export interface PanelNotice {
  /** Differs for each notice, so that the same text can be shown again. */
  id: number
  text: string
  tone: 'info' | 'error'
  /** Id of the finished market report to which the notice links. */
  reportId?: number
}

/**
 * The panel has five tabs (`MarketTab`). Two of them are search tabs, "Find Leads" and
 * "Competitors", whose text and results are in `searchTabs`. Saved research can be opened from a
 * tab, which then stays selected.
 */
export interface MarketState {
  /**
   * The displayed content: that of a tab, or saved research (`my-research`). `getSelectedTab`
   * returns which tab is selected in the panel's menu.
   */
  view: MarketTab
  /**
   * The tab that the saved research was opened from, which stays selected. Only research of the
   * matching type is then displayed. Null if the user has opened "All Saved Research."
   */
  savedResearchTab: MarketTab | null
  savedResearchType: SavedResearchType
  searchType: SearchType
  companies: readonly Company[]
  companyId: number | null
  /** Whether the user's own company is still loading. */
  isFindingCompany: boolean
  /**
   * Whether the company was chosen by the user or by opening a list. If not, the user's own company
   * is preselected.
   */
  isCompanyChosen: boolean
  /**
   * When this number increases, the forms of the nearby search and the residential search are
   * reset.
   */
  resetCount: number
  areaComparisonId: number | null
  searchTabs: Record<SearchTabName, SearchTab>
  directory: DirectoryFilters
  partners: PartnerForm
  /** Form values for a comparison of residential areas. */
  comparisonForm: ComparisonForm
  /** Input and results of the nearby searches for leads and for competitors. */
  nearby: Record<Mode, NearbySearchState>
  reports: Reports
  openingListId: number | null
  notice: PanelNotice | null
  /** Research that runs on the server, with its status. Null until it has loaded. */
  runs: readonly ResearchRun[] | null
  /** Whether the status of running research couldn't be loaded at the last attempt. */
  areRunsUnreachable: boolean
  /**
   * Ids of the businesses whose list of people is displayed. Notices about contact lookups for them
   * appear next to the people instead of above the list of businesses.
   */
  visiblePeople: ReadonlySet<number>
  /** Keys of dismissed notices. They are kept until the browser tab is closed. */
  dismissed: readonly string[]
  /** Whether contact lookups can also ask additional data providers. */
  hasBroaderLookup: boolean
}

export type MarketStore = StoreApi<MarketState>

const NO_NEARBY = { prospecting: NEW_NEARBY_SEARCH, competitive: NEW_NEARBY_SEARCH }

export const INITIAL_STATE: MarketState = {
  view: 'find-leads',
  savedResearchTab: null,
  savedResearchType: 'leads',
  searchType: 'local',
  companies: [],
  companyId: null,
  isFindingCompany: true,
  isCompanyChosen: false,
  resetCount: 0,
  areaComparisonId: null,
  searchTabs: { 'find-leads': EMPTY_SEARCH_TAB, competitors: EMPTY_SEARCH_TAB },
  directory: NO_FILTERS,
  partners: NO_PARTNERS,
  comparisonForm: NEW_COMPARISON,
  nearby: NO_NEARBY,
  reports: {
    form: NEW_REPORT,
    requestedForm: null,
    visibleReport: null,
    requesting: false,
    runId: null,
    note: '',
    error: null,
    openSections: new Set(['overview']),
  },
  openingListId: null,
  notice: null,
  runs: null,
  areRunsUnreachable: false,
  visiblePeople: new Set(),
  dismissed: [],
  hasBroaderLookup: false,
}

/**
 * Returns the selected tab of the panel. While the user looks at saved research that was opened
 * from another tab, returns that other tab.
 */
export const getSelectedTab = ({ view, savedResearchTab }: MarketState): MarketTab =>
  view === 'my-research' && savedResearchTab ? savedResearchTab : view

/**
 * Returns which search tab the displayed content belongs to. This also works for saved research
 * that was opened from a search tab. Returns "find-leads" for tabs without a search.
 */
export const getSearchTabName = (state: MarketState): SearchTabName =>
  getSelectedTab(state) === 'competitors' ? 'competitors' : 'find-leads'

/** Returns the state of the search tab that `getSearchTabName` names. */
export const getCurrentSearchTab = (state: MarketState): SearchTab =>
  state.searchTabs[getSearchTabName(state)]

/**
 * Returns whether the selected search keeps its text and results in the search tab, which can also
 * display a saved list. The nearby search and the residential search have their own forms and
 * results instead.
 */
const usesSearchTab = ({ searchType }: MarketState): boolean =>
  searchType !== 'nearby' && searchType !== 'residential'

/** Returns the id of the saved list that is displayed, or null if there is none. */
export function getVisibleSavedListId(state: MarketState): number | null {
  // While saved research is displayed, `view` is "my-research", even if a search tab is selected.
  const isSearchTabVisible = state.view === getSearchTabName(state)
  return usesSearchTab(state) && isSearchTabVisible ? getCurrentSearchTab(state).listId : null
}

/** Returns the id of the displayed comparison of residential areas, or null if there is none. */
export const getVisibleAreaComparisonId = ({
  view,
  searchType,
  areaComparisonId,
}: MarketState): number | null =>
  view === 'find-leads' && searchType === 'residential' ? areaComparisonId : null

/** Returns whether a market report was requested that hasn't finished yet. */
export const isReportPending = ({ reports }: MarketState): boolean =>
  reports.requesting || reports.runId !== null

export const getResearchCompanyName = ({ companies, companyId }: MarketState): string =>
  companyId === null
    ? 'General Research'
    : (companies.find(({ id }) => id === companyId)?.name ?? 'Saved company')

export const getSearchMode = (name: SearchTabName): Mode =>
  name === 'competitors' ? 'competitive' : 'prospecting'

export const changeSearchTabState = (
  { setState }: MarketStore,
  name: SearchTabName,
  changes: Partial<SearchTab>,
) =>
  setState(({ searchTabs }) => ({
    searchTabs: { ...searchTabs, [name]: { ...searchTabs[name], ...changes } },
  }))

/** Shows a message as a toast. `reportId` adds a link to this market report. */
export const showNotice = (
  { setState }: MarketStore,
  text: string,
  tone: PanelNotice['tone'] = 'error',
  reportId?: number,
) =>
  setState(({ notice: previousNotice }) => ({
    notice: { id: (previousNotice?.id ?? 0) + 1, text, tone, ...(reportId && { reportId }) },
  }))

export function switchTab({ getState, setState }: MarketStore, tab: MarketTab) {
  const { searchType } = getState()
  const isOnlyForLeads = searchType === 'residential' || searchType === 'referral'
  setState({
    view: tab,
    savedResearchTab: null,
    ...(tab === 'competitors' && isOnlyForLeads && { searchType: 'local' }),
  })
}

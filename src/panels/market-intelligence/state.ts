import type { StoreApi } from 'zustand/vanilla'
import { NEW_COMPARISON, type StartForm } from './areas/areas.ts'
import { NEW_NEARBY, type NearbyForm } from './nearby/nearby.ts'
import type { Company, ResearchRun } from './records.ts'
import { NEW_REPORT, type MarketReport, type ReportForm } from './reports/report.ts'
import type { Mode } from './requests.ts'
import { NO_FILTERS, type DirectoryFilters } from './search/directory.ts'
import { EMPTY_SLOT, type Slot, type SlotName } from './search/slot.ts'

export type Area = 'find-leads' | 'competitors' | 'market-report' | 'import' | 'my-research'
export type SearchType = 'nearby' | 'local' | 'b2b' | 'residential' | 'referral'
export type SavedView = 'leads' | 'competitors' | 'reports' | 'plans' | 'areas'

const NO_PARTNERS = {
  service: '',
  location: '',
  partner: 'general contractors',
  custom: '',
}

export type PartnerForm = typeof NO_PARTNERS

export interface Reports {
  form: ReportForm
  /** What the last report was asked for with. */
  asked: ReportForm | null
  shown: MarketReport | null
  requesting: boolean
  /** The research run that will bring the report. */
  runId: number | string | null
  note: string
  error: string | null
  openSections: ReadonlySet<string>
}

export interface PanelNotice {
  text: string
  tone: 'info' | 'error'
  /** A report that is ready. */
  reportId?: number
}

export interface MarketState {
  area: Area
  /** The area that the saved research was opened from. */
  scope: Area | null
  savedView: SavedView
  searchType: SearchType
  companies: readonly Company[]
  companyId: number | null
  /** For whom the research is isn't known yet. */
  isFindingCompany: boolean
  /** The user, or what was opened, has said which. */
  isCompanyChosen: boolean
  /** Grows when the nearby and residential searches are to begin anew. */
  fresh: number
  areaResearchId: number | null
  slots: Record<SlotName, Slot>
  directory: DirectoryFilters
  partners: PartnerForm
  /** What is typed for a comparison of residential areas. */
  comparison: StartForm
  /** The searches around a place, with what they have found. */
  nearby: Record<Mode, NearbyForm>
  reports: Reports
  opening: number | null
  notice: PanelNotice | null
  /** Null until they have been read. */
  runs: readonly ResearchRun[] | null
  /** What is running can't be heard of. */
  areRunsUnreachable: boolean
  /** Businesses whose people are in view: their lookups are told there. */
  visiblePeople: ReadonlySet<number>
  /** Notices that the user has put away, by their keys; they stay away as long as the page's session. */
  dismissed: readonly string[]
  /** Lookups may go on to further providers. */
  hasBroaderLookup: boolean
}

export type MarketStore = StoreApi<MarketState>

const NO_NEARBY = { prospecting: NEW_NEARBY, competitive: NEW_NEARBY }

export const FIRST: MarketState = {
  area: 'find-leads',
  scope: null,
  savedView: 'leads',
  searchType: 'local',
  companies: [],
  companyId: null,
  isFindingCompany: true,
  isCompanyChosen: false,
  fresh: 0,
  areaResearchId: null,
  slots: { 'find-leads': EMPTY_SLOT, competitors: EMPTY_SLOT },
  directory: NO_FILTERS,
  partners: NO_PARTNERS,
  comparison: NEW_COMPARISON,
  nearby: NO_NEARBY,
  reports: {
    form: NEW_REPORT,
    asked: null,
    shown: null,
    requesting: false,
    runId: null,
    note: '',
    error: null,
    openSections: new Set(['overview']),
  },
  opening: null,
  notice: null,
  runs: null,
  areRunsUnreachable: false,
  visiblePeople: new Set(),
  dismissed: [],
  hasBroaderLookup: false,
}

/** The area whose tab is lit: saved research belongs to the one that it was opened from. */
export const areaOf = ({ area, scope }: MarketState): Area =>
  area === 'my-research' && scope ? scope : area

export const slotNameOf = (state: MarketState): SlotName =>
  areaOf(state) === 'competitors' ? 'competitors' : 'find-leads'

export const currentSlot = (state: MarketState): Slot => state.slots[slotNameOf(state)]

/** The list that is on screen. */
export function shownListOf(state: MarketState): number | null {
  const isSearch = state.searchType !== 'nearby' && state.searchType !== 'residential'
  return isSearch && state.area === slotNameOf(state) ? currentSlot(state).listId : null
}

/** The comparison of residential areas that is on screen. */
export const shownAreasOf = ({ area, searchType, areaResearchId }: MarketState): number | null =>
  area === 'find-leads' && searchType === 'residential' ? areaResearchId : null

export const perspectiveOf = ({ companies, companyId }: MarketState): string =>
  companyId === null
    ? 'General Research'
    : (companies.find(({ id }) => id === companyId)?.name ?? 'Saved company')

export const modeOf = (name: SlotName): Mode =>
  name === 'competitors' ? 'competitive' : 'prospecting'

export const changeSlot = ({ setState }: MarketStore, name: SlotName, part: Partial<Slot>) =>
  setState(({ slots }) => ({ slots: { ...slots, [name]: { ...slots[name], ...part } } }))

export const tell = (
  { setState }: MarketStore,
  text: string,
  tone: PanelNotice['tone'] = 'error',
) => setState({ notice: { text, tone } })

export function goTo({ getState, setState }: MarketStore, area: Area) {
  const { searchType } = getState()
  const isOnlyForLeads = searchType === 'residential' || searchType === 'referral'
  setState({
    area,
    scope: null,
    ...(area === 'competitors' && isOnlyForLeads && { searchType: 'local' }),
  })
}

import { createStore } from 'zustand/vanilla'
import type { MarketLaunch } from '../../kit/panels/index.ts'
import type { Query } from '../../lib/http.ts'
import { createLatest } from '../../lib/latest.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { session } from '../../lib/session.ts'
import { sessionStore } from '../../lib/storage.ts'
import { NEW_COMPARISON, type StartForm } from './areas/areas.ts'
import { createWorks } from './detail/work.ts'
import { begunAnew, NEW_NEARBY, type NearbyForm } from './nearby/nearby.ts'
import {
  isFinished,
  joinPages,
  withKeys,
  type Business,
  type Company,
  type NotificationPreferences,
  type OpenedList,
  type Progress,
  type ResearchRun,
  type Sort,
} from './records.ts'
import {
  hasPlace,
  isReportForm,
  loadReport,
  NEW_REPORT,
  requestAnalysis,
  type MarketReport,
  type ReportForm,
} from './reports/report.ts'
import * as requests from './requests.ts'

export type Area = 'find-leads' | 'competitors' | 'market-report' | 'import' | 'my-research'
export type SlotName = 'find-leads' | 'competitors'
export type SearchType = 'nearby' | 'local' | 'b2b' | 'residential' | 'referral'
export type SavedView = 'leads' | 'competitors' | 'reports' | 'plans' | 'areas'

/** What a search has found and nobody has saved yet. */
export interface Found {
  /** Tells one search from the next, whatever page it is on. */
  token: number
  mode: 'local' | 'b2b'
  /** What was searched for, in words: the list is saved under them. */
  label: string
  results: readonly Business[]
  page: number
  hasMore: boolean
  total: number
  /** For the next page of the directory. */
  filters: Query
}

/** A deep dive that was begun here, and what it is about. */
export interface DiveRun {
  ids: readonly number[] | null
  listId: number
  companyId: number | null
  focus: string
  note: string
}

/** One of the two search areas: a search with its results, or an opened list. */
export interface Slot {
  query: string
  found: Found | null
  listId: number | null
  progress: Progress | null
  searching: boolean
  saving: boolean
  error: string | null
  ticked: ReadonlySet<string>
  /** The business that is unfolded. */
  openKey: string | null
  sort: Sort
  /** Where an opened list begins; the token tells one opening from the next. */
  place: { resultId: number | null; token: number } | null
  focus: string
  showsDives: boolean
  dive: DiveRun | null
}

export const EMPTY_SLOT: Slot = {
  query: '',
  found: null,
  listId: null,
  progress: null,
  searching: false,
  saving: false,
  error: null,
  ticked: new Set(),
  openKey: null,
  sort: 'default',
  place: null,
  focus: '',
  showsDives: false,
  dive: null,
}

export const NO_FILTERS = {
  name: '',
  keywords: '',
  locations: '',
  employees: '',
  technologies: '',
  revenue: '',
}

export type DirectoryFilters = typeof NO_FILTERS

export const NO_PARTNERS = {
  service: '',
  location: '',
  partner: 'general contractors',
  custom: '',
}

export type PartnerForm = typeof NO_PARTNERS

interface Reports {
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
  nearby: Record<requests.Mode, NearbyForm>
  reports: Reports
  opening: number | null
  notice: PanelNotice | null
  /** Null until they have been read. */
  runs: readonly ResearchRun[] | null
  /** What is running can't be heard of. */
  isOutOfTouch: boolean
  /** Businesses whose people are in view: their lookups are told there. */
  visiblePeople: ReadonlySet<number>
  /** Notices that the user has put away, by their keys; they stay away as long as the page's session. */
  dismissed: readonly string[]
  /** Lookups may go on to further providers. */
  hasBroaderLookup: boolean
}

const DISMISSED = 'qv:mi:dismissed'
const MOST_DISMISSED = 100
/** What is typed for a report outlives the panel, and the next user of the tab never finds it. */
const typedKey = () => `qv:mi:report:${session().user?.id}`

const isKeyList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((key) => typeof key === 'string')

const NO_NEARBY = { prospecting: NEW_NEARBY, competitive: NEW_NEARBY }

const FIRST: MarketState = {
  area: 'find-leads',
  scope: null,
  savedView: 'leads',
  searchType: 'local',
  companies: [],
  companyId: null,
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
  isOutOfTouch: false,
  visiblePeople: new Set(),
  dismissed: [],
  hasBroaderLookup: false,
}

const SCOPES: Record<SavedView, Area | null> = {
  leads: 'find-leads',
  areas: 'find-leads',
  competitors: 'competitors',
  reports: 'market-report',
  plans: null,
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

export const modeOf = (name: SlotName): requests.Mode =>
  name === 'competitors' ? 'competitive' : 'prospecting'

export type Market = ReturnType<typeof createMarket>

interface Ports {
  api?: Pick<
    typeof requests,
    | 'searchPlaces'
    | 'searchDirectory'
    | 'saveResults'
    | 'loadList'
    | 'loadCompanies'
    | 'loadOwnCompany'
  >
  reports?: { loadReport: typeof loadReport; requestAnalysis: typeof requestAnalysis }
  /** Asks about typed text before it goes. */
  mayLeave?: (go: () => void) => void
}

/**
 * What outlasts a change of area: where the user is, for which company, the two searches and the
 * report. What the service keeps stands in lists of its own, named by what they are about.
 */
export function createMarket({
  api = requests,
  reports: reporting = { loadReport, requestAnalysis },
  mayLeave = (go) => go(),
}: Ports = {}) {
  const store = createStore<MarketState>(() => ({
    ...FIRST,
    dismissed: sessionStore.readJson(DISMISSED, isKeyList) ?? [],
    reports: {
      ...FIRST.reports,
      form: sessionStore.readJson(typedKey(), isReportForm) ?? NEW_REPORT,
    },
  }))
  const { getState: now, setState } = store
  const latest: Record<SlotName, ReturnType<typeof createLatest>> = {
    'find-leads': createLatest(),
    competitors: createLatest(),
  }
  /** Only what belongs to what is typed by now counts, also after a look at another area. */
  const nearbyAnswers = { prospecting: createLatest(), competitive: createLatest() }
  /** Lists come with the answer that opened them, which is large: nobody asks for it twice. */
  const firstAnswers = new Map<number, OpenedList>()
  const works = createWorks()
  let closing = new AbortController()

  const patch = (name: SlotName, part: Partial<Slot>) =>
    setState(({ slots }) => ({ slots: { ...slots, [name]: { ...slots[name], ...part } } }))
  const change = (part: Partial<Slot>) => patch(slotNameOf(now()), part)
  const patchReports = (part: Partial<Reports>) =>
    setState(({ reports }) => ({ reports: { ...reports, ...part } }))
  const tell = (text: string, tone: PanelNotice['tone'] = 'error') =>
    setState({ notice: { text, tone } })

  function changeForm(part: Partial<ReportForm>) {
    const form = { ...now().reports.form, ...part }
    sessionStore.writeJson(typedKey(), form)
    patchReports({ form })
  }

  /** For a company whose trade is known, the report is about that, unless something is typed. */
  function fillTrade() {
    const { companies, companyId, reports } = now()
    const industry = companies.find(({ id }) => id === companyId)?.industry
    if (industry && !reports.form.businessType)
      patchReports({ form: { ...reports.form, businessType: industry } })
  }

  function setCompany(companyId: number | null) {
    const quiet = { focus: '', showsDives: false }
    if (companyId !== now().companyId) {
      // What was found nearby is for the other one.
      for (const answers of Object.values(nearbyAnswers)) answers.drop()
      setState(({ fresh, nearby }) => ({
        fresh: fresh + 1,
        nearby: {
          prospecting: begunAnew(nearby.prospecting),
          competitive: begunAnew(nearby.competitive),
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
    fillTrade()
  }

  function goTo(area: Area) {
    const { searchType } = now()
    const isOnlyForLeads = searchType === 'residential' || searchType === 'referral'
    setState({
      area,
      scope: null,
      ...(area === 'competitors' && isOnlyForLeads && { searchType: 'local' }),
    })
  }

  const showReport = ({ report, companyId }: Awaited<ReturnType<typeof loadReport>>) => {
    setCompany(companyId)
    patchReports({ shown: report, error: null })
    goTo('market-report')
  }

  async function bringBack(id: number, resultId: number | null) {
    setState({ opening: id })
    try {
      const opened = await api.loadList(id)
      const { job, results } = opened
      const name = job.search_mode === 'competitive' ? 'competitors' : 'find-leads'
      latest[name].drop()
      firstAnswers.set(id, opened)
      works.settle(results.map((business) => business.id))
      setCompany(job.company_id)
      const at = results.findIndex((business) => business.id === resultId)
      patch(name, {
        ...EMPTY_SLOT,
        sort: now().slots[name].sort,
        query: job.query_text,
        listId: id,
        progress: progressOf(opened),
        openKey: withKeys(results)[at]?.key ?? null,
        place: { resultId, token: Date.now() },
      })
      goTo(name)
      setState({ searchType: now().searchType === 'b2b' ? 'b2b' : 'local' })
    } catch {
      tell('Could not open this saved list. Your research is still saved. Please try again.')
    } finally {
      setState({ opening: null })
    }
  }

  const market = {
    store,
    change,
    tell,
    /** The panel is there, until what this answers is called. */
    open() {
      const current = new AbortController()
      closing = current
      return () => current.abort()
    },
    /** For what must not go on without the panel. */
    untilClosed: (): AbortSignal => closing.signal,
    workOn: works.of,
    /** Puts these notices away until what they say changes. */
    dismiss(keys: readonly string[]) {
      const dismissed = [...now().dismissed, ...keys].slice(-MOST_DISMISSED)
      sessionStore.writeJson(DISMISSED, dismissed)
      setState({ dismissed })
    },

    async loadCompanies() {
      const companies = await api.loadCompanies()
      setState({ companies })
      fillTrade()
      if (now().isCompanyChosen) return
      const own = await api.loadOwnCompany()
      if (now().isCompanyChosen || !companies.some(({ id }) => id === own)) return
      setState({ companyId: own })
      fillTrade()
    },
    chooseCompany(companyId: number | null) {
      mayLeave(() => {
        setCompany(companyId)
        setState({ areaResearchId: null })
      })
    },

    switchArea: (area: Area) => mayLeave(() => goTo(area)),
    openSaved: (savedView: SavedView) =>
      mayLeave(() => setState({ area: 'my-research', savedView, scope: SCOPES[savedView] })),
    /** Another kind among all that is saved. */
    showSaved: (savedView: SavedView) => setState({ savedView }),
    chooseType: (searchType: SearchType) => mayLeave(() => setState({ searchType })),
    openArea: (areaResearchId: number) =>
      mayLeave(() => {
        goTo('find-leads')
        setState({ areaResearchId, searchType: 'residential' })
      }),

    /** What the panel is opened on. */
    async launch(launch: MarketLaunch) {
      switch (launch.kind) {
        case 'area':
          return market.openArea(launch.id)
        case 'search':
          goTo('find-leads')
          setState({ searchType: 'local' })
          // An opened list would stand under these words.
          if (currentSlot(now()).listId !== null) market.clearSearch()
          return patch('find-leads', { query: launch.query, error: null })
        case 'job':
          return market.openList(launch.id)
        case 'research':
          return setState({ area: 'my-research', savedView: launch.tab })
        case 'report':
          try {
            showReport(await reporting.loadReport(launch.id))
          } catch {
            tell('That saved market report could not be opened.')
          }
      }
    },

    setDirectory: (part: Partial<DirectoryFilters>) =>
      setState(({ directory }) => ({ directory: { ...directory, ...part } })),

    setPartners: (part: Partial<PartnerForm>) =>
      setState(({ partners }) => ({ partners: { ...partners, ...part } })),

    setComparison: (part: Partial<StartForm>) =>
      setState(({ comparison }) => ({ comparison: { ...comparison, ...part } })),

    nearbyAnswers,
    setNearby: (mode: requests.Mode, part: Partial<NearbyForm>) =>
      setState(({ nearby }) => ({ nearby: { ...nearby, [mode]: { ...nearby[mode], ...part } } })),

    /** Looks for what is typed, or for another text. */
    async search(other?: string) {
      const state = now()
      const name = slotNameOf(state)
      const { companyId, directory, searchType } = state
      const isDirectory = searchType === 'b2b'
      const filters = filtersOf(directory)
      const text = (other ?? state.slots[name].query).trim()
      if (isDirectory && Object.keys(filters).length === 0)
        return patch(name, { error: 'Enter a company name or choose at least one filter.' })
      if (!isDirectory && !text) return
      const isCurrent = latest[name].take()
      patch(name, { searching: true, error: null })
      try {
        const page = isDirectory
          ? await api.searchDirectory(filters, modeOf(name), 1)
          : await api.searchPlaces(text, modeOf(name), companyId)
        if (!isCurrent()) return
        const { results } = page
        patch(name, {
          ...EMPTY_SLOT,
          // Whoever has typed on meanwhile keeps it.
          query: isDirectory || other === undefined ? now().slots[name].query : text,
          sort: now().slots[name].sort,
          ticked: new Set(withKeys(results).map(({ key }) => key)),
          found: {
            token: Date.now(),
            mode: isDirectory ? 'b2b' : 'local',
            label: isDirectory ? wordsOf(directory) : text,
            results,
            page: 1,
            hasMore: isDirectory && page.has_more,
            total: page.total,
            filters,
          },
        })
      } catch (failure) {
        if (isCurrent()) patch(name, { searching: false, error: messageOf(failure) })
      }
    },

    async showMore() {
      const name = slotNameOf(now())
      const { found, searching, saving } = now().slots[name]
      if (!found || searching || saving) return
      const isCurrent = latest[name].take()
      patch(name, { searching: true, error: null })
      try {
        const page = found.page + 1
        const next = await api.searchDirectory(found.filters, modeOf(name), page)
        if (!isCurrent()) return
        const results = joinPages(found.results, next.results)
        const hasMore = next.has_more
        patch(name, { searching: false, found: { ...found, results, page, hasMore } })
      } catch (failure) {
        if (isCurrent()) patch(name, { searching: false, error: messageOf(failure) })
      }
    },

    /** Keeps what is ticked as a list, whose research begins at once. */
    async save() {
      const name = slotNameOf(now())
      const { found, ticked, saving } = now().slots[name]
      const results = withKeys(found?.results ?? [])
        .filter(({ key }) => ticked.has(key))
        .map(({ business }) => business)
      if (!found || results.length === 0 || saving) return
      const isCurrent = latest[name].take()
      // A search that failed meanwhile has left what was found, to be saved again.
      const release = () => now().slots[name].found === found && patch(name, { saving: false })
      patch(name, { saving: true, searching: false, error: null })
      try {
        const { job_id } = await api.saveResults({
          results,
          query: found.label,
          mode: modeOf(name),
          company_id: now().companyId ?? undefined,
          source: found.mode === 'b2b' ? 'apollo' : 'combined',
        })
        if (!isCurrent()) {
          release()
          return tell('Your list is saved. You find it under “Saved lists”.', 'info')
        }
        // Until the list itself is there, only what was saved stays.
        patch(name, {
          ...EMPTY_SLOT,
          query: found.label,
          sort: now().slots[name].sort,
          found: { ...found, results, hasMore: false },
          listId: job_id,
          place: { resultId: null, token: Date.now() },
        })
      } catch (failure) {
        release()
        if (isCurrent()) patch(name, { error: messageOf(failure) })
        else tell(`Your list could not be saved. ${messageOf(failure)}`)
      }
    },

    /** An empty search, in the place of what stands there. */
    clearSearch() {
      const name = slotNameOf(now())
      latest[name].drop()
      patch(name, EMPTY_SLOT)
    },
    startAfresh: () =>
      mayLeave(() => {
        goTo(areaOf(now()))
        const { searchType, fresh } = now()
        setState({ fresh: fresh + 1 })
        if (searchType !== 'nearby')
          return setState({ comparison: NEW_COMPARISON, areaResearchId: null })
        const mode = modeOf(slotNameOf(now()))
        nearbyAnswers[mode].drop()
        market.setNearby(mode, NEW_NEARBY)
      }),

    toggle(key: string) {
      const { ticked } = currentSlot(now())
      const next = new Set(ticked)
      if (!next.delete(key)) next.add(key)
      market.tick(next)
    },
    /** Why too many or none couldn't be studied is settled with that. */
    tick: (keys: Iterable<string>) => change({ ticked: new Set(keys), error: null }),
    unfold(key: string) {
      change({ openKey: currentSlot(now()).openKey === key ? null : key })
    },

    /** A list that was just made opens by itself, unless the user has gone on elsewhere meanwhile. */
    openMade(id: number, from: Pick<MarketState, 'area' | 'searchType'>) {
      const { area, searchType } = now()
      if (area === from.area && searchType === from.searchType) return market.openList(id)
      return tell('Your list is saved. You find it under “Saved lists”.', 'info')
    },
    /** Brings a saved list back into its search area, at one of its businesses where one is named. */
    openList(id: number, resultId: number | null = null): Promise<void> {
      let opening = Promise.resolve()
      if (now().opening === null)
        mayLeave(() => {
          opening = bringBack(id, resultId)
        })
      return opening
    },
    /** For the list that is shown. */
    async loadList(id: number, signal?: AbortSignal): Promise<OpenedList> {
      const first = firstAnswers.get(id)
      firstAnswers.delete(id)
      return first ?? api.loadList(id, signal)
    },
    /** It was deleted: no search area shows it any more. */
    forgetList(id: number) {
      for (const name of ['find-leads', 'competitors'] as const)
        if (now().slots[name].listId === id) patch(name, EMPTY_SLOT)
    },
    /** Research of a list begins again: wherever it is shown, its progress is followed. */
    followList(id: number | null, enrichment_note: string, total = 0) {
      const progress = { status: 'enriching', total, enriched: 0, enrichment_note }
      if (id === null) return
      for (const name of ['find-leads', 'competitors'] as const)
        if (now().slots[name].listId === id) patch(name, { progress })
    },
    hearProgress(name: SlotName, listId: number, progress: Progress) {
      const slot = now().slots[name]
      const isNews = !sameJsonContent(slot.progress, progress)
      if (slot.listId === listId && isNews) patch(name, { progress })
    },

    /** What becomes of a deep dive, unless another one has taken its place. */
    hearDive(name: SlotName, run: DiveRun, part: Partial<Slot>): boolean {
      if (now().slots[name].dive !== run) return false
      patch(name, part)
      return true
    },

    changeReport: changeForm,
    toggleSection(key: string) {
      const next = new Set(now().reports.openSections)
      if (!next.delete(key)) next.add(key)
      patchReports({ openSections: next })
    },
    newReport() {
      const { form, asked } = now().reports
      // What was typed meanwhile is for the next one.
      if (asked?.address === form.address && asked.zip === form.zip)
        changeForm({ address: '', zip: '', businessType: '' })
      patchReports({ shown: null })
    },
    async analyse() {
      const { companyId, reports } = now()
      if (!hasPlace(reports.form) || reports.requesting || reports.runId !== null) return
      patchReports({
        requesting: true,
        asked: reports.form,
        error: null,
        shown: null,
        note: 'Queued. You can close this panel.',
        openSections: new Set(['overview']),
      })
      try {
        const { run_id, message, report } = await reporting.requestAnalysis(reports.form, companyId)
        if (run_id) patchReports({ runId: run_id, ...(message && { note: message }) })
        else patchReports({ shown: report })
      } catch (failure) {
        patchReports({ error: messageOf(failure) })
      } finally {
        patchReports({ requesting: false })
      }
    },
    /** Fails where it was asked for. */
    async openReport(id: number) {
      const found = await reporting.loadReport(id)
      mayLeave(() => showReport(found))
    },

    hearPreferences: ({ waterfall_enabled }: NotificationPreferences) =>
      setState({ hasBroaderLookup: waterfall_enabled }),

    /** What the service is at; says nothing while it says the same. */
    missRuns: () => setState({ isOutOfTouch: true }),
    hearRuns(runs: readonly ResearchRun[]) {
      if (now().isOutOfTouch) setState({ isOutOfTouch: false })
      if (!sameJsonContent(now().runs, runs)) setState({ runs })
      const { runId } = now().reports
      const run = runs.find(({ id }) => runId !== null && String(id) === String(runId))
      if (run) followReport(run)
    },
    showPeople(resultId: number, isVisible: boolean) {
      const { visiblePeople } = now()
      if (visiblePeople.has(resultId) === isVisible) return
      const next = new Set(visiblePeople)
      if (isVisible) next.add(resultId)
      else next.delete(resultId)
      setState({ visiblePeople: next })
    },
  }

  /** The report that was asked for opens by itself, but never over a search around an address. */
  function followReport({ status, note, finished_at, result }: ResearchRun) {
    if (now().reports.note !== note) patchReports({ note })
    const isDone = status === 'complete' || status === 'partial'
    if (!isDone && status !== 'needs_attention' && !finished_at) return
    patchReports({ runId: null })
    const { report_id: reportId } = result
    if (!isDone || !reportId)
      return patchReports({ error: note || 'The report could not be written.' })
    const { area, searchType } = now()
    const isNearby = (area === 'find-leads' || area === 'competitors') && searchType === 'nearby'
    if (isNearby)
      return setState({
        notice: { text: note || 'Your market report is ready.', tone: 'info', reportId },
      })
    market.openReport(reportId).catch((failure: unknown) => tell(messageOf(failure)))
  }

  return market
}

/** A list whose research is done needs nobody to follow it. */
function progressOf({ job }: OpenedList): Progress | null {
  const status = job.enrichment_status || 'complete'
  if (!isFinished({ status })) return null
  const { rows_found, results_enriched } = job
  return {
    status,
    total: rows_found,
    enriched: results_enriched,
    enrichment_note: '',
  }
}

/** Under the names that the service has for them, and only those that say something. */
function filtersOf(typed: DirectoryFilters): Query {
  const filters = {
    name: typed.name,
    keywords: typed.keywords,
    locations: typed.locations,
    employee_ranges: typed.employees,
    technologies: typed.technologies,
    revenue_ranges: typed.revenue,
  }
  return Object.fromEntries(
    Object.entries(filters)
      .map(([name, text]) => [name, text.trim()])
      .filter(([, text]) => text),
  ) as Query
}

const wordsOf = (typed: DirectoryFilters) =>
  `Company: ${Object.values(typed)
    .map((text) => text.trim())
    .filter(Boolean)
    .join(' · ')}`

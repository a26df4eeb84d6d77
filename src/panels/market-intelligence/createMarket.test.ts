/*
 * Checks the panel's state through its actions: each test builds a market with fake requests,
 * calls actions and compares what the store then contains. Answers can be held back, so a test
 * decides what happens while a request is under way, such as a second search, a switch to another
 * area or a choice of company. Search results belong to a slot, and `currentSlot` reads the one on
 * display. The report tests hand over runs through `hearRuns`, with the id that the fake analysis
 * returned.
 */
import { expect, test, vi } from 'vitest'
import { createMarket } from './createMarket.ts'
import { readOpenedList, readRun } from './records.ts'
import { readReport } from './reports/report.ts'
import { readPage, type SearchPage } from './requests.ts'
import { currentSlot } from './state.ts'

/** An answer that comes when the test says so. */
function held<Answer>() {
  // Holds one resolver per call in the order of the calls, so `answer(1, …)` settles the second
  // request even while the first is still waiting.
  const waiting: ((answer: Answer) => void)[] = []
  return {
    ask: () => new Promise<Answer>((resolve) => waiting.push(resolve)),
    answer: (place: number, answer: Answer) => waiting[place]?.(answer),
  }
}

/** What a search has found, by its names. */
const page = (...names: string[]) => readPage({ results: names.map((name) => ({ name })) })

/**
 * Stands in for requests that a test doesn't expect: they reject instead of returning made-up
 * data.
 */
const none = () => Promise.reject(new Error('Nobody has asked for this.'))
const api = {
  searchPlaces: none as () => Promise<SearchPage>,
  searchDirectory: none as () => Promise<SearchPage>,
  saveResults: none as () => Promise<{ job_id: number }>,
  loadList: none,
  // The id has to match the answer of `loadOwnCompany`, because an own company that isn't in this
  // list is not preselected.
  loadCompanies: async () => [{ id: 1, name: 'Own', industry: 'Roofing' }],
  loadOwnCompany: async () => 1 as number | null,
}
const names = (market: ReturnType<typeof createMarket>) =>
  currentSlot(market.store.getState()).found?.results.map(({ name }) => name)

test('the answer to an earlier search never takes the place of a later one', async () => {
  const search = held<SearchPage>()
  const market = createMarket({ api: { ...api, searchPlaces: search.ask } })
  const searches = [market.search('first'), market.search('second')]
  // The later search is answered first, so the outdated answer arrives last, when it could
  // overwrite the newer results.
  search.answer(1, page('Second'))
  search.answer(0, page('First'))
  await Promise.all(searches)
  expect(names(market)).toEqual(['Second'])
  expect(currentSlot(market.store.getState()).query).toBe('second')
})

test('a failed search keeps what was found and ticked', async () => {
  const searchPlaces = vi.fn<() => Promise<SearchPage>>()
  searchPlaces.mockResolvedValueOnce(page('A'))
  searchPlaces.mockRejectedValueOnce(new Error('Too busy.'))
  const market = createMarket({ api: { ...api, searchPlaces } })
  await market.search('a')
  await market.search('b')
  expect(names(market)).toEqual(['A'])
  expect(currentSlot(market.store.getState())).toMatchObject({
    error: 'Too busy.',
    searching: false,
  })
})

test('only what is ticked is saved, and stays; an answer writes where it was asked for', async () => {
  const saving = held<{ job_id: number }>()
  const saveResults = vi.fn(saving.ask)
  const searchPlaces = async () => page('A', 'B', 'C')
  const market = createMarket({ api: { ...api, searchPlaces, saveResults } })
  await market.search('all')
  // These businesses only have names, so their keys come from their index and 'result-1' is B.
  // Results start out ticked, so this call unticks B and leaves A and C to be saved.
  market.toggle('result-1')
  const saved = market.save()
  // The first save is still waiting for its answer here, so this second call must not send another
  // request.
  void market.save()
  // The answer arrives while another area is displayed. The list id must end up in the slot that
  // was saved, not in the current one.
  market.switchArea('competitors')
  saving.answer(0, { job_id: 7 })
  await saved
  expect(saveResults).toHaveBeenCalledOnce()
  expect(currentSlot(market.store.getState()).listId).toBeNull()
  market.switchArea('find-leads')
  expect(names(market)).toEqual(['A', 'C'])
  expect(currentSlot(market.store.getState()).listId).toBe(7)
})

test('the own company gives way to a choice, and never begins a form anew', async () => {
  const own = held<number | null>()
  const market = createMarket({ api: { ...api, loadOwnCompany: own.ask } })
  const loading = market.loadCompanies()
  // The companies are there but the own company is still being requested. Only a choice made
  // between these two answers shows that the late one is ignored.
  await vi.waitFor(() => expect(market.store.getState().companies).toHaveLength(1))
  // Null is a choice too: general research without a company must not be replaced by the own
  // company.
  market.chooseCompany(null)
  const { fresh } = market.store.getState()
  own.answer(0, 1)
  await loading
  expect(market.store.getState()).toMatchObject({ companyId: null, fresh })

  const other = createMarket({ api })
  await other.loadCompanies()
  expect(other.store.getState()).toMatchObject({ companyId: 1, fresh: 0 })
  expect(other.store.getState().reports.form.businessType).toBe('Roofing')
})

test('what one user typed for a report is there after a reload, and for nobody else', () => {
  // A new market reads the stored draft when it is created, which imitates a reload by the user
  // with this id.
  const typedBy = (id: number) => {
    vi.stubGlobal('window', { Quorvin: { user: { id } } })
    return createMarket({ api }).store.getState().reports.form.address
  }
  // The user has to be set before the market is created and the address typed, because the draft
  // is kept separately for each user.
  vi.stubGlobal('window', { Quorvin: { user: { id: 1 } } })
  createMarket({ api }).changeReport({ address: '4 Mill Lane' })
  expect([typedBy(1), typedBy(2)]).toEqual(['4 Mill Lane', ''])
  vi.unstubAllGlobals()
})

test('for another company a search begins elsewhere, and looks for the same', async () => {
  const market = createMarket({ api })
  market.setNearby('prospecting', { address: 'Oak Lane', goal: 'Slate roofs', types: ['school'] })
  market.setComparison({ service: 'Roofing' })
  market.chooseCompany(1)
  const { nearby, comparison } = market.store.getState()
  // The address is cleared for the new company, while the goal and the types describe what is
  // looked for and stay.
  expect(nearby.prospecting).toMatchObject({
    address: null,
    goal: 'Slate roofs',
    types: ['school'],
  })
  expect(comparison.service).toBe('Roofing')
})

test('a competitor list opens in its own area, at the business that is meant', async () => {
  const loadList = vi.fn(async (id: number) =>
    readOpenedList({
      job: { id, title: 'Rivals', search_mode: 'competitive', enrichment_status: 'enriching' },
      results: [{ id: 4 }, { id: 5 }],
    })!,
  )
  const market = createMarket({ api: { ...api, loadList } })
  market.chooseType('nearby')
  await market.openList(3, 5)
  const state = market.store.getState()
  expect(state).toMatchObject({ area: 'competitors', searchType: 'local', opening: null })
  // The second argument of `openList` is the id of a business. It becomes the key 'saved:5', the
  // form that results with only an `id` get.
  expect(currentSlot(state)).toMatchObject({ listId: 3, openKey: 'saved:5', progress: null })
  // The list that is shown doesn't ask for it again, the next reload does.
  await market.loadList(3)
  expect(loadList).toHaveBeenCalledTimes(1)
  await market.loadList(3)
  expect(loadList).toHaveBeenCalledTimes(2)
})

/**
 * The id equals the `run_id` that the fake analyses return, so the market recognizes these runs as
 * the ones it started.
 */
const runOf = (facts: object) => readRun({ id: 5, kind: 'market_report', ...facts })!

test('a finished report opens by itself, but not over a search around an address', async () => {
  const report = { report: readReport({ target: 'Here', report_id: 8 }), companyId: null }
  const reports = {
    loadReport: vi.fn(async () => report),
    requestAnalysis: vi.fn(async () => ({ run_id: 5, message: 'Queued.', report: readReport({}) })),
  }
  const market = createMarket({ api, reports })
  const done = runOf({ status: 'complete', result: { report_id: 8 } })
  market.changeReport({ zip: '97138' })
  await market.analyse()
  // Run 5 hasn't ended yet, so this second call must not request another report.
  await market.analyse()
  expect(reports.requestAnalysis).toHaveBeenCalledOnce()
  market.chooseType('nearby')
  market.hearRuns([done])
  // While the nearby search is displayed, the finished report is only offered in a notice, and the
  // area stays the same.
  expect(market.store.getState()).toMatchObject({ area: 'find-leads', notice: { reportId: 8 } })

  await market.analyse()
  market.chooseType('local')
  market.hearRuns([done])
  // The report is loaded before its area opens, so the switch happens some time after `hearRuns`
  // returns.
  await vi.waitFor(() => expect(market.store.getState().area).toBe('market-report'))
})

test('a report run that ends in any other way frees the form, and says why', async () => {
  const reports = {
    loadReport: none,
    requestAnalysis: async () => ({ run_id: 5, message: '', report: readReport({}) }),
  }
  const market = createMarket({ api, reports })
  market.changeReport({ zip: '97138' })
  await market.analyse()
  const run = runOf({ status: 'cancelled', note: 'Nobody lives there.' })
  market.hearRuns([run])
  // The status alone doesn't end the run. The form is only released once the run also has
  // `finished_at`, as in the next call.
  expect(market.store.getState().reports.runId).toBe(5)
  market.hearRuns([{ ...run, finished_at: '2026-12-23' }])
  expect(market.store.getState().reports).toMatchObject({ runId: null, error: run.note })
})

test('what is typed for the next report while one is written outlives "New Report"', async () => {
  const reports = {
    loadReport: none,
    requestAnalysis: async () => ({ run_id: null, message: '', report: readReport({}) }),
  }
  const market = createMarket({ api, reports })
  const zip = () => market.store.getState().reports.form.zip
  market.changeReport({ address: '', zip: '97138' })
  // Not awaited yet, so that the ZIP code changes from 97138 to 97141 while the report is being
  // written.
  const written = market.analyse()
  market.changeReport({ zip: '97141' })
  await written
  market.newReport()
  // 97141 was typed after the request was sent and belongs to the next report. Once it has been
  // analyzed itself without further typing, "New Report" empties it.
  expect(zip()).toBe('97141')
  await market.analyse()
  market.newReport()
  expect(zip()).toBe('')
})

test('an open list never stands under the words of another search', async () => {
  const loadList = async (id: number) =>
    readOpenedList({ job: { id, query_text: 'landlords' }, results: [] })!
  const market = createMarket({ api: { ...api, loadList } })
  await market.openList(3)
  await market.launch({ kind: 'search', query: 'roofers' })
  // Launching a search has to close list 3 as well as set the text, or the landlords would be
  // displayed below 'roofers'.
  expect(currentSlot(market.store.getState())).toMatchObject({ listId: null, query: 'roofers' })
})

test('a new search empties its own form alone', () => {
  const market = createMarket({ api })
  market.setComparison({ service: 'Roofing' })
  market.setNearby('prospecting', { goal: 'Landlords' })
  market.chooseType('nearby')
  market.startAfresh()
  // With the nearby search selected, only the form of the current mode is reset, so the comparison
  // keeps its service.
  expect(market.store.getState()).toMatchObject({
    comparison: { service: 'Roofing' },
    nearby: { prospecting: { goal: '' } },
  })
})

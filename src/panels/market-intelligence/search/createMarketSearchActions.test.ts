/*
 * Tests searching and saving through the market controller, with requests that are stubbed or
 * answered by hand. Answering by hand lets a test decide the order of responses, and act while a
 * request is still running. The tests then read the state of the current tab, so switching tabs
 * changes what they see.
 */
import { expect, test, vi } from 'vitest'
import { createMarketController } from '../createMarketController.ts'
import { readPage, type SearchPage } from '../requests.ts'
import { getCurrentSearchTab } from '../state.ts'
import { api, createManuallyAnsweredRequest } from '../testMarket.ts'

/** Creates a page of search results with these business names. */
const createPage = (...names: string[]) => readPage({ results: names.map((name) => ({ name })) })

/**
 * Returns undefined if the current tab has no search results.
 */
const getResultNames = (market: ReturnType<typeof createMarketController>) =>
  getCurrentSearchTab(market.store.getState()).searchResults?.results.map(({ name }) => name)

test('business search: a late response to an earlier search never replaces the results of a later one', async () => {
  const search = createManuallyAnsweredRequest<SearchPage>()
  const market = createMarketController({ api: { ...api, searchPlaces: search.ask } })
  // Both searches are started before either is answered. The answers below then arrive in reverse
  // order, so the first one is already outdated.
  const searches = [market.search('first'), market.search('second')]
  search.answer(1, createPage('Second'))
  search.answer(0, createPage('First'))
  await Promise.all(searches)
  expect(getResultNames(market)).toEqual(['Second'])
  expect(getCurrentSearchTab(market.store.getState()).query).toBe('second')
})

test('business search: repeating a search while it’s running doesn’t send a second request', async () => {
  const search = createManuallyAnsweredRequest<SearchPage>()
  const searchPlaces = vi.fn(search.ask)
  const market = createMarketController({ api: { ...api, searchPlaces } })
  market.changeCurrentSearchTab({ query: 'roofers' })
  const first = market.search()
  // Loading the companies may preselect one. This must not make the repeated search below count as
  // a different one.
  await market.loadCompanies()
  void market.search()
  expect(searchPlaces).toHaveBeenCalledTimes(1)
  search.answer(0, createPage('First'))
  await first
  expect(getResultNames(market)).toEqual(['First'])
  // The first search has finished, so the same text may be sent again.
  void market.search()
  expect(searchPlaces).toHaveBeenCalledTimes(2)
  // Choosing "no company" is still a choice. The last part of the search key changes from false to
  // null, so the same text counts as a new search although one is running.
  market.chooseCompany(null)
  void market.search()
  expect(searchPlaces).toHaveBeenCalledTimes(3)
})

test('business search: a failed search keeps the previous results', async () => {
  const searchPlaces = vi.fn<() => Promise<SearchPage>>()
  searchPlaces.mockResolvedValueOnce(createPage('A'))
  searchPlaces.mockRejectedValueOnce(new Error('Too busy.'))
  const market = createMarketController({ api: { ...api, searchPlaces } })
  await market.search('a')
  await market.search('b')
  expect(getResultNames(market)).toEqual(['A'])
  expect(getCurrentSearchTab(market.store.getState())).toMatchObject({
    error: 'Too busy.',
    searching: false,
  })
})

test('saving search results: only selected businesses are saved, and the new list opens in the tab where it was saved', async () => {
  const saving = createManuallyAnsweredRequest<{ job_id: number }>()
  const saveBusinessSearchResults = vi.fn(saving.ask)
  const searchPlaces = async () => createPage('A', 'B', 'C')
  const market = createMarketController({
    api: { ...api, searchPlaces, saveBusinessSearchResults },
  })
  await market.search('all')
  // All results of a new search are selected at first, so this deselects B and leaves A and C.
  market.toggleSelected('result-1')
  const saved = market.saveSelected()
  // A second save during the first one must not send another request.
  void market.saveSelected()
  market.switchTab('competitors')
  // Saving may first wait for the company id, so the request isn't necessarily sent at once.
  await vi.waitFor(() => expect(saveBusinessSearchResults).toHaveBeenCalled())
  saving.answer(0, { job_id: 7 })
  await saved
  expect(saveBusinessSearchResults).toHaveBeenCalledOnce()
  // The list must not open in "Competitors", although that's the current tab when the save
  // finishes.
  expect(getCurrentSearchTab(market.store.getState()).listId).toBeNull()
  market.switchTab('find-leads')
  expect(getResultNames(market)).toEqual(['A', 'C'])
  expect(getCurrentSearchTab(market.store.getState()).listId).toBe(7)
})

/*
 * Opens a saved list through the whole market controller, with a stubbed request, and checks which
 * tab, search type and business the response leads to.
 */
import { expect, test, vi } from 'vitest'
import { createMarketController } from '../createMarketController.ts'
import { readOpenedList } from '../records.ts'
import { getCurrentSearchTab } from '../state.ts'
import { api } from '../testMarket.ts'

test('a saved list of competitors opens in the Competitors tab, at the requested business', async () => {
  const loadBusinessList = vi.fn(async (id: number) =>
    readOpenedList({
      job: { id, title: 'Rivals', search_mode: 'competitive', enrichment_status: 'enriching' },
      results: [{ id: 4 }, { id: 5 }],
    })!,
  )
  const market = createMarketController({ api: { ...api, loadBusinessList } })
  market.chooseSearchType('nearby')
  await market.openList(3, 5)
  const state = market.store.getState()
  // Opening the list changed the search type from 'nearby' to 'local'. Below, `progress` is null
  // because the status 'enriching' isn't a finished one, so the progress still has to be loaded.
  expect(state).toMatchObject({ view: 'competitors', searchType: 'local', openingListId: null })
  expect(getCurrentSearchTab(state)).toMatchObject({
    listId: 3,
    expandedKey: 'saved:5',
    progress: null,
  })
  // The opened list reuses this response. The next reload sends a new request.
  await market.loadList(3)
  expect(loadBusinessList).toHaveBeenCalledTimes(1)
  await market.loadList(3)
  expect(loadBusinessList).toHaveBeenCalledTimes(2)
})

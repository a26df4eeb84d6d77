import { useState } from 'react'
import { useSelection } from '../../../kit/data/index.ts'
import type { Mode } from '../requests.ts'
import { useMarket, useMarketState } from '../useMarket.ts'
import { isValidSearchRadius } from './nearbySearchState.ts'
import { saveNearbyResults, searchNearbyBusinesses, type Place } from './nearby.ts'
import type { NearbyCriteria } from './useNearbyCriteria.ts'
import type { NearbyRequestRunner } from './useNearbyRequestRunner.ts'

export type NearbySearch = ReturnType<typeof useNearbySearch>

/**
 * Searches for businesses with these criteria, and holds which of the found places are selected.
 */
export function useNearbySearch(
  mode: Mode,
  criteria: NearbyCriteria,
  { runWithProgressText }: NearbyRequestRunner,
) {
  const market = useMarket()
  // The panel's state contains the response, so that it is kept while another tab is open.
  const { searchResponse, haveCriteriaChanged } = useMarketState(({ nearby }) => nearby[mode])
  /** Number of completed searches. The panel scrolls to the results each time it increases. */
  const [searchCount, setSearchCount] = useState(0)
  const selection = useSelection<string>()
  const foundPlaces = searchResponse?.results ?? []

  async function searchAndShowResults() {
    const { startingPoint, miles, types } = criteria.values
    const center = startingPoint ?? (await criteria.startingPointInput.findAndSelectLocation())
    if (!center) return
    const isCurrent = market.nearbyRequests[mode].start()
    const response = await searchNearbyBusinesses(center, miles, types, mode)
    // The user has changed the criteria during the search.
    if (!isCurrent()) return
    selection.clear()
    market.changeNearbySearchState(mode, { searchResponse: response, haveCriteriaChanged: false })
    setSearchCount((count) => count + 1)
  }

  return {
    searchResponse,
    searchCount,
    foundPlaces,
    hasOutdatedResults: searchResponse !== null && haveCriteriaChanged,
    selection,
    selectedPlaces: foundPlaces.filter(({ google_place_id }) => selection.has(google_place_id)),

    startSearch() {
      const { startingPoint, matchingLocations, miles } = criteria.values
      if (!isValidSearchRadius(miles)) return
      const hasToChooseLocation = !startingPoint && matchingLocations.length > 0
      if (hasToChooseLocation) criteria.startingPointInput.focusFirstLocation()
      else void runWithProgressText('Finding nearby businesses…', searchAndShowResults)
    },
    saveAsResearch: (title: string, places: readonly Place[]) =>
      runWithProgressText('Saving selected businesses…', async () => {
        // Passed to `openNewList`, which only opens the list if the user hasn't switched to another
        // tab or search type during the save.
        const { view, searchType } = market.store.getState()
        const { job_id } = await saveNearbyResults({
          results: places,
          query: searchResponse?.query ?? '',
          title,
          company_id: (await market.waitForCompanyId()) ?? undefined,
          mode,
        })
        void market.openNewList(job_id, { view, searchType })
      }),
  }
}

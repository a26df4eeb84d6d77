import { useState } from 'react'
import { useSelection } from '../../../kit/data/index.ts'
import type { Mode } from '../requests.ts'
import { useMarketPanel } from '../useMarket.ts'
import {
  isValidSearchRadius,
  saveNearbyResults,
  searchNearbyBusinesses,
  type Place,
} from './nearby.ts'
import type { NearbyCriteria } from './useNearbyCriteria.ts'
import type { PendingTextRunner } from './usePendingTextRunner.ts'

export type NearbySearch = ReturnType<typeof useNearbySearch>

/** Searches for businesses with these criteria, and holds the results and which are selected. */
export function useNearbySearch(
  mode: Mode,
  criteria: NearbyCriteria,
  { runWithText }: PendingTextRunner,
) {
  const market = useMarketPanel()
  const { startingPoint, matchingLocations, miles, types, searchResponse } = criteria.values
  // Shared with `useNearbyCriteria`, which ignores pending responses when the criteria change.
  const requestTracker = market.nearbyRequests[mode]
  /** Number of completed searches. The panel scrolls to the results each time it increases. */
  const [searchCount, setSearchCount] = useState(0)
  const selection = useSelection<string>()
  const results = searchResponse?.results ?? []
  return {
    searchResponse,
    searchCount,
    results,
    hasOutdatedResults: criteria.values.haveCriteriaChanged,
    selection,
    selectedPlaces: results.filter(({ google_place_id }) => selection.has(google_place_id)),

    startSearch() {
      if (!isValidSearchRadius(miles)) return
      const hasToChooseLocation = !startingPoint && matchingLocations.length > 0
      if (hasToChooseLocation) {
        criteria.focusFirstLocation()
        return
      }
      void runWithText('Finding nearby businesses…', async () => {
        const center = startingPoint ?? (await criteria.findAndSelectStartingPoint())
        if (!center) return
        const isCurrent = requestTracker.start()
        const response = await searchNearbyBusinesses(center, miles, types, mode)
        if (!isCurrent()) return
        selection.clear()
        criteria.changeOtherValues({ searchResponse: response, haveCriteriaChanged: false })
        setSearchCount((count) => count + 1)
      })
    },
    saveAsResearch: (title: string, places: readonly Place[]) =>
      runWithText('Saving selected businesses…', async () => {
        // The new list only opens if the user hasn't switched to another tab or search type during
        // the save.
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

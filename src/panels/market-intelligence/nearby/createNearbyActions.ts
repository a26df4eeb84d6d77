import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import type { Mode } from '../requests.ts'
import type { MarketStore } from '../state.ts'
import {
  NEW_NEARBY_SEARCH,
  resetNearbySearchExceptCriteria,
  type NearbySearchState,
} from './nearbySearchState.ts'

/** Creates the actions that change the nearby searches, one for leads and one for competitors. */
export function createNearbyActions({ setState }: MarketStore) {
  /**
   * Used to ignore the response to a nearby search if the search criteria have changed since the
   * request. Created here, because the search component is unmounted when the user switches tabs.
   */
  const nearbyRequests = {
    prospecting: createLatestRequestTracker(),
    competitive: createLatestRequestTracker(),
  }
  const changeNearbySearchState = (mode: Mode, changes: Partial<NearbySearchState>) =>
    setState(({ nearby }) => ({ nearby: { ...nearby, [mode]: { ...nearby[mode], ...changes } } }))

  return {
    nearbyRequests,
    changeNearbySearchState,
    resetNearbySearch(mode: Mode) {
      nearbyRequests[mode].invalidate()
      changeNearbySearchState(mode, NEW_NEARBY_SEARCH)
    },
    /** Removes the address and the results, because they belong to the previous company. */
    resetNearbySearchesForOtherCompany() {
      for (const requestTracker of Object.values(nearbyRequests)) requestTracker.invalidate()
      setState(({ resetCount, nearby }) => ({
        resetCount: resetCount + 1,
        nearby: {
          prospecting: resetNearbySearchExceptCriteria(nearby.prospecting),
          competitive: resetNearbySearchExceptCriteria(nearby.competitive),
        },
      }))
    },
  }
}

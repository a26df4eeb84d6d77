import { useLoad } from '../../../kit/data/index.ts'
import type { Mode } from '../requests.ts'
import { useMarket, useMarketState } from '../useMarket.ts'
import { isValidSearchRadius, type NearbySearchState } from './nearbySearchState.ts'
import { loadNearbySearchConfig, loadSuggestedTypes } from './nearby.ts'
import type { NearbyRequestRunner } from './useNearbyRequestRunner.ts'
import { useStartingPoint } from './useStartingPoint.ts'

export type NearbyCriteria = ReturnType<typeof useNearbyCriteria>

/** The criteria of a nearby search: where to search, how far, and for which types of businesses. */
export function useNearbyCriteria(mode: Mode, runner: NearbyRequestRunner) {
  const market = useMarket()
  const companyId = useMarketState((state) => state.companyId)
  const config = useLoad(['market nearby', companyId], () => loadNearbySearchConfig(companyId), {
    keepPreviousData: true,
  })
  const values = useMarketState(({ nearby }) => nearby[mode])
  // The requests for the location, the suggested types and the search itself share one tracker, so
  // each new request replaces the previous one.
  const requestTracker = market.nearbyRequests[mode]

  /**
   * Changes values that affect which businesses are found. The results are then marked as outdated,
   * and responses to pending requests are ignored. Change all other values with
   * `market.changeNearbySearchState`.
   */
  const changeCriteria = (changes: Partial<NearbySearchState>) => {
    requestTracker.invalidate()
    market.changeNearbySearchState(mode, { ...changes, haveCriteriaChanged: true })
  }
  const startingPointInput = useStartingPoint({
    mode,
    runner,
    companyAddress: config.data?.company_address ?? '',
    changeCriteria,
  })

  return {
    config,
    values,
    startingPointInput,
    canSearch:
      isValidSearchRadius(values.miles) &&
      (values.startingPoint !== null || startingPointInput.hasAddress),
    changeCriteria,
    chooseDistance: (miles: string) =>
      changeCriteria(
        miles === 'custom'
          ? { miles: '2', isCustomDistance: true }
          : { miles, isCustomDistance: false },
      ),
    /** The search doesn't use this text, only the suggestions do. */
    changeGoal: (goal: string) =>
      market.changeNearbySearchState(mode, { goal, suggestedTypes: null }),
    suggestTypes: () =>
      runner.runWithProgressText('Suggesting business types…', async () => {
        const isCurrent = requestTracker.start()
        const suggestedTypes = await loadSuggestedTypes(values.goal)
        if (isCurrent()) market.changeNearbySearchState(mode, { suggestedTypes })
      }),
  }
}

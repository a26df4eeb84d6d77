import { useEffect, useRef } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import type { Mode } from '../requests.ts'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import {
  findLocationsForAddress,
  isPresetDistance,
  isValidSearchRadius,
  loadNearbySearchConfig,
  loadSuggestedTypes,
  type NearbySearchState,
  type Point,
  type StartingPoint,
} from './nearby.ts'
import type { NearbyRequestRunner } from './useNearbyRequestRunner.ts'

export type NearbyCriteria = ReturnType<typeof useNearbyCriteria>

/** The criteria of a nearby search: where to search, how far, and for which types of businesses. */
export function useNearbyCriteria(
  mode: Mode,
  { action, runWithProgressText }: NearbyRequestRunner,
) {
  const market = useMarketPanel()
  const companyId = useMarketState((state) => state.companyId)
  const config = useLoad(['market nearby', companyId], () => loadNearbySearchConfig(companyId), {
    keepPreviousData: true,
  })
  const announce = useToast('screen-reader')
  const values = useMarketState(({ nearby }) => nearby[mode])
  // The requests for the location, the suggested types and the search itself share one tracker, so
  // each new request replaces the previous one.
  const requestTracker = market.nearbyRequests[mode]
  const firstLocation = useFocusFirstLocation(action.busy)

  const address = values.address ?? config.data?.company_address ?? ''
  const hasAddress = address.trim().length >= 3

  /**
   * Changes values that affect which businesses are found. The results are then marked as outdated,
   * and responses to pending requests are ignored. Change all other values with
   * `market.changeNearbySearch`.
   */
  const changeCriteria = (changes: Partial<NearbySearchState>) => {
    requestTracker.invalidate()
    market.changeNearbySearch(mode, { ...changes, haveCriteriaChanged: true })
  }

  const selectStartingPoint = (startingPoint: StartingPoint) =>
    changeCriteria({ startingPoint, address: startingPoint.label, matchingLocations: [] })

  /**
   * Looks up the entered address. Returns null if several locations match, so that the user has to
   * choose one, or if the search criteria have changed since.
   */
  async function findAndSelectStartingPoint(): Promise<StartingPoint | null> {
    const isCurrent = requestTracker.start()
    const matchingLocations = await findLocationsForAddress(address.trim())
    if (!isCurrent()) return null
    const [location] = matchingLocations
    if (!location)
      throw new Error('No matching location found. Add a state or choose a point on the map.')
    if (matchingLocations.length === 1) {
      // This also invalidates the request above, which has already done its work.
      selectStartingPoint(location)
      return location
    }
    // Display the matching locations, so that the user can choose one.
    market.changeNearbySearch(mode, { matchingLocations })
    firstLocation.focusWhenIdle()
    return null
  }

  return {
    config,
    values,
    canSearch: isValidSearchRadius(values.miles) && (values.startingPoint !== null || hasAddress),
    changeCriteria,

    // The location
    address,
    /** Whether the address is long enough to look it up. */
    hasAddress,
    changeAddress: (text: string) =>
      changeCriteria({ address: text, startingPoint: null, matchingLocations: [] }),
    findAndAnnounceLocation: () =>
      runWithProgressText('Finding the location…', async () => {
        const startingPoint = await findAndSelectStartingPoint()
        if (startingPoint) announce(`Found: ${startingPoint.label}`)
      }),
    findAndSelectStartingPoint,
    selectStartingPoint,
    firstLocationButton: firstLocation.button,
    focusFirstLocation: firstLocation.focus,
    // The points from the map have no address, so the following two keep the one that the user has
    // typed.
    selectPointOnMap: (point: Point) =>
      changeCriteria({
        startingPoint: { ...point, label: 'Selected map point' },
        matchingLocations: [],
      }),
    selectAreaOnMap(center: Point, radius: number) {
      const miles = String(radius)
      changeCriteria({
        startingPoint: { ...center, label: 'Selected map area' },
        matchingLocations: [],
        miles,
        isCustomDistance: !isPresetDistance(miles),
      })
    },

    // The distance and the types of businesses
    chooseDistance: (miles: string) =>
      changeCriteria(
        miles === 'custom'
          ? { miles: '2', isCustomDistance: true }
          : { miles, isCustomDistance: false },
      ),
    /** The search doesn't use this text, only the suggestions do. */
    changeGoal: (goal: string) => market.changeNearbySearch(mode, { goal, suggestedTypes: null }),
    suggestTypes: () =>
      runWithProgressText('Suggesting business types…', async () => {
        const isCurrent = requestTracker.start()
        const suggestedTypes = await loadSuggestedTypes(values.goal)
        if (isCurrent()) market.changeNearbySearch(mode, { suggestedTypes })
      }),
  }
}

/** Focuses the button for the first location if several match the typed address. */
function useFocusFirstLocation(isBusy: boolean) {
  const button = useRef<HTMLButtonElement>(null)
  const shouldFocus = useRef(false)
  useEffect(() => {
    if (isBusy || !shouldFocus.current) return
    shouldFocus.current = false
    button.current?.focus()
  }, [isBusy])
  return {
    button,
    focus: () => button.current?.focus(),
    /** The buttons are disabled during the request, so this waits until it has ended. */
    focusWhenIdle() {
      shouldFocus.current = true
    },
  }
}

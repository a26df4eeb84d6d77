import { useEffect, useRef } from 'react'
import { useToast } from '../../../kit/ui/index.ts'
import type { Mode } from '../requests.ts'
import { useMarket, useMarketState } from '../useMarket.ts'
import { isPresetDistance, type NearbySearchState } from './nearbySearchState.ts'
import { findLocationsForAddress, type Point, type StartingPoint } from './nearby.ts'
import type { NearbyRequestRunner } from './useNearbyRequestRunner.ts'

interface StartingPointOptions {
  mode: Mode
  runner: NearbyRequestRunner
  /** Address of the selected company. The address field shows it until the user changes it. */
  companyAddress: string
  /**
   * Changes where to search. The results are then marked as outdated, and responses to pending
   * requests are ignored. `market.changeNearbySearchState` does neither.
   */
  changeCriteria: (changes: Partial<NearbySearchState>) => void
}

/**
 * The point around which a nearby search looks for businesses. The user enters its address or
 * selects it on the map.
 */
export function useStartingPoint(options: StartingPointOptions) {
  const { mode, runner, companyAddress, changeCriteria } = options
  const market = useMarket()
  const typedAddress = useMarketState(({ nearby }) => nearby[mode].address)
  const address = typedAddress ?? companyAddress
  const announce = useToast('screen-reader')
  const firstLocation = useFocusFirstLocation(runner.action.busy)

  const selectLocation = (location: StartingPoint) =>
    changeCriteria({ startingPoint: location, address: location.label, matchingLocations: [] })

  /**
   * Looks up the entered address. Returns null if several locations match, so that the user has to
   * choose one, or if the search criteria have changed since.
   */
  async function findAndSelectLocation(): Promise<StartingPoint | null> {
    const isCurrent = market.nearbyRequests[mode].start()
    const matchingLocations = await findLocationsForAddress(address.trim())
    if (!isCurrent()) return null
    const [location] = matchingLocations
    if (!location)
      throw new Error('No matching location found. Add a state or choose a point on the map.')
    if (matchingLocations.length === 1) {
      selectLocation(location)
      return location
    }
    // Display the matching locations, so that the user can choose one. Until then, the criteria stay
    // the same.
    market.changeNearbySearchState(mode, { matchingLocations })
    firstLocation.focusWhenIdle()
    return null
  }

  return {
    address,
    /** Whether the address is long enough to look it up. */
    hasAddress: address.trim().length >= 3,
    changeAddress: (text: string) =>
      changeCriteria({ address: text, startingPoint: null, matchingLocations: [] }),
    findAndSelectLocation,
    findAndAnnounceLocation: () =>
      runner.runWithProgressText('Finding the location…', async () => {
        const location = await findAndSelectLocation()
        if (location) announce(`Found: ${location.label}`)
      }),

    /** Selects one of the locations that match the address. */
    selectLocation,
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

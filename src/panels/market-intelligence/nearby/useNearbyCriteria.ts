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
  loadSuggestedCategories,
  type NearbyForm,
  type Point,
  type StartingPoint,
} from './nearby.ts'
import type { PendingTextRunner } from './usePendingTextRunner.ts'

export type NearbyCriteria = ReturnType<typeof useNearbyCriteria>

/** The criteria of a nearby search: where to search, how far, and for which types of businesses. */
export function useNearbyCriteria(mode: Mode, { action, run }: PendingTextRunner) {
  const market = useMarketPanel()
  const companyId = useMarketState((state) => state.companyId)
  const config = useLoad(['market nearby', companyId], () => loadNearbySearchConfig(companyId), {
    keepOld: true,
  })
  const announce = useToast('screen-reader')
  const form = useMarketState(({ nearby }) => nearby[mode])
  const requestTracker = market.nearbyRequests[mode]
  const { firstLocationButton, focusFirstLocationWhenIdle } = useFocusFirstLocation(action.busy)

  const address = form.address ?? config.data?.company_address ?? ''
  const hasAddress = address.trim().length >= 3

  /** Use `changeCriteria` for values that affect which businesses are found. */
  const changeForm = (changes: Partial<NearbyForm>) => market.changeNearbySearch(mode, changes)
  /**
   * Changes the search criteria. The results are then marked as outdated, and responses to pending
   * requests are ignored.
   */
  const changeCriteria = (changes: Partial<NearbyForm>) => {
    requestTracker.invalidate()
    changeForm({ ...changes, isChanged: true })
  }
  const selectStartingPoint = (start: StartingPoint) =>
    changeCriteria({ start, address: start.label, choices: [] })

  /**
   * Looks up the entered address. Returns null if several locations match, so that the user has to
   * choose one, or if the search criteria have changed since.
   */
  async function findAndSelectStartingPoint(): Promise<StartingPoint | null> {
    const isCurrent = requestTracker.start()
    const choices = await findLocationsForAddress(address.trim())
    if (!isCurrent()) return null
    if (choices.length === 0)
      throw new Error('No matching location found. Add a state or choose a point on the map.')
    const [singleChoice] = choices
    if (singleChoice && choices.length === 1) {
      selectStartingPoint(singleChoice)
      return singleChoice
    }
    // Display the matching locations, so that the user can choose one.
    changeForm({ choices })
    focusFirstLocationWhenIdle()
    return null
  }

  return {
    config,
    form,
    address,
    hasAddress,
    isComplete: isValidSearchRadius(form.miles) && (form.start !== null || hasAddress),
    firstLocationButton,
    changeForm,
    changeCriteria,
    selectStartingPoint,
    findAndSelectStartingPoint,

    changeAddress: (text: string) => changeCriteria({ address: text, start: null, choices: [] }),
    chooseDistance: (miles: string) =>
      changeCriteria(
        miles === 'custom' ? { miles: '2', isCustom: true } : { miles, isCustom: false },
      ),
    // The points from the map have no address, so the following two keep the one that the user has
    // typed.
    selectPointOnMap: (point: Point) =>
      changeCriteria({ start: { ...point, label: 'Selected map point' }, choices: [] }),
    selectAreaOnMap(center: Point, radius: number) {
      const miles = String(radius)
      changeCriteria({
        start: { ...center, label: 'Selected map area' },
        choices: [],
        miles,
        isCustom: !isPresetDistance(miles),
      })
    },
    findAndAnnounceLocation: () =>
      run('Finding the location…', async () => {
        const start = await findAndSelectStartingPoint()
        if (start) announce(`Found: ${start.label}`)
      }),
    suggestTypes: () =>
      run('Suggesting business types…', async () => {
        const isCurrent = requestTracker.start()
        const suggested = await loadSuggestedCategories(form.goal)
        if (isCurrent()) changeForm({ suggested })
      }),
  }
}

/**
 * If several locations match the typed address, focuses the button for the first one. The buttons
 * are disabled during the request, so this has to wait until it has ended.
 */
function useFocusFirstLocation(isBusy: boolean) {
  const firstLocationButton = useRef<HTMLButtonElement>(null)
  const shouldFocus = useRef(false)
  useEffect(() => {
    if (isBusy || !shouldFocus.current) return
    shouldFocus.current = false
    firstLocationButton.current?.focus()
  }, [isBusy])
  return {
    firstLocationButton,
    focusFirstLocationWhenIdle() {
      shouldFocus.current = true
    },
  }
}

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
  const latestRequest = market.nearbyRequests[mode]
  const firstLocationButton = useRef<HTMLButtonElement>(null)

  const address = form.address ?? config.data?.company_address ?? ''
  const hasAddress = address.trim().length >= 3

  const changeForm = (changes: Partial<NearbyForm>) => market.changeNearbySearch(mode, changes)
  /**
   * Changes the search criteria. The results are then marked as outdated, and responses to pending
   * requests are ignored.
   */
  const changeCriteria = (changes: Partial<NearbyForm>) => {
    latestRequest.invalidate()
    changeForm({ ...changes, isChanged: true })
  }
  const selectStartingPoint = (start: StartingPoint) =>
    changeCriteria({ start, address: start.label, choices: [] })
  /** Keeps the address that the user has typed, because a point on the map has no address. */
  const selectPointOnMap = (point: Point, label: string) =>
    changeCriteria({ start: { ...point, label }, choices: [] })

  // If several locations match the typed address, focus the button for the first one. The buttons
  // are disabled during the request, so wait until it has ended.
  const shouldFocusFirstLocation = useRef(false)
  useEffect(() => {
    if (action.busy || !shouldFocusFirstLocation.current) return
    shouldFocusFirstLocation.current = false
    firstLocationButton.current?.focus()
  }, [action.busy])

  /**
   * Looks up the entered address. Returns null if several locations match, so that the user has to
   * choose one, or if the search criteria have changed since.
   */
  async function findAndSelectStartingPoint(): Promise<StartingPoint | null> {
    const isCurrent = latestRequest.start()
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
    shouldFocusFirstLocation.current = true
    return null
  }

  return {
    config,
    form,
    address,
    hasAddress,
    isComplete: isValidSearchRadius(form.miles) && (form.start !== null || hasAddress),
    /** The button for the first of several locations that match the address. */
    firstLocationButton,
    changeForm,
    changeCriteria,
    selectStartingPoint,
    selectPointOnMap,
    findAndSelectStartingPoint,

    changeAddress: (text: string) => changeCriteria({ address: text, start: null, choices: [] }),
    chooseDistance: (miles: string) =>
      changeCriteria(
        miles === 'custom' ? { miles: '2', isCustom: true } : { miles, isCustom: false },
      ),
    selectArea(center: Point, radius: number) {
      const miles = String(radius)
      selectPointOnMap(center, 'Selected map area')
      changeCriteria({ miles, isCustom: !isPresetDistance(miles) })
    },
    findLocation: () =>
      run('Finding the location…', async () => {
        const start = await findAndSelectStartingPoint()
        if (start) announce(`Found: ${start.label}`)
      }),
    suggestTypes: () =>
      run('Suggesting business types…', async () => {
        const isCurrent = latestRequest.start()
        const suggested = await loadSuggestedCategories(form.goal)
        if (isCurrent()) changeForm({ suggested })
      }),
  }
}

import { useEffect, useRef, useState } from 'react'
import { useActionRunner, useLoad, useSelection } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import type { Mode } from '../requests.ts'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import {
  isValidSearchRadius,
  isPresetDistance,
  loadNearbySearchConfig,
  loadVisitLists,
  findLocationsForAddress,
  saveNearbyResults,
  searchNearbyBusinesses,
  loadSuggestedCategories,
  type NearbyForm,
  type Place,
  type StartingPoint,
} from './nearby.ts'

export type NearbyState = ReturnType<typeof useNearbySearch>

/**
 * State and actions of a search for nearby businesses. Only one request runs at a time.
 * `pendingText` tells the user what is running.
 */
export function useNearbySearch(mode: Mode) {
  const market = useMarketPanel()
  const companyId = useMarketState((state) => state.companyId)
  const config = useLoad(['market nearby', companyId], () => loadNearbySearchConfig(companyId), {
    keepOld: true,
  })
  const lists = useLoad(['market visit lists'], loadVisitLists)
  const action = useActionRunner()
  const announce = useToast('screen-reader')
  const [pendingText, setPendingText] = useState('')
  const form = useMarketState(({ nearby }) => nearby[mode])
  const { searchResponse } = form
  /** Number of completed searches. The panel scrolls to the results each time it increases. */
  const [searchCount, setSearchCount] = useState(0)
  const selection = useSelection<string>()
  const latestRequest = market.nearbyRequests[mode]
  const firstChoice = useRef<HTMLButtonElement>(null)

  const address = form.address ?? config.data?.company_address ?? ''
  const hasAddress = address.trim().length >= 3
  const changeSearchForm = (changes: Partial<NearbyForm>) =>
    market.changeNearbySearch(mode, changes)
  /**
   * Changes the search criteria. The results are then marked as outdated, and responses to pending
   * requests are ignored.
   */
  const changeSearchCriteria = (changes: Partial<NearbyForm>) => {
    latestRequest.invalidate()
    changeSearchForm({ ...changes, isChanged: true })
  }
  const selectStartingPoint = (start: StartingPoint) =>
    changeSearchCriteria({ start, address: start.label, choices: [] })
  /**
   * Selects a point on the map as the starting point of the search. Keeps the address that the user
   * has typed, because a point on the map has no address.
   */
  const selectStartingPointOnMap = (start: StartingPoint) =>
    changeSearchCriteria({ start, choices: [] })

  // If several locations match the typed address, focus the button for the first one. The buttons
  // are disabled during the request, so wait until it has ended.
  const hasToChoose = useRef(false)
  useEffect(() => {
    if (action.busy || !hasToChoose.current) return
    hasToChoose.current = false
    firstChoice.current?.focus()
  }, [action.busy])

  const runWithPendingText = (
    label: string,
    sendRequest: () => Promise<unknown>,
    record?: string,
  ) =>
    action.run('work', record, async () => {
      setPendingText(label)
      try {
        await sendRequest()
      } finally {
        setPendingText('')
      }
    })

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
    changeSearchForm({ choices })
    hasToChoose.current = true
    return null
  }

  const results = searchResponse?.results ?? []
  const selectedPlaces = results.filter(({ google_place_id }) => selection.has(google_place_id))
  return {
    mode,
    config,
    lists,
    action,
    pendingText,
    run: runWithPendingText,
    form,
    address,
    hasAddress,
    change: changeSearchForm,
    changeCriteria: changeSearchCriteria,
    selectStartingPoint,
    selectPointOnMap: selectStartingPointOnMap,
    firstChoice,
    isReady: isValidSearchRadius(form.miles) && (form.start !== null || hasAddress),
    searchResponse,
    searchCount,
    results,
    selectedPlaces,
    selection,

    changeAddress: (text: string) =>
      changeSearchCriteria({ address: text, start: null, choices: [] }),
    chooseDistance: (miles: string) =>
      changeSearchCriteria(
        miles === 'custom' ? { miles: '2', isCustom: true } : { miles, isCustom: false },
      ),
    selectArea(point: { lat: number; lng: number }, miles: number) {
      const text = String(miles)
      selectStartingPointOnMap({ ...point, label: 'Selected map area' })
      changeSearchCriteria({ miles: text, isCustom: !isPresetDistance(text) })
    },

    findLocation: () =>
      runWithPendingText('Finding the location…', async () => {
        const start = await findAndSelectStartingPoint()
        if (start) announce(`Found: ${start.label}`)
      }),
    search() {
      if (!isValidSearchRadius(form.miles)) return
      if (!form.start && form.choices.length > 0) return firstChoice.current?.focus()
      void runWithPendingText('Finding nearby businesses…', async () => {
        const start = form.start ?? (await findAndSelectStartingPoint())
        if (!start) return
        const isCurrent = latestRequest.start()
        const answer = await searchNearbyBusinesses(start, form.miles, form.types, mode)
        if (!isCurrent()) return
        selection.clear()
        changeSearchForm({ searchResponse: answer, isChanged: false })
        setSearchCount((count) => count + 1)
      })
    },
    suggestTypes: () =>
      runWithPendingText('Suggesting business types…', async () => {
        const isCurrent = latestRequest.start()
        const suggested = await loadSuggestedCategories(form.goal)
        if (isCurrent()) changeSearchForm({ suggested })
      }),
    saveAsResearch: (title: string, places: readonly Place[]) =>
      runWithPendingText('Saving selected businesses…', async () => {
        const from = market.store.getState()
        const { job_id } = await saveNearbyResults({
          results: places,
          query: searchResponse?.query ?? '',
          title,
          company_id: (await market.waitForCompanyId()) ?? undefined,
          mode,
        })
        void market.openNewList(job_id, from)
      }),
  }
}

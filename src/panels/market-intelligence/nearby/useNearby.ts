/*
 * Combines the input, requests and results of a nearby search for one `mode` into a single object
 * for the panel. The form values and the response live in the market state under that mode, while
 * the ticks, the progress text and the count of searches belong to this hook. A search first needs
 * a starting point: it takes the stored one or looks up the address, and stops if several
 * locations match. Looking up, suggesting and searching share one tracker, so a response is
 * dropped if something newer has started or the criteria have changed meanwhile.
 */
import { useEffect, useRef, useState } from 'react'
import { useAction, useLoad, useSelection } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import type { Mode } from '../requests.ts'
import { useMarket, useMarketPanel } from '../useMarket.ts'
import {
  isDistance,
  isPreset,
  loadConfig,
  loadVisitLists,
  locate,
  saveToResearch,
  searchNearby,
  suggestTypes,
  type NearbyForm,
  type Place,
  type StartingPoint,
} from './nearby.ts'

export type NearbyState = ReturnType<typeof useNearby>

/** State of a search around a place. Only one request runs at a time, and `doing` describes it. */
export function useNearby(mode: Mode) {
  const market = useMarketPanel()
  const companyId = useMarket((state) => state.companyId)
  const config = useLoad(['market nearby', companyId], () => loadConfig(companyId), {
    keepOld: true,
  })
  const lists = useLoad(['market visit lists'], loadVisitLists)
  const action = useAction()
  const say = useToast('screen-reader')
  const [doing, setDoing] = useState('')
  const typed = useMarket(({ nearby }) => nearby[mode])
  const { found } = typed
  /** Number of completed searches. Each one scrolls to its results. */
  const [answers, setAnswers] = useState(0)
  const ticks = useSelection<string>()
  const latest = market.nearbyAnswers[mode]
  const firstChoice = useRef<HTMLButtonElement>(null)

  // `??` keeps an address that the user has emptied: '' stays '' and doesn't fall back to the
  // company's address.
  const address = typed.address ?? config.data?.company_address ?? ''
  const hasAddress = address.trim().length >= 3
  const change = (part: Partial<NearbyForm>) => market.setNearby(mode, part)
  /** Changes search criteria: ignores pending responses and marks the results as outdated. */
  const refine = (part: Partial<NearbyForm>) => {
    latest.invalidate()
    change({ ...part, isChanged: true })
  }
  const begin = (start: StartingPoint) => refine({ start, address: start.label, choices: [] })
  /** A point on the map has no address, so keep the one that was typed. */
  const startAtPoint = (start: StartingPoint) => refine({ start, choices: [] })

  // The form is disabled during a request. Its buttons can only get the focus afterwards.
  const hasToChoose = useRef(false)
  // `findStart` sets the ref while the request is still running, so nothing happens until `busy`
  // changes back. Clearing the ref first keeps later requests from moving the focus again.
  useEffect(() => {
    if (action.busy || !hasToChoose.current) return
    hasToChoose.current = false
    firstChoice.current?.focus()
  }, [action.busy])

  // The label is cleared even if `work` throws, and the error still reaches `action.run`.
  const run = (label: string, work: () => Promise<unknown>, record?: string) =>
    action.run('work', record, async () => {
      setDoing(label)
      try {
        await work()
      } finally {
        setDoing('')
      }
    })

  /** Returns the starting point, or null if the user has to choose one. */
  async function findStart(): Promise<StartingPoint | null> {
    const isCurrent = latest.start()
    const choices = await locate(address.trim())
    if (!isCurrent()) return null
    if (choices.length === 0)
      throw new Error('No matching location found. Add a state or choose a point on the map.')
    const [only] = choices
    if (only && choices.length === 1) {
      begin(only)
      return only
    }
    // Uses `change` and not `refine`, because showing the choices doesn't alter the criteria, so
    // existing results don't become outdated.
    change({ choices })
    hasToChoose.current = true
    return null
  }

  const results = found?.results ?? []
  const chosen = results.filter(({ google_place_id }) => ticks.has(google_place_id))
  return {
    mode,
    config,
    lists,
    action,
    doing,
    run,
    typed,
    address,
    hasAddress,
    change,
    refine,
    begin,
    startAtPoint,
    firstChoice,
    isReady: isDistance(typed.miles) && (typed.start !== null || hasAddress),
    found,
    answers,
    results,
    chosen,
    ticks,

    typeAddress: (text: string) => refine({ address: text, start: null, choices: [] }),
    // Choosing 'custom' stores '2' as the distance, so `miles` holds a numeric text and never the
    // word itself.
    chooseDistance: (miles: string) =>
      refine(miles === 'custom' ? { miles: '2', isCustom: true } : { miles, isCustom: false }),
    takeArea(point: { lat: number; lng: number }, miles: number) {
      const text = String(miles)
      startAtPoint({ ...point, label: 'Selected map area' })
      refine({ miles: text, isCustom: !isPreset(text) })
    },

    findLocation: () =>
      run('Finding the location…', async () => {
        const start = await findStart()
        if (start) say(`Found: ${start.label}`)
      }),
    search() {
      if (!isDistance(typed.miles)) return
      if (!typed.start && typed.choices.length > 0) return firstChoice.current?.focus()
      void run('Finding nearby businesses…', async () => {
        // Uses the returned point, because `typed` still holds the values from the render in which
        // the search began.
        const start = typed.start ?? (await findStart())
        if (!start) return
        // Has to come after `findStart`, whose call to `begin` invalidates the tracker. A check
        // created earlier would already be outdated, and the response would be ignored.
        const isCurrent = latest.start()
        const answer = await searchNearby(start, typed.miles, typed.types, mode)
        if (!isCurrent()) return
        // The ticks refer to places of the previous response, so they are removed before the new
        // one is shown.
        ticks.clear()
        change({ found: answer, isChanged: false })
        setAnswers((count) => count + 1)
      })
    },
    suggest: () =>
      run('Suggesting business types…', async () => {
        const isCurrent = latest.start()
        const suggested = await suggestTypes(typed.goal)
        if (isCurrent()) change({ suggested })
      }),
    research: (title: string, places: readonly Place[]) =>
      run('Saving selected businesses…', async () => {
        // Read before the first `await`, so that it describes the panel as it was when saving
        // began.
        const from = market.store.getState()
        const { job_id } = await saveToResearch({
          results: places,
          query: found?.query ?? '',
          title,
          company_id: (await market.companyOfOrder()) ?? undefined,
          mode,
        })
        void market.openNewList(job_id, from)
      }),
  }
}

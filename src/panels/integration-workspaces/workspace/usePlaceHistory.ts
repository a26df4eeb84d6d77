import { useState } from 'react'
import type { Descriptor } from './records.ts'

/** A place of the external service, as far as it is known before its records have loaded. */
export interface KnownPlace {
  scope: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

/**
 * The history of the workspace's back button. `displayScope` loads and displays the place with this
 * scope.
 */
export function usePlaceHistory(displayScope: (scope: string) => void) {
  const [previousPlaces, setPreviousPlaces] = useState<readonly KnownPlace[]>([])
  const [lastOpenedPlace, setLastOpenedPlace] = useState<KnownPlace | null>(null)

  function displayPlace(newPlace: KnownPlace) {
    setLastOpenedPlace(newPlace)
    displayScope(newPlace.scope)
  }

  const previousPlace = previousPlaces.at(-1)
  return {
    /**
     * The place that was last displayed by `openPlace` or `goBack`. Its descriptor and name are
     * used while its records load, so that the tabs and the name don't change twice.
     */
    lastOpenedPlace,
    /** Displays a place, and adds the current one to the history. */
    openPlace(newPlace: KnownPlace, currentPlace: KnownPlace) {
      setPreviousPlaces([...previousPlaces, currentPlace])
      displayPlace(newPlace)
    },
    /** Undefined if there is no previous place. */
    goBack:
      previousPlace &&
      (() => {
        setPreviousPlaces(previousPlaces.slice(0, -1))
        displayPlace(previousPlace)
      }),
    clear: () => setPreviousPlaces([]),
  }
}

import { useState } from 'react'
import type { Descriptor } from './records.ts'

/** A place of the external service, as far as it is known before its records have loaded. */
export interface KnownPlace {
  scope: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

/** The history of the workspace's back button. `openScope` displays the place with this scope. */
export function usePlaceHistory(openScope: (scope: string) => void) {
  const [previousPlaces, setPreviousPlaces] = useState<readonly KnownPlace[]>([])
  const [openingPlace, setOpeningPlace] = useState<KnownPlace | null>(null)

  function showPlace(newPlace: KnownPlace) {
    setOpeningPlace(newPlace)
    openScope(newPlace.scope)
  }

  const previousPlace = previousPlaces.at(-1)
  return {
    /**
     * The place that was opened last. Its descriptor and name are displayed while its records load,
     * so that the tabs and the name don't change twice.
     */
    openingPlace,
    openPlace(newPlace: KnownPlace, currentPlace: KnownPlace) {
      setPreviousPlaces([...previousPlaces, currentPlace])
      showPlace(newPlace)
    },
    /** Undefined if there is no previous place. */
    goBack:
      previousPlace &&
      (() => {
        setPreviousPlaces(previousPlaces.slice(0, -1))
        showPlace(previousPlace)
      }),
    clear: () => setPreviousPlaces([]),
  }
}

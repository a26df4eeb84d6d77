import { useRef } from 'react'
import { usePoll, type Loaded } from '../../../kit/data/index.ts'
import { loadServiceRequest, type ServiceRequest } from '../requests.ts'

/**
 * Checks regularly whether someone else has replied while a form is open. The user's input is kept,
 * even if the request was deleted.
 */
export function useCheckForChangesByOthers(
  id: ServiceRequest['id'],
  requestLoad: Loaded<ServiceRequest>,
  isFormOpen: boolean,
) {
  /** Number of the user's own changes. */
  const changeCount = useRef(0)

  async function loadChangesByOthers(signal: AbortSignal) {
    const changeCountBefore = changeCount.current
    const displayedRequest = await requestLoad.waitForData()
    const loadedRequest = await loadServiceRequest(id, signal)
    // The loaded version may be outdated. Ignore it if the user has changed the request since the
    // check started, even if that isn't displayed yet, or if the displayed version was replaced.
    if (changeCount.current !== changeCountBefore) return
    requestLoad.setData((current) => (current === displayedRequest ? loadedRequest : current))
  }
  usePoll(loadChangesByOthers, { everyMs: 15_000, firstRun: 'now', enabled: isFormOpen })

  return {
    /** Call this after a change by the user, before sending any other request. */
    ignorePendingCheck() {
      changeCount.current++
    },
  }
}

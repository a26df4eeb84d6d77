import { useState } from 'react'
import { useLoadRecord } from '../../../kit/data/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { WorkspaceRequests } from '../workspace/requests.ts'
import { PRACTICES, readLiveResult, type Lookup, type PracticeProvider } from './practice.ts'

export type LiveRecords = ReturnType<typeof useLiveRecords>

/**
 * HTTP statuses that mean that the user has lost access, or that the external service is no longer
 * connected (409). The records are then hidden.
 */
const LOST_STATUSES = [401, 403, 409]

/**
 * The selected view of a practice, and the records that the user has looked up in it. They are
 * loaded from the external service, because our service doesn't store them.
 */
export function useLiveRecords(provider: PracticeProvider, requests: WorkspaceRequests) {
  const { views } = PRACTICES[provider]
  const [view, setView] = useState<string>(views[0])
  const [dates, setDates] = useState({ start_date: '', end_date: '' })
  const [activeLookup, setActiveLookup] = useState<Lookup | null>(null)
  const load = useLoadRecord(
    ['practice records', provider, activeLookup],
    (signal) => requests.loadLiveRecords(activeLookup ?? {}, readLiveResult, signal),
    { enabled: activeLookup !== null, lostStatuses: LOST_STATUSES },
  )
  // The user opens the treatment plans of a patient in the list. They only have a tab while they are
  // open, so they aren't one of the `views`.
  const hasOpenTreatmentPlans = view === 'treatment'
  return {
    view,
    hasOpenTreatmentPlans,
    /** The views that have a tab. */
    visibleViews: hasOpenTreatmentPlans ? [...views, view] : views,
    /** The date range in the search form. It applies to all views. */
    dates,
    setDates,
    /** Null until the user has looked up records in this view. */
    activeLookup,
    load,
    /** Looks up records. This may also open another view, such as a patient's treatment plans. */
    startLookup(newLookup: Lookup) {
      const nextLookup = removeEmptyFields(newLookup)
      setView(nextLookup.view)
      // Searching again with the same input reloads the records.
      if (sameJsonContent(nextLookup, activeLookup)) void load.reload()
      else setActiveLookup(nextLookup)
    },
    /** Opens a view without looking up its records. */
    openView(newView: string) {
      if (newView === view) return
      setView(newView)
      setActiveLookup(null)
    },
    clear: () => setActiveLookup(null),
  }
}

const removeEmptyFields = ({ view, ...fields }: Lookup): Lookup => ({
  view,
  ...Object.fromEntries(Object.entries(fields).filter(([, value]) => value)),
})

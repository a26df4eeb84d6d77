import type { StoreApi } from 'zustand/vanilla'
import { emitAppEvent, onAppEvent } from '../../lib/events.ts'
import { createHttpClient, subscribeToWriteRequests } from '../../lib/http.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import {
  createDashboardUpdateScheduler,
  type DashboardUpdateScheduler,
} from './createDashboardUpdateScheduler.ts'
import type { DashboardState } from './createDashboardStore.ts'
import { mergeSections, omitPreferenceSections } from './dashboardResponses.ts'
import { getDashboardErrorMessage } from './getDashboardErrorMessage.ts'
import type { RawSections } from './records.ts'
import { getDashboardSectionsForResources } from './sections.ts'

export type DashboardUpdater = ReturnType<typeof startDashboardUpdates>

const requestDashboard = createHttpClient({ fallbackMessage: 'The dashboard could not be read.' })

/**
 * Requests that change data, but don't require a refresh of the dashboard: its own requests return
 * their result, and reports about the app itself don't affect it.
 */
const IGNORED_WRITES = /^\/api\/(dashboard|workspace\/visit|panel-observations|client-error)/

/** Loads the dashboard's sections and keeps them up to date until it is stopped. */
export function startDashboardUpdates({ getState, setState }: StoreApi<DashboardState>) {
  function startScheduler(): DashboardUpdateScheduler {
    const newScheduler = createDashboardUpdateScheduler({
      request: requestCurrentSections,
      apply: storeSections,
      clear: () => setState({ sections: null, isLoading: true }),
      onError: (error) =>
        setState({
          error: getDashboardErrorMessage(error),
          isLoading: false,
          now: getServiceTime(),
        }),
      onChecked() {
        setState({ now: getServiceTime(), error: null })
        emitAppEvent('quorvin:dashboard-checked')
      },
    })
    newScheduler.setOnScreen(getState().isOnScreen)
    void newScheduler.loadSectionsNow()
    return newScheduler
  }

  async function requestCurrentSections(path: string, signal: AbortSignal) {
    const { saveCount } = getState()
    const response = await requestDashboard(path, { signal, cache: 'no-store' })
    // If the user has saved preferences during the request, the response may contain the old ones.
    const hasSavedPreferences = getState().saveCount !== saveCount
    return hasSavedPreferences ? omitPreferenceSections(response) : response
  }

  function storeSections(response: RawSections, isFull: boolean) {
    const sections = mergeSections(getState().sections ?? {}, response, isFull)
    setState({ sections, error: null, isLoading: false })
    emitAppEvent('quorvin:dashboard-sections-updated', { sections: Object.keys(response) })
  }

  /** Loads the dashboard again if it is empty because loading failed or access was denied. */
  function retryIfFailed() {
    const { sections, error } = getState()
    if (sections || !error) return
    setState({ isLoading: true })
    // A scheduler that was denied access stays stopped. The user may have signed in again since, so
    // start a new one.
    if (scheduler.isStopped()) scheduler = startScheduler()
    else void scheduler.loadSectionsNow()
  }

  /** Unlike `retryIfFailed`, this also updates a dashboard that already shows data. */
  function updateAfterUserReturned() {
    const { error, isLoading } = getState()
    // If the last update failed, the next automatic attempt can be minutes away.
    if (error && !isLoading) void scheduler.loadSectionsNow()
    else scheduler.startOverdueUpdate()
  }

  async function reloadAfterPreferencesChanged() {
    // A running update may have requested the old preferences.
    await scheduler.waitUntilIdle()
    // Reload even if the dashboard isn't on screen: the preferences determine which start page is
    // displayed.
    await scheduler.loadSectionsNow()
  }

  let scheduler = startScheduler()
  const cleanups = [
    // The dashboard may show what the user has just changed in a panel next to it.
    subscribeToWriteRequests((path) => {
      if (!IGNORED_WRITES.test(path)) scheduler.loadChangedSectionsSoon()
    }),
    onAppEvent('quorvin:resource-changed', ({ targets }) =>
      // An event without resources reloads all sections.
      scheduler.loadSectionsSoon(
        getDashboardSectionsForResources(Array.isArray(targets) ? targets : []),
      ),
    ),
    onAppEvent('quorvin:email-preferences-updated', () => scheduler.loadSectionsSoon()),
    onAppEvent('quorvin:email-triage-updated', () => scheduler.loadSectionsSoon(['email'])),
    onAppEvent('quorvin:web-research-updated', () =>
      scheduler.loadSectionsSoon(['background_research']),
    ),
    onAppEvent('quorvin:dashboard-preferences-updated', () => void reloadAfterPreferencesChanged()),
    onAppEvent('quorvin:mobile-resumed', retryIfFailed),
    onAppEvent('quorvin:user-returned', updateAfterUserReturned),
    () => scheduler.stop(),
  ]
  return {
    retryIfFailed,
    updateVisibility: () => scheduler.setOnScreen(getState().isOnScreen),
    loadSectionsNow: (names?: readonly string[]) => scheduler.loadSectionsNow(names),
    stop: () => cleanups.forEach((stop) => stop()),
  }
}

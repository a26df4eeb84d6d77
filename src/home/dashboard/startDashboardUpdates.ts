import type { StoreApi } from 'zustand/vanilla'
import { emitAppEvent, onAppEvent } from '../../lib/events.ts'
import { createHttpClient, subscribeToWriteRequests } from '../../lib/http.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import {
  createDashboardUpdateScheduler,
  type DashboardUpdateScheduler,
} from './createDashboardUpdateScheduler.ts'
import type { DashboardState } from './createDashboardStore.ts'
import { mergeSections, omitOutdatedPreferences } from './dashboardResponses.ts'
import { getDashboardErrorMessage } from './getDashboardErrorMessage.ts'
import type { RawSections } from './records.ts'
import { getDashboardSectionsForResources } from './sections.ts'

export type DashboardUpdater = ReturnType<typeof startDashboardUpdates>

const requestDashboard = createHttpClient({ fallback: 'The dashboard could not be read.' })

/**
 * Requests that change data, but don't require a refresh of the dashboard: its own requests return
 * their result, and reports about the app itself don't affect it.
 */
const IGNORED_WRITES = /^\/api\/(dashboard|workspace\/visit|panel-observations|client-error)/

/** Loads the dashboard's sections and keeps them up to date until it is stopped. */
export function startDashboardUpdates({ getState, setState }: StoreApi<DashboardState>) {
  let scheduler = startScheduler()

  function startScheduler(): DashboardUpdateScheduler {
    const newScheduler = createDashboardUpdateScheduler({
      async request(path, signal) {
        const { saveCount } = getState()
        const response = await requestDashboard(path, { signal, cache: 'no-store' })
        const hasSavedPreferences = getState().saveCount !== saveCount
        return hasSavedPreferences ? omitOutdatedPreferences(response) : response
      },
      apply: storeDashboardResponse,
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
    void newScheduler.refresh()
    return newScheduler
  }

  function storeDashboardResponse(response: RawSections, isFull: boolean) {
    const sections = mergeSections(getState().sections ?? {}, response, isFull)
    setState({ sections, error: null, isLoading: false })
    emitAppEvent('quorvin:dashboard-sections-updated', { sections: Object.keys(response) })
  }

  /**
   * Loads the dashboard again if the first attempt has failed. Also does this after access was
   * denied, because the user may have signed in again.
   */
  const retryFailedDashboardLoad = () => {
    const { sections, error } = getState()
    if (sections || !error) return
    setState({ isLoading: true })
    if (scheduler.isStopped()) scheduler = startScheduler()
    else void scheduler.refresh()
  }

  // The scheduler has three ways to update the dashboard. `checkSoon` loads the sections that have
  // changed. `loadSoon` also loads the given sections, or all if none are given. `refresh` does the
  // same immediately.
  const cleanups = [
    // Check for updates when the user has changed something in a panel next to the dashboard,
    // because the dashboard may show the same data.
    subscribeToWriteRequests((path) => {
      if (!IGNORED_WRITES.test(path)) scheduler.checkSoon()
    }),
    onAppEvent('quorvin:resource-changed', ({ targets }) =>
      // An event without resources reloads all sections.
      scheduler.loadSoon(getDashboardSectionsForResources(Array.isArray(targets) ? targets : [])),
    ),
    onAppEvent('quorvin:email-preferences-updated', () => scheduler.loadSoon()),
    onAppEvent('quorvin:email-triage-updated', () => scheduler.loadSoon(['email'])),
    onAppEvent('quorvin:web-research-updated', () => scheduler.loadSoon(['background_research'])),
    // Refresh even if the dashboard isn't on screen: the preferences determine which start page is
    // displayed. First wait for a running update, because it may have requested the old ones.
    onAppEvent('quorvin:dashboard-preferences-updated', () => {
      void scheduler.waitUntilIdle().then(() => scheduler.refresh())
    }),
    onAppEvent('quorvin:mobile-resumed', retryFailedDashboardLoad),
    // If the last update failed, refresh as soon as the user returns, because the next automatic
    // attempt can be minutes away.
    onAppEvent('quorvin:user-returned', () => {
      const { error, isLoading } = getState()
      if (error && !isLoading) void scheduler.refresh()
      // Otherwise, only start an update that is overdue.
      else scheduler.resume()
    }),
    () => scheduler.stop(),
  ]
  return {
    retryAfterFailure: retryFailedDashboardLoad,
    updateVisibility: () => scheduler.setOnScreen(getState().isOnScreen),
    refresh: (names?: readonly string[]) => scheduler.refresh(names),
    stop: () => cleanups.forEach((stop) => stop()),
  }
}

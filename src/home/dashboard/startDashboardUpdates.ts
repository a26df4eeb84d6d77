import type { StoreApi } from 'zustand/vanilla'
import { emitAppEvent, onAppEvent } from '../../lib/events.ts'
import { createHttpClient, subscribeToWriteRequests, RequestError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { getServiceTime } from '../../lib/serviceClock.ts'
import {
  createDashboardUpdateScheduler,
  type DashboardUpdateScheduler,
} from './createDashboardUpdateScheduler.ts'
import type { DashboardState } from './createDashboardStore.ts'
import type { RawSections } from './records.ts'
import { getDashboardSectionsForResources } from './sections.ts'

export type DashboardUpdater = ReturnType<typeof startDashboardUpdates>

const request = createHttpClient({ fallback: 'The dashboard could not be read.' })

/**
 * Sections that depend on the user's preferences. If the preferences are saved during a request,
 * these sections of its response are outdated.
 */
const PREFERENCE_SECTIONS = ['preferences', 'calendar'] as const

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
        const response = await request(path, { signal, cache: 'no-store' })
        if (getState().saveCount !== saveCount)
          for (const name of PREFERENCE_SECTIONS) delete response[name]
        return response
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
    const loadedSections = getState().sections
    const newEntries = Object.entries(response).map(([name, section]) => {
      const loadedSection = loadedSections?.[name as keyof RawSections]
      // Keep the old object if its content is the same, so that only changed sections re-render.
      return [name, sameJsonContent(loadedSection, section) ? loadedSection : section]
    })
    // A full response replaces all sections. However, the ones that depend on the preferences may
    // have been removed from it as outdated, so keep them until new ones have loaded.
    const keptEntries = isFull
      ? PREFERENCE_SECTIONS.map((name) => [name, loadedSections?.[name]])
      : Object.entries(loadedSections ?? {})
    setState({
      sections: Object.fromEntries([...keptEntries, ...newEntries]) as RawSections,
      error: null,
      isLoading: false,
    })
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

  const cleanups = [
    // Check for updates when the user has changed something in a panel next to the dashboard,
    // because the dashboard may show the same data.
    subscribeToWriteRequests((path) => {
      if (!IGNORED_WRITES.test(path)) scheduler.checkSoon()
    }),
    onAppEvent('quorvin:resource-changed', ({ targets }) =>
      scheduler.markChanged(
        getDashboardSectionsForResources(Array.isArray(targets) ? targets : []),
      ),
    ),
    onAppEvent('quorvin:email-preferences-updated', () => scheduler.markChanged()),
    onAppEvent('quorvin:email-triage-updated', () => scheduler.markChanged(['email'])),
    onAppEvent('quorvin:web-research-updated', () =>
      scheduler.markChanged(['background_research']),
    ),
    // Refresh even if the dashboard isn't on screen: the preferences determine which start page is
    // displayed.
    onAppEvent('quorvin:dashboard-preferences-updated', () => {
      void scheduler.waitUntilIdle().then(() => scheduler.refresh())
    }),
    onAppEvent('quorvin:mobile-resumed', retryFailedDashboardLoad),
    // If the last update failed, refresh as soon as the user returns, because the next automatic
    // attempt can be minutes away.
    onAppEvent('quorvin:user-returned', () => {
      const { error, isLoading } = getState()
      if (error && !isLoading) void scheduler.refresh()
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

const ERROR_MESSAGES: Readonly<Record<number, string>> = {
  401: 'Your session has expired. Sign in again to load the dashboard.',
  403: 'Dashboard access is unavailable. Check your account access before reloading.',
}

function getDashboardErrorMessage(error: unknown): string {
  if (error instanceof RequestError && error.kind === 'otherUser') return error.message
  const status = error instanceof RequestError ? error.status : 0
  return (
    ERROR_MESSAGES[status === 419 ? 401 : status] ??
    'Dashboard refresh is temporarily unavailable. Quorvin will retry automatically.'
  )
}

import type { StoreApi } from 'zustand/vanilla'
import { omitFields, pickFields } from '../../kit/data/changedFields.ts'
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
        return hasSavedPreferences ? omitFields(response, PREFERENCE_SECTIONS) : response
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

  // The scheduler's `checkSoon` asks the service which sections have changed. `markChanged` loads the
  // given sections, or all of them, a moment later. `refresh` loads them immediately.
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

/**
 * Sections that depend on the user's preferences. If the preferences are saved during a request,
 * these sections are outdated in its response, so they are removed from it.
 */
const PREFERENCE_SECTIONS = ['preferences', 'calendar'] as const

/**
 * Adds the sections of a response to the loaded ones. A full response replaces all sections, except
 * those that were removed from it as outdated.
 */
function mergeSections(loaded: RawSections, response: RawSections, isFull: boolean): RawSections {
  const keptSections = isFull ? pickFields(loaded, PREFERENCE_SECTIONS) : loaded
  const newEntries = Object.entries(response).map(([name, section]) => {
    const loadedSection = loaded[name as keyof RawSections]
    // Keep the old object if its content is the same, so that only changed sections re-render.
    return [name, sameJsonContent(loadedSection, section) ? loadedSection : section]
  })
  return { ...keptSections, ...Object.fromEntries(newEntries) }
}

const SESSION_EXPIRED = 'Your session has expired. Sign in again to load the dashboard.'

const ERROR_MESSAGES: Readonly<Record<number, string>> = {
  401: SESSION_EXPIRED,
  403: 'Dashboard access is unavailable. Check your account access before reloading.',
  // The session's CSRF token has expired.
  419: SESSION_EXPIRED,
}

function getDashboardErrorMessage(error: unknown): string {
  if (error instanceof RequestError && error.kind === 'otherUser') return error.message
  const status = error instanceof RequestError ? error.status : 0
  return (
    ERROR_MESSAGES[status] ??
    'Dashboard refresh is temporarily unavailable. Quorvin will retry automatically.'
  )
}

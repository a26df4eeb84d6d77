import { createStore } from 'zustand/vanilla'
import { createHttpClient } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Dashboard } from '../createDashboardStore.ts'
import { optional } from '../../../lib/read.ts'
import {
  readCalendarSource,
  readCalendarView,
  getDashboardSection,
  type CalendarSource,
  type CalendarView,
} from '../records.ts'
import { saveDashboardPreferences } from '../requests.ts'

interface CalendarState extends CalendarView {
  selectedSource: CalendarSource | null
  isLoading: boolean
  /**
   * Message if the selected calendar couldn't be saved as a preference, otherwise null. Its events
   * are shown anyway.
   */
  warning: string | null
}

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Calendar could not refresh.',
  unreachable: 'Calendar could not refresh.',
  isSuccess: ({ error }) => !error,
})

/**
 * Timeout for loading events. It's long, because the service may have to request them from the
 * calendar's provider first.
 */
const READ_TIMEOUT_MS = 60_000

const NOT_LOADED = 'That calendar could not be loaded. No alternate source was used.'
const NOT_SAVED = 'The Dashboard could not remember this calendar selection.'

/**
 * Store for the selected calendar and its events. It starts with the data that the dashboard has
 * already loaded.
 */
export function createCalendarStore(dashboard: Dashboard) {
  const getCalendarSection = () => getDashboardSection(dashboard.getState().sections, 'calendar')
  const createStateFromDashboard = (): CalendarState => {
    const { selected_source: selectedSource, events, snapshot, error } = getCalendarSection()
    return { selectedSource, events, snapshot, error, isLoading: false, warning: null }
  }
  const { getState, setState, subscribe } = createStore(createStateFromDashboard)
  const loadRequests = createLatestRequestTracker()

  async function reloadSelectedCalendar(fresh: 0 | 1) {
    const { selectedSource, isLoading } = getState()
    if (!selectedSource || isLoading) return
    const isLatestRequest = loadRequests.start()
    setState({ isLoading: true })
    try {
      const loadedCalendar = await loadCalendar(selectedSource, fresh)
      if (!isLatestRequest()) return
      setState(loadedCalendar)
      finishLoading()
    } catch (failure) {
      if (isLatestRequest()) setState({ error: getErrorMessage(failure), isLoading: false })
    }
  }

  /** Shows another calendar and saves the selection. */
  async function selectSource(key: string) {
    const source = getCalendarSection().sources.find((it) => it.key === key) ?? null
    const isLatestRequest = loadRequests.start()
    const setStateIfLatest = (changes: Partial<CalendarState>) => {
      if (isLatestRequest()) setState(changes)
    }
    setState({ selectedSource: source, events: [], snapshot: null, error: null, warning: null })
    if (!source) return

    setState({ isLoading: true })
    await Promise.all([
      saveDashboardPreferences(dashboard, { calendar_source_key: key }).catch(() =>
        setStateIfLatest({ warning: NOT_SAVED }),
      ),
      loadCalendar(source)
        .catch(() => ({ events: [], error: NOT_LOADED }))
        .then(setStateIfLatest),
    ])
    if (isLatestRequest()) finishLoading()
  }

  function finishLoading() {
    // If the selection couldn't be saved, the dashboard keeps the calendar that the service knows.
    if (!getState().warning) copyEventsToDashboard()
    // Reset this last, because `subscribeToDashboard` has to ignore the change that this copy causes.
    setState({ isLoading: false })
  }

  /**
   * Copies the events to the dashboard's store, because this calendar store is recreated from it
   * when the dashboard is remounted.
   */
  function copyEventsToDashboard() {
    const { selectedSource: selected_source, events, snapshot, error } = getState()
    dashboard.setSection('calendar', {
      ...getCalendarSection(),
      selected_source,
      events,
      snapshot,
      error,
    })
  }

  /**
   * `fresh` is 1 to get new events from the calendar's provider, and 0 to get those that the
   * service has stored. By default, the service decides.
   */
  async function loadCalendar(source: CalendarSource, fresh?: 0 | 1) {
    const { calendar_horizon_weeks: weeks } = getDashboardSection(
      dashboard.getState().sections,
      'preferences',
    )
    const response = await request('/api/dashboard/calendar', {
      query: { source: source.key, weeks, fresh },
      // Disable caching. Otherwise, browsers delay a request while an identical one is pending, for
      // example from an earlier selection of the same calendar.
      cache: 'no-store',
      timeoutMs: READ_TIMEOUT_MS,
    })
    const { events, snapshot } = readCalendarView(response)
    return {
      selectedSource: optional(readCalendarSource)(response['source']) ?? source,
      events,
      snapshot,
      error: null,
    }
  }

  return {
    getState,
    subscribe,
    /**
     * Updates the calendar when the dashboard's data changes. Returns a function that stops this.
     */
    subscribeToDashboard() {
      let previousSection = getCalendarSection()
      const unsubscribe = dashboard.subscribe(() => {
        if (getCalendarSection() === previousSection) return
        previousSection = getCalendarSection()
        // While a calendar request is pending, ignore the dashboard's data: the response will be
        // newer.
        if (!getState().isLoading) setState(createStateFromDashboard())
      })
      return () => {
        unsubscribe()
        loadRequests.invalidate()
      }
    },
    /** Reloads the events that the service has stored. */
    reload: () => reloadSelectedCalendar(0),
    /** Reloads the events after the service has requested them from the calendar's provider. */
    syncNow: () => reloadSelectedCalendar(1),
    selectSource,
  }
}

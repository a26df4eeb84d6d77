import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Dashboard } from '../createDashboardStore.ts'
import { getDashboardSection, type CalendarSource, type CalendarView } from '../records.ts'
import { saveDashboardPreferences } from '../requests.ts'
import { loadCalendar } from './loadCalendar.ts'

interface CalendarState extends CalendarView {
  selectedSource: CalendarSource | null
  isLoading: boolean
  /**
   * Message if the selected calendar couldn't be saved as a preference, otherwise null. Its events
   * are shown anyway.
   */
  warning: string | null
}

const NOT_LOADED = 'That calendar could not be loaded. No alternate source was used.'
const NOT_SAVED = 'The Dashboard could not remember this calendar selection.'

/**
 * Store for the selected calendar and its events. It starts with the data that the dashboard has
 * already loaded.
 */
export function createCalendarStore(dashboard: Dashboard) {
  const getCalendarSection = () => getDashboardSection(dashboard.getState().sections, 'calendar')
  const getWeeks = () =>
    getDashboardSection(dashboard.getState().sections, 'preferences').calendar_horizon_weeks
  const createStateFromDashboard = (): CalendarState => {
    const { selected_source: selectedSource, events, snapshot, error } = getCalendarSection()
    return { selectedSource, events, snapshot, error, isLoading: false, warning: null }
  }
  const { getState, setState, subscribe } = createStore(createStateFromDashboard)
  const loadRequests = createLatestRequestTracker()

  async function reloadSelectedCalendar({ fresh }: { fresh: 0 | 1 }) {
    const { selectedSource, isLoading } = getState()
    if (!selectedSource || isLoading) return
    const isLatestRequest = loadRequests.start()
    setState({ isLoading: true })
    try {
      const loadedCalendar = await loadCalendar(selectedSource, { weeks: getWeeks(), fresh })
      if (!isLatestRequest()) return
      setState({ ...loadedCalendar, isLoading: false })
      copyEventsToDashboard()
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
      loadCalendar(source, { weeks: getWeeks() })
        .catch(() => ({ events: [], error: NOT_LOADED }))
        .then(setStateIfLatest),
    ])
    if (!isLatestRequest()) return
    setState({ isLoading: false })
    copyEventsToDashboard()
  }

  /**
   * Copies the events to the dashboard's store, because this calendar store is recreated from it
   * when the dashboard is remounted.
   */
  function copyEventsToDashboard() {
    const { selectedSource: selected_source, events, snapshot, error, warning } = getState()
    const isSelectionSaved = warning === null
    // If it couldn't be saved, the dashboard keeps the calendar that the service knows.
    if (!isSelectionSaved) return
    dashboard.setSection('calendar', {
      ...getCalendarSection(),
      selected_source,
      events,
      snapshot,
      error,
    })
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
    reload: () => reloadSelectedCalendar({ fresh: 0 }),
    /** Reloads the events after the service has requested them from the calendar's provider. */
    syncNow: () => reloadSelectedCalendar({ fresh: 1 }),
    selectSource,
  }
}

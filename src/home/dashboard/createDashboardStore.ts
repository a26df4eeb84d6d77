import { createStore } from 'zustand/vanilla'
import { getServiceTime } from '../../lib/serviceClock.ts'
import type { DashboardUpdater } from './startDashboardUpdates.ts'
import type { SectionName, Sections, RawSections } from './records.ts'

export interface DashboardState {
  /**
   * The dashboard's data as sent by the service: read it with `useDashboardSection`. Null if there
   * is nothing to show.
   */
  sections: RawSections | null
  isLoading: boolean
  error: string | null
  /** Time of the last update. Relative times such as "5 minutes ago" are calculated from it. */
  now: number
  isOnScreen: boolean
  /**
   * Number of times the preferences were saved. If it changes during a request, the preferences in
   * the response are outdated.
   */
  saveCount: number
}

export type Dashboard = ReturnType<typeof createDashboardStore>

/**
 * Store for the dashboard's data. The code that loads and updates the data is imported later, to
 * keep the first page load small.
 */
export function createDashboardStore() {
  const store = createStore<DashboardState>(() => ({
    sections: null,
    isLoading: true,
    error: null,
    now: getServiceTime(),
    isOnScreen: false,
    saveCount: 0,
  }))
  let updater: DashboardUpdater | null = null
  let isStarted = false

  async function loadAndStartDashboardUpdates() {
    store.setState({ isLoading: true })
    const updaterModule = await import('./startDashboardUpdates.ts').catch(() => null)
    if (!updaterModule) return store.setState({ isLoading: false })
    // During the import, the dashboard may have been stopped, or another call may have started it.
    if (isStarted) updater ??= updaterModule.startDashboardUpdates(store)
  }

  return {
    ...store,
    start() {
      isStarted = true
      void loadAndStartDashboardUpdates()
      return () => {
        isStarted = false
        updater?.stop()
        updater = null
      }
    },
    /**
     * Call this when the start page opens. Loads the dashboard again if loading has failed or
     * access was denied.
     */
    retryIfFailed() {
      if (updater) updater.retryIfFailed()
      else if (isStarted) void loadAndStartDashboardUpdates()
    },
    setOnScreen(isOnScreen: boolean) {
      store.setState({ isOnScreen })
      updater?.updateVisibility()
    },
    /**
     * Replaces a section of the dashboard's data with a newer version. Does nothing before the
     * dashboard has loaded.
     */
    setSection<Name extends SectionName>(name: Name, section: Sections[Name]) {
      store.setState(({ sections }) => ({
        now: getServiceTime(),
        sections: sections && { ...sections, [name]: section },
      }))
    },
    /** Loads the given sections, or all of them, immediately. Failures are stored in `error`. */
    refresh: async (names?: readonly string[]): Promise<void> => updater?.loadSectionsNow(names),
  }
}

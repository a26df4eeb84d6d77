import { createStore } from 'zustand/vanilla'
import { getServiceTime } from '../../lib/serviceClock.ts'
import type { DashboardUpdater } from './startUpdater.ts'
import type { SectionName, Sections, RawSections } from './records.ts'

export interface DashboardState {
  /** Raw data from the service: read it with `useSection`. Null if there is nothing to show. */
  sections: RawSections | null
  isLoading: boolean
  error: string | null
  /** Time of the last response. Relative times such as "5 minutes ago" refer to it. */
  now: number
  isOnScreen: boolean
  /**
   * How often the preferences were saved. Requests that began before the last save return outdated
   * ones.
   */
  saveCount: number
}

export type Dashboard = ReturnType<typeof createDashboard>

/** State of the dashboard. The code that keeps it up to date is loaded after the page. */
export function createDashboard() {
  const store = createStore<DashboardState>(() => ({
    sections: null,
    isLoading: true,
    error: null,
    now: getServiceTime(),
    isOnScreen: false,
    saveCount: 0,
  }))
  let updater: DashboardUpdater | null = null
  let isRunning = false

  async function loadUpdater() {
    store.setState({ isLoading: true })
    const updaterModule = await import('./startUpdater.ts').catch(() => null)
    if (!updaterModule) store.setState({ isLoading: false })
    else if (isRunning) updater ??= updaterModule.startUpdater(store)
  }

  return {
    ...store,
    start() {
      isRunning = true
      void loadUpdater()
      return () => {
        isRunning = false
        updater?.stop()
        updater = null
      }
    },
    /** Called when the start page opens again. Retries what was denied or has failed. */
    retryIfFailed() {
      if (updater) updater.retryAfterFailure()
      else if (isRunning) void loadUpdater()
    },
    setOnScreen(isOnScreen: boolean) {
      store.setState({ isOnScreen })
      updater?.updateVisibility()
    },
    /** Replaces a section with newer data, unless all sections have been removed. */
    setSection<Name extends SectionName>(name: Name, section: Sections[Name]) {
      store.setState(({ sections }) => ({
        now: getServiceTime(),
        sections: sections && { ...sections, [name]: section },
      }))
    },
    /** Loads the given sections, or all of them, immediately. Failures are stored in `error`. */
    refresh: async (names?: readonly string[]): Promise<void> => updater?.refresh(names),
  }
}

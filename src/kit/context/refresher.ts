import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import { refreshAdapters } from './refreshAdapters.ts'
import type { ScrollTracker } from './trackScrollPositions.ts'

export interface Notices {
  /** Whether new data is available, but isn't loaded until the user has finished an edit. */
  stale: boolean
  /** Resources that the last refresh couldn't load. */
  failed: readonly string[]
}

export interface RefreshedPanel {
  /** One for each component of the panel that displays data. It contains how to reload that data. */
  adapters(): readonly Adapter[]
  showNotices(notices: Partial<Notices>): void
  trackScroll(): ScrollTracker
  /** Called after a refresh, once nothing is loading anymore. */
  onSettled(): void
}

/** What a refresh has to reload. */
interface Refresh {
  /** The resources that have changed. */
  resources: Set<string>
  /** Whether some of them were changed elsewhere, and not by this panel. */
  hasOutsideChanges: boolean
  /** Whether the panel has to reload because the user has returned to the page. */
  isReturn: boolean
}

/**
 * Reloads the data of an open panel after it has changed. Waits until the panel is neither loading
 * nor being edited, and never runs two refreshes at once. When the user returns to the page, the
 * parts of the panel whose adapter has `reloadOnPageReturn` reload too, without a notice about new
 * data.
 *
 * A refresh is dropped if its data can't be displayed, for example because the user has started
 * typing or opened another view. It is then repeated.
 */
export function createPanelRefresher(panel: RefreshedPanel) {
  /** Collects what has to be reloaded until the next refresh starts. */
  let pendingRefresh = createEmptyRefresh()
  let isRunning = false
  let isClosed = false
  /**
   * Whether a dropped refresh was repeated since resources have last changed, or the user has last
   * returned to the page.
   */
  let hasRepeatedRefresh = false

  const hasPendingRefresh = () => pendingRefresh.resources.size > 0 || pendingRefresh.isReturn

  // The adapters of a panel report one after the other, in the same task, whether they are loading
  // or being edited. Wait for a microtask, so that all of them have reported.
  const runPendingRefreshSoon = () => {
    if (hasPendingRefresh()) queueMicrotask(runPendingRefresh)
  }

  /**
   * Starts the pending refresh if there is one and the panel is ready for it. Returns whether it has
   * started.
   */
  function runPendingRefresh(): boolean {
    if (isClosed || isRunning || !hasPendingRefresh()) return false
    const adapters = panel.adapters()
    if (hasAdapterWithUnsavedEdits(adapters)) {
      panel.showNotices({ stale: pendingRefresh.hasOutsideChanges })
      return false
    }
    if (adapters.some(({ facts }) => facts.loading)) return false
    const refresh = pendingRefresh
    pendingRefresh = createEmptyRefresh()
    void runRefresh(refresh, adapters)
    return true
  }

  async function runRefresh(refresh: Refresh, adapters: readonly Adapter[]) {
    isRunning = true
    panel.showNotices({ stale: false })
    const scroll = panel.trackScroll()
    const viewAtStart = getViewAndSelectionKey(adapters)
    const hasViewChanged = () => getViewAndSelectionKey(panel.adapters()) !== viewAtStart
    // If the panel only reloads because the user has saved something, a new record may push the
    // other rows down, because the user will look for it. Otherwise, keep the visible rows in place.
    const shouldKeepRowsInPlace = refresh.hasOutsideChanges || refresh.isReturn
    /** Called right before new data renders. */
    const canRender = () => {
      if (isClosed || hasAdapterWithUnsavedEdits(panel.adapters()) || hasViewChanged()) return false
      if (shouldKeepRowsInPlace) scroll.keepRowsInPlace()
      return true
    }
    const { failed, wasDropped } = await refreshAdapters(
      adapters.filter((adapter) => isAffected(adapter, refresh)),
      canRender,
    )
    isRunning = false
    scroll.restore()
    if (isClosed) return

    // Don't report data that was only reloaded because the user has returned: it may not have
    // changed at all.
    const failedAdapters = failed.filter((adapter) => hasChangedResource(adapter, refresh))
    panel.showNotices({ failed: failedAdapters.flatMap(({ resources }) => resources) })

    const isRefreshingAgain = wasDropped
      ? repeatDroppedRefresh(refresh, hasViewChanged())
      : runPendingRefresh()
    if (!isRefreshingAgain) panel.onSettled()
  }

  /**
   * Repeats a refresh that was dropped, immediately or after the next render. Returns whether it has
   * started.
   */
  function repeatDroppedRefresh(refresh: Refresh, hasViewChanged: boolean): boolean {
    addToPendingRefresh(refresh)
    // A component that drops all data would cause an endless loop of requests. If the repeated refresh
    // is dropped, too, although the view is still the same, wait until the panel renders again.
    const mustWaitForRender = hasRepeatedRefresh && !hasViewChanged
    hasRepeatedRefresh = true
    return !mustWaitForRender && runPendingRefresh()
  }

  function addToPendingRefresh({ resources, hasOutsideChanges, isReturn }: Refresh) {
    resources.forEach((resource) => pendingRefresh.resources.add(resource))
    pendingRefresh.hasOutsideChanges ||= hasOutsideChanges
    pendingRefresh.isReturn ||= isReturn
  }

  /** Ignores resources that the panel doesn't load. Returns whether any are left. */
  function addPendingResources(resources: readonly string[]): boolean {
    const relevantResources = resources.filter((resource) =>
      panel.adapters().some((adapter) => adapter.refresh && adapter.resources.includes(resource)),
    )
    relevantResources.forEach((resource) => pendingRefresh.resources.add(resource))
    return relevantResources.length > 0
  }

  return {
    /**
     * Reloads the data that depends on these resources. `isOwn` means that the panel itself has
     * changed them, so that no notice about new data appears.
     */
    queueRefresh(resources: readonly string[], isOwn = false) {
      const hasRelevantResources = addPendingResources(resources)
      if (hasRelevantResources && !isOwn) pendingRefresh.hasOutsideChanges = true
      hasRepeatedRefresh = false
      runPendingRefreshSoon()
    },
    /**
     * Call this when the user returns to the page. Reloads the parts of the panel whose adapter has
     * `reloadOnPageReturn`, and `failedResources`, the resources that couldn't be loaded before.
     */
    refreshOnReturn(failedResources: readonly string[] = []) {
      addPendingResources(failedResources)
      pendingRefresh.isReturn = panel
        .adapters()
        .some(({ reloadOnPageReturn }) => reloadOnPageReturn)
      hasRepeatedRefresh = false
      runPendingRefreshSoon()
    },
    /** Call this when the panel may have become ready for a pending refresh. */
    resume: runPendingRefreshSoon,
    /**
     * Whether the panel shows data that is known to be outdated. When the user has just returned to
     * the page, nothing is known to have changed, so `isReturn` doesn't count.
     */
    isPending: () => isRunning || pendingRefresh.resources.size > 0,
    close() {
      isClosed = true
      pendingRefresh = createEmptyRefresh()
    },
  }
}

const isAffected = (adapter: Adapter, refresh: Refresh) =>
  hasChangedResource(adapter, refresh) || (refresh.isReturn && adapter.reloadOnPageReturn)

const hasChangedResource = (adapter: Adapter, refresh: Refresh) =>
  adapter.resources.some((resource) => refresh.resources.has(resource))

const createEmptyRefresh = (): Refresh => ({
  resources: new Set(),
  hasOutsideChanges: false,
  isReturn: false,
})

/**
 * Returns a key for what the user is looking at in the panel. It is sorted, because every render
 * reorders the adapters.
 */
function getViewAndSelectionKey(adapters: readonly Adapter[]): string {
  return adapters
    .filter(({ facts }) => facts.view || facts.selected)
    .map(({ facts }) => JSON.stringify([facts.view, facts.selected]))
    .sort()
    .join('\n')
}

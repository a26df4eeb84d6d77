import { hasAdapterWithUnsavedEdits, type Adapter } from './adapters.ts'
import type { ScrollTracker } from './scroll.ts'

export interface Notices {
  /** Whether new data is available, but isn't loaded until the user has finished an edit. */
  stale: boolean
  /** Resources that the last refresh couldn't load. */
  failed: readonly string[]
}

export interface RefreshedPanel {
  adapters(): readonly Adapter[]
  showNotices(notices: Partial<Notices>): void
  trackScroll(): ScrollTracker
  /** Called after a refresh, once nothing is loading anymore. */
  onSettled(): void
}

/** What still has to be reloaded. */
interface PendingRefresh {
  /** The resources that have changed. */
  targets: Set<string>
  /** Whether some of them were changed elsewhere, and not by this panel. */
  hasOutsideChanges: boolean
  /** Whether the panel has to reload because the user has returned to the page. */
  isReturn: boolean
}

/**
 * Reloads the data of an open panel after it has changed. Waits until the panel is neither loading
 * nor being edited, and never runs two reloads at once. When the user returns to the page, the
 * parts of the panel whose adapter has `reloadsOnReturn` reload too, without a notice about new
 * data.
 */
export function createPanelRefresher(panel: RefreshedPanel) {
  let pendingRefresh = createPendingRefresh()
  let isRunning = false
  let isClosed = false
  /**
   * Whether the data of the last refresh was dropped, for example because the user started typing.
   * New changes and returning to the page reset this.
   */
  let wasLastRefreshDropped = false

  const hasPendingRefresh = () => pendingRefresh.targets.size > 0 || pendingRefresh.isReturn

  async function runPendingRefresh() {
    if (isClosed || isRunning || !hasPendingRefresh()) return
    const adapters = panel.adapters()
    if (hasAdapterWithUnsavedEdits(adapters))
      return panel.showNotices({ stale: pendingRefresh.hasOutsideChanges })
    if (adapters.some(({ facts }) => facts.loading)) return

    const currentRefresh = pendingRefresh
    pendingRefresh = createPendingRefresh()
    const view = getViewAndSelectionKey(adapters)
    isRunning = true
    panel.showNotices({ stale: false })
    const scroll = panel.trackScroll()
    const hasTargetToRefresh = ({ targets }: Adapter) =>
      targets.some((target) => currentRefresh.targets.has(target))
    const affectedAdapters = adapters.filter(
      (adapter) =>
        hasTargetToRefresh(adapter) || (currentRefresh.isReturn && adapter.reloadsOnReturn),
    )
    // If the panel only reloads because the user has saved something, a new record may push the
    // other rows down, because the user will look for it. Otherwise, keep the visible rows in place.
    const shouldKeepRowsInPlace = currentRefresh.hasOutsideChanges || currentRefresh.isReturn
    const { failed, wasDropped } = await refreshPanelAdapters(
      affectedAdapters,
      view,
      shouldKeepRowsInPlace ? scroll.keepRowsInPlace : () => {},
    )
    isRunning = false
    scroll.restore()
    if (isClosed) return

    panel.showNotices({
      failed: failed.filter(hasTargetToRefresh).flatMap((adapter) => adapter.targets),
    })
    const hasViewChanged = getViewAndSelectionKey(panel.adapters()) !== view
    const shouldRunAgain = wasDropped
      ? requeueDroppedRefresh(currentRefresh, hasViewChanged)
      : hasPendingRefresh()
    wasLastRefreshDropped = wasDropped
    if (shouldRunAgain) void runPendingRefresh()
    // `runPendingRefresh` sets `isRunning` synchronously if it starts another refresh.
    if (!isRunning) panel.onSettled()
  }

  /**
   * Adds a dropped refresh to the pending one, and returns whether to run it immediately. If it was
   * dropped twice in a row, it waits for a render, unless there are new changes or the user has
   * switched to another view.
   */
  function requeueDroppedRefresh(dropped: PendingRefresh, hasViewChanged: boolean): boolean {
    // The dropped refresh itself doesn't count as pending yet.
    const canRunNow = hasPendingRefresh() || hasViewChanged || !wasLastRefreshDropped
    pendingRefresh = mergePendingRefreshes(dropped, pendingRefresh)
    return canRunNow
  }

  /** Loads new data, which only renders if the user is still in the same view and isn't editing. */
  async function refreshPanelAdapters(
    affected: readonly Adapter[],
    view: string,
    beforeRender: () => void,
  ) {
    let wasRenderPrevented = false
    const canRenderNewData = () =>
      !isClosed &&
      !hasAdapterWithUnsavedEdits(panel.adapters()) &&
      getViewAndSelectionKey(panel.adapters()) === view
    /** Called by each adapter right before it renders new data. Returns whether it may do so. */
    const prepareRender = () => {
      if (canRenderNewData()) {
        beforeRender()
        return true
      }
      wasRenderPrevented = true
      return false
    }
    const outcomes = await Promise.allSettled(
      affected.map(({ refresh }) =>
        runRefreshWithTimeout(async (hasTimedOut) =>
          refresh?.(() => !hasTimedOut() && prepareRender()),
        ),
      ),
    )
    // `refresh` resolves with false if the adapter has ignored its response.
    const wasResponseIgnored = outcomes.some(
      (outcome) => outcome.status === 'fulfilled' && outcome.value === false,
    )
    return {
      failed: affected.filter((_, index) => outcomes[index]?.status === 'rejected'),
      wasDropped: wasRenderPrevented || wasResponseIgnored,
    }
  }

  // The adapters of a panel report one after the other, in the same task, whether they are loading
  // or being edited. Wait for a microtask, so that all of them have reported.
  const runPendingRefreshSoon = () => {
    if (hasPendingRefresh()) queueMicrotask(() => void runPendingRefresh())
  }

  return {
    /**
     * Reloads the data that depends on these resources. `isOwn` means that the panel itself has
     * changed them, so that no notice about new data appears.
     */
    queueRefresh(targets: readonly string[], isOwn = false) {
      const refreshableAdapters = panel.adapters().filter(({ refresh }) => refresh)
      const refreshableTargets = new Set(refreshableAdapters.flatMap((adapter) => adapter.targets))
      const relevantTargets = targets.filter((target) => refreshableTargets.has(target))
      relevantTargets.forEach((target) => pendingRefresh.targets.add(target))
      if (relevantTargets.length > 0 && !isOwn) pendingRefresh.hasOutsideChanges = true
      wasLastRefreshDropped = false
      runPendingRefreshSoon()
    },
    /**
     * Call this when the user returns to the page. Reloads the panel if any of its adapters has
     * `reloadsOnReturn`.
     */
    refreshOnReturn() {
      pendingRefresh.isReturn = panel.adapters().some(({ reloadsOnReturn }) => reloadsOnReturn)
      wasLastRefreshDropped = false
      runPendingRefreshSoon()
    },
    /** Call this when the panel may have become ready for a pending refresh. */
    resume: runPendingRefreshSoon,
    /**
     * Whether the panel shows data that is known to be outdated. When the user has just returned to
     * the page, nothing is known to have changed, so `isReturn` doesn't count.
     */
    isPending: () => isRunning || pendingRefresh.targets.size > 0,
    close() {
      isClosed = true
      pendingRefresh = createPendingRefresh()
    },
  }
}

const createPendingRefresh = (): PendingRefresh => ({
  targets: new Set(),
  hasOutsideChanges: false,
  isReturn: false,
})

const mergePendingRefreshes = (first: PendingRefresh, second: PendingRefresh): PendingRefresh => ({
  targets: new Set([...first.targets, ...second.targets]),
  hasOutsideChanges: first.hasOutsideChanges || second.hasOutsideChanges,
  isReturn: first.isReturn || second.isReturn,
})

/**
 * Time after which a refresh counts as failed. Otherwise, a request that hangs would block all
 * later refreshes of the panel.
 */
const MAX_REFRESH_MS = 30_000

async function runRefreshWithTimeout<Result>(
  work: (hasTimedOut: () => boolean) => Promise<Result>,
) {
  let hasTimedOut = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      hasTimedOut = true
      reject(new Error('This took too long.'))
    }, MAX_REFRESH_MS)
  })
  return Promise.race([work(() => hasTimedOut), timeout]).finally(() => clearTimeout(timer))
}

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

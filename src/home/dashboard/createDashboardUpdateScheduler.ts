import { createSectionLoader, type SectionLoaderPorts } from './createSectionLoader.ts'
import { createSectionQueue } from './createSectionQueue.ts'
import { createUpdateTiming } from './createUpdateTiming.ts'

interface SchedulerPorts extends SectionLoaderPorts {
  onError(error: unknown): void
  /** Called after each successful update, even if no section has changed. */
  onChecked(): void
  random?: () => number
}

/** An update that takes longer is aborted. */
const MAX_RUN_MS = 25_000

/**
 * HTTP statuses that stop all updates, because the session has ended or the account has no
 * dashboard. Retrying wouldn't help.
 */
const ACCESS_DENIED_STATUSES: readonly unknown[] = [401, 403, 419]

export type DashboardUpdateScheduler = ReturnType<typeof createDashboardUpdateScheduler>

/**
 * Keeps the dashboard's sections up to date with few requests: it asks which of them have changed
 * and only loads those. Only one update runs at a time, and it only polls while the dashboard is on
 * screen.
 */
export function createDashboardUpdateScheduler(ports: SchedulerPorts) {
  /** When the next update starts. */
  const timing = createUpdateTiming(ports.random ?? Math.random)
  /** Sections that the next update has to load, even if they haven't changed. */
  const queue = createSectionQueue()
  const { loadQueuedAndChangedSections } = createSectionLoader(queue, ports)
  let timer: ReturnType<typeof setTimeout> | undefined
  let pendingUpdate: Promise<void> | null = null
  let controller: AbortController | null = null
  let isOnScreen = false
  let isStopped = false

  function scheduleDashboardUpdate() {
    clearTimeout(timer)
    if (!isOnScreen || isStopped || pendingUpdate) return
    // Timers can fire slightly early, so check the remaining delay again.
    timer = setTimeout(() => {
      if (timing.getDelay() > 0) scheduleDashboardUpdate()
      else void runDashboardUpdate()
    }, timing.getDelay())
  }

  /** Starts an update, unless one is already running. Resolves when it ends. */
  function runDashboardUpdate(): Promise<void> {
    clearTimeout(timer)
    // Begin in a microtask, so that everything that is requested in the current task is included.
    pendingUpdate ??= Promise.resolve()
      .then(updateDashboardSections)
      .finally(() => {
        pendingUpdate = null
        scheduleDashboardUpdate()
      })
    return pendingUpdate
  }

  async function updateDashboardSections() {
    if (isStopped) return
    controller = new AbortController()
    const abortTimer = setTimeout(() => controller?.abort(), MAX_RUN_MS)
    try {
      await loadQueuedAndChangedSections(controller.signal)
      if (isStopped) return
      timing.planAfterSuccess({ hasMore: !queue.isEmpty() })
      ports.onChecked()
    } catch (error) {
      if (!isStopped) handleFailedUpdate(error)
    } finally {
      clearTimeout(abortTimer)
    }
  }

  function handleFailedUpdate(error: unknown) {
    timing.planAfterFailure()
    if (ACCESS_DENIED_STATUSES.includes((error as { status?: unknown }).status)) {
      isStopped = true
      ports.clear()
    }
    ports.onError(error)
  }

  /** Adds the given sections to the queue, or all if there are no names. */
  const queueSections = (names: readonly string[]) => queue.add(names.length === 0 ? 'all' : names)

  function scheduleBatchedDashboardUpdate() {
    timing.planBatchedUpdate()
    scheduleDashboardUpdate()
  }

  return {
    /**
     * Returns true after access was denied or `stop` was called. To send requests again, create a
     * new scheduler.
     */
    isStopped: () => isStopped,
    setOnScreen(isVisible: boolean) {
      if (isVisible === isOnScreen) return
      isOnScreen = isVisible
      scheduleDashboardUpdate()
    },
    /**
     * Call this when the user returns to the page. Timers don't run while the device sleeps, so an
     * update may be overdue.
     */
    startOverdueUpdate: scheduleDashboardUpdate,
    /**
     * Schedules an update that loads the given sections, or all sections if `names` is empty.
     * Several calls cause a single update.
     */
    loadSectionsSoon(names: readonly string[] = []) {
      queueSections(names)
      scheduleBatchedDashboardUpdate()
    },
    /** Schedules an update that only loads the sections that have changed. */
    loadChangedSectionsSoon() {
      queue.requestChangeCheck()
      scheduleBatchedDashboardUpdate()
    },
    /**
     * Like `loadSectionsSoon`, but loads the sections immediately, even if the dashboard isn't on
     * screen. If an update is already running, this resolves when it ends, and sections that it
     * doesn't include are loaded soon afterwards.
     */
    async loadSectionsNow(names: readonly string[] = []): Promise<void> {
      if (isStopped) return
      queueSections(names)
      await runDashboardUpdate()
    },
    /** Resolves when no update is running. */
    async waitUntilIdle(): Promise<void> {
      await pendingUpdate
    },
    stop() {
      isStopped = true
      clearTimeout(timer)
      controller?.abort()
    },
  }
}

import { toObjectOrEmpty, isObjectWithFields, type Fields } from '../../lib/read.ts'
import { createSectionQueue, type SectionsToLoad } from './createSectionQueue.ts'
import { createUpdateTiming } from './createUpdateTiming.ts'

/**
 * The service's response to an update check: the user that the dashboard's data belongs to, and the
 * current version of each section.
 */
interface VersionReport {
  actor: unknown
  versions: Readonly<Record<string, unknown>>
}

interface SchedulerPorts {
  /**
   * Sends a request. If it fails, rejects with an error that contains the response's HTTP `status`.
   */
  request(path: string, signal: AbortSignal): Promise<Fields>
  /**
   * Called with the sections that were loaded: all of them if `isFull` is true, or else only some.
   */
  apply(sections: Record<string, unknown>, isFull: boolean): void
  /** Removes the displayed sections, because they belong to another user or access was denied. */
  clear(): void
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
  /** User and versions of the sections that have been loaded. */
  let loadedReport: VersionReport = { actor: null, versions: {} }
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
    const { signal } = controller
    const abortTimer = setTimeout(() => controller?.abort(), MAX_RUN_MS)
    const queuedSections = queue.takeAll()
    let sectionsToRetry = queuedSections
    try {
      const sectionsToLoad = await findSectionsToLoad(queuedSections, signal)
      sectionsToRetry = sectionsToLoad
      if (sectionsToLoad === 'all') await loadAllSections(signal)
      else if (sectionsToLoad.length > 0) await loadSections(sectionsToLoad, signal)
      if (isStopped) return
      timing.planAfterSuccess({ hasMore: !queue.isEmpty() })
      ports.onChecked()
    } catch (error) {
      if (!isStopped) handleFailedUpdate(error, sectionsToRetry)
    } finally {
      clearTimeout(abortTimer)
    }
  }

  function handleFailedUpdate(error: unknown, sectionsToRetry: SectionsToLoad) {
    queue.add(sectionsToRetry)
    timing.planAfterFailure()
    if (ACCESS_DENIED_STATUSES.includes((error as { status?: unknown }).status)) {
      isStopped = true
      ports.clear()
    }
    ports.onError(error)
  }

  /**
   * Returns the queued sections and those that have changed since they were loaded, or all sections
   * if another user has signed in.
   */
  async function findSectionsToLoad(
    queuedSections: SectionsToLoad,
    signal: AbortSignal,
  ): Promise<SectionsToLoad> {
    if (queuedSections === 'all') return 'all'
    const latestReport = parseVersionReport(await ports.request('/api/dashboard/changes', signal))
    if (isStopped) return []
    if (latestReport.actor !== loadedReport.actor) {
      ports.clear()
      return 'all'
    }
    const changedSections = Object.keys(latestReport.versions).filter(
      (name) => latestReport.versions[name] !== loadedReport.versions[name],
    )
    // Leave out queued sections that the service doesn't know.
    return [...new Set([...queuedSections, ...changedSections])].filter(
      (name) => name in latestReport.versions,
    )
  }

  async function loadAllSections(signal: AbortSignal) {
    const { sections, report } = await requestSections('all', signal)
    if (isStopped) return
    loadedReport = report
    ports.apply(sections, true)
  }

  async function loadSections(names: readonly string[], signal: AbortSignal) {
    const { sections, report } = await requestSections(names, signal)
    if (isStopped) return
    // Another user has signed in since `findSectionsToLoad` has checked this.
    if (report.actor !== loadedReport.actor) {
      ports.clear()
      queue.add('all')
      return
    }
    // Only store the versions of these sections. If others have changed since the check, the next
    // check has to notice it.
    const newVersions = Object.fromEntries(names.map((name) => [name, report.versions[name]]))
    loadedReport = { ...report, versions: { ...loadedReport.versions, ...newVersions } }
    ports.apply(sections, false)
  }

  async function requestSections(names: SectionsToLoad, signal: AbortSignal) {
    const path = `/api/dashboard/workspace${formatSectionsQuery(names)}`
    const { _refresh, ...sections } = await ports.request(path, signal)
    return { sections, report: parseVersionReport(_refresh) }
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
      await (pendingUpdate ?? runDashboardUpdate())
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

const formatSectionsQuery = (names: SectionsToLoad) =>
  names === 'all'
    ? ''
    : `?${names.map((name) => `sections[]=${encodeURIComponent(name)}`).join('&')}`

function parseVersionReport(value: unknown): VersionReport {
  const { actor, versions } = toObjectOrEmpty(value)
  if (!actor || !isObjectWithFields(versions))
    throw new Error('The response isn’t valid dashboard data.')
  return { actor, versions }
}

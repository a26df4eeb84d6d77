import { toObjectOrEmpty, isObjectWithFields, type Fields } from '../../lib/read.ts'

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

const CHECK_EVERY_MS = 60_000
/** Several changes within this time cause a single update. */
const BATCH_DELAY_MS = 250
/** Minimum time between two updates. */
const MIN_INTERVAL_MS = 5000
/** An update that takes longer is aborted. */
const MAX_RUN_MS = 25_000
/** Maximum delay after repeated failures. */
const MAX_DELAY_MS = 900_000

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
  const { random = Math.random } = ports
  let timer: ReturnType<typeof setTimeout> | undefined
  let pendingUpdate: Promise<void> | null = null
  let controller: AbortController | null = null
  let isOnScreen = false
  let isStopped = false
  /**
   * True if the next update must load all sections, even unchanged ones. Otherwise, it loads the
   * changed ones and those in `requestedSections`.
   */
  let shouldLoadAll = true
  const requestedSections = new Set<string>()
  /**
   * Whether `checkSoon` was called because the dashboard's data may have changed. If this happens
   * during an update, the next update follows soon after it.
   */
  let needsCheck = false
  let lastReport: VersionReport = { actor: null, versions: {} }
  let failures = 0
  /** Time at which the next update should start, as a timestamp. 0 before the first update. */
  let dueAt = 0
  /**
   * Time before which no update starts automatically, even if one is due. Limits the requests after
   * each update, and even more after a failure.
   */
  let pausedUntil = 0

  /** Returns the delay in milliseconds. */
  function getDelayUntilUpdate() {
    const remaining = Math.max(dueAt, pausedUntil) - Date.now()
    // A longer delay is only possible if the device's clock was set back, so ignore it.
    return remaining > MAX_DELAY_MS ? 0 : Math.max(0, remaining)
  }

  function scheduleDashboardUpdate() {
    clearTimeout(timer)
    if (!isOnScreen || isStopped || pendingUpdate) return
    // Timers can fire slightly early, so check the remaining delay again.
    timer = setTimeout(() => {
      if (getDelayUntilUpdate() > 0) scheduleDashboardUpdate()
      else void runDashboardUpdate()
    }, getDelayUntilUpdate())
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
    const requestedNames = [...requestedSections]
    let isFull = shouldLoadAll
    shouldLoadAll = needsCheck = false
    requestedSections.clear()
    try {
      let names: string[] = []
      if (!isFull) {
        const report = parseSectionVersionReport(
          await ports.request('/api/dashboard/changes', signal),
        )
        if (isStopped) return
        if (report.actor !== lastReport.actor) {
          // Another user has signed in.
          ports.clear()
          isFull = true
        }
        names = getSectionsToFetch(report, requestedNames)
      }
      if (isFull || names.length > 0) {
        const query = isFull ? '' : `?${names.map(formatSectionQueryParam).join('&')}`
        const response = await ports.request(`/api/dashboard/workspace${query}`, signal)
        if (isStopped) return
        applyDashboardResponse(response, isFull, names)
      }
      planUpdateAfterSuccess()
      ports.onChecked()
    } catch (error) {
      if (isStopped) return
      // The next update has to load what this one couldn't.
      shouldLoadAll ||= isFull
      for (const name of requestedNames) requestedSections.add(name)
      planUpdateAfterFailure()
      if (ACCESS_DENIED_STATUSES.includes((error as { status?: unknown }).status)) {
        isStopped = true
        ports.clear()
      }
      ports.onError(error)
    } finally {
      clearTimeout(abortTimer)
    }
  }

  function planUpdateAfterSuccess() {
    failures = 0
    pausedUntil = Date.now() + MIN_INTERVAL_MS
    const hasMore = shouldLoadAll || needsCheck || requestedSections.size > 0
    // The random part prevents many clients from sending their requests at the same time.
    dueAt = Date.now() + (hasMore ? BATCH_DELAY_MS : CHECK_EVERY_MS * (0.9 + 0.2 * random()))
  }

  function planUpdateAfterFailure() {
    failures++
    const delay = Math.min(MAX_DELAY_MS, CHECK_EVERY_MS * 2 ** Math.min(failures, 4))
    pausedUntil = dueAt = Date.now() + delay
  }

  /**
   * Returns the names of requested and changed sections, without those that the service doesn't
   * know.
   */
  const getSectionsToFetch = ({ versions }: VersionReport, requestedNames: string[]) => {
    const changed = Object.keys(versions).filter(
      (name) => versions[name] !== lastReport.versions[name],
    )
    return [...new Set([...requestedNames, ...changed])].filter((name) => name in versions)
  }

  function applyDashboardResponse(
    { _refresh, ...sections }: Fields,
    containsAllSections: boolean,
    fetchedSectionNames: string[],
  ) {
    const { actor, versions } = parseSectionVersionReport(_refresh)
    if (!containsAllSections && actor !== lastReport.actor) {
      ports.clear()
      shouldLoadAll = true
      return
    }
    const fetched = Object.fromEntries(fetchedSectionNames.map((name) => [name, versions[name]]))
    lastReport = {
      actor,
      versions: containsAllSections ? versions : { ...lastReport.versions, ...fetched },
    }
    ports.apply(sections, containsAllSections)
  }

  function markSectionsForLoading(names: readonly string[]) {
    for (const name of names) requestedSections.add(name)
    shouldLoadAll ||= names.length === 0
  }

  function scheduleBatchedDashboardUpdate() {
    dueAt = Math.min(dueAt || Infinity, Date.now() + BATCH_DELAY_MS)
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
    resume: scheduleDashboardUpdate,
    /**
     * Schedules an update that loads the given sections, or all sections if `names` is empty.
     * Several calls cause a single update.
     */
    markChanged(names: readonly string[] = []) {
      markSectionsForLoading(names)
      scheduleBatchedDashboardUpdate()
    },
    /** Schedules an update that asks the service which sections have changed. */
    checkSoon() {
      needsCheck = true
      scheduleBatchedDashboardUpdate()
    },
    /**
     * Loads sections immediately, even if the dashboard isn't on screen. If an update is already
     * running, this resolves when it ends, and sections that it doesn't include are loaded soon
     * afterwards.
     */
    async refresh(names: readonly string[] = []): Promise<void> {
      if (isStopped) return
      markSectionsForLoading(names)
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

const formatSectionQueryParam = (name: string) => `sections[]=${encodeURIComponent(name)}`

function parseSectionVersionReport(value: unknown): VersionReport {
  const { actor, versions } = toObjectOrEmpty(value)
  if (!actor || !isObjectWithFields(versions))
    throw new Error('The response isn’t valid dashboard data.')
  return { actor, versions }
}

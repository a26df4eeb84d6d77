import { toFields, isFields, type Fields } from '../../lib/read.ts'
/**
 * The service's report on the current data: the user it belongs to, and a version for each section.
 */
interface VersionReport {
  actor: unknown
  versions: Readonly<Record<string, unknown>>
}

interface CoordinatorPorts {
  /** Rejects with an error that has the response's `status`. */
  request(path: string, signal: AbortSignal): Promise<Fields>
  /** Receives the loaded sections: all of them if `isFull` is true, or else only some. */
  apply(sections: Record<string, unknown>, isFull: boolean): void
  /** Removes the displayed sections, because they belong to another user or access was denied. */
  clear(): void
  onError(error: unknown): void
  /** Called after each successful run, even if nothing has changed. */
  onChecked(): void
  random?: () => number
}

const CHECK_EVERY_MS = 60_000
const BATCH_DELAY_MS = 250
const MIN_INTERVAL_MS = 5000
const MAX_RUN_MS = 25_000
const MAX_DELAY_MS = 900_000

/** The session has ended, or the account has no dashboard. Retrying wouldn't help. */
const ACCESS_DENIED_STATUSES: readonly unknown[] = [401, 403, 419]

export type Coordinator = ReturnType<typeof createCoordinator>

/**
 * Keeps the dashboard's sections up to date with few requests: it asks which of them have changed
 * and only loads those. There is one run at a time, and polling only while the dashboard is on
 * screen.
 */
export function createCoordinator(ports: CoordinatorPorts) {
  const { random = Math.random } = ports
  let timer: ReturnType<typeof setTimeout> | undefined
  let pendingRun: Promise<void> | null = null
  let controller: AbortController | null = null
  let isOnScreen = false
  let isStopped = false
  /**
   * What the next run loads even if its version hasn't changed: all sections, or those in
   * `requestedSections`.
   */
  let shouldLoadAll = true
  const requestedSections = new Set<string>()
  /**
   * The user has done something that may have changed sections, so the next run should start soon.
   */
  let needsCheck = false
  let lastReport: VersionReport = { actor: null, versions: {} }
  let failures = 0
  let dueAt = 0
  let pausedUntil = 0

  function getDelay() {
    const remaining = Math.max(dueAt, pausedUntil) - Date.now()
    // The remaining time can only be this long if the device's clock was set back.
    return remaining > MAX_DELAY_MS ? 0 : Math.max(0, remaining)
  }

  function scheduleRun() {
    clearTimeout(timer)
    if (!isOnScreen || isStopped || pendingRun) return
    // Timers can fire slightly early.
    timer = setTimeout(() => {
      if (getDelay() > 0) scheduleRun()
      else void run()
    }, getDelay())
  }

  function run(): Promise<void> {
    clearTimeout(timer)
    // Begin in a microtask, so that everything that is requested in the current task is included.
    pendingRun ??= Promise.resolve()
      .then(updateSections)
      .finally(() => {
        pendingRun = null
        scheduleRun()
      })
    return pendingRun
  }

  async function updateSections() {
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
        const report = parseVersionReport(await ports.request('/api/dashboard/changes', signal))
        if (isStopped) return
        if (report.actor !== lastReport.actor) {
          ports.clear()
          isFull = true
        }
        names = getSectionsToFetch(report, requestedNames)
      }
      if (isFull || names.length > 0) {
        const query = isFull ? '' : `?${names.map(formatSectionParam).join('&')}`
        const response = await ports.request(`/api/dashboard/workspace${query}`, signal)
        if (isStopped) return
        applyResponse(response, isFull, names)
      }
      failures = 0
      pausedUntil = Date.now() + MIN_INTERVAL_MS
      const hasMore = shouldLoadAll || needsCheck || requestedSections.size > 0
      dueAt = Date.now() + (hasMore ? BATCH_DELAY_MS : CHECK_EVERY_MS * (0.9 + 0.2 * random()))
      ports.onChecked()
    } catch (error) {
      if (isStopped) return
      shouldLoadAll ||= isFull
      for (const name of requestedNames) requestedSections.add(name)
      failures++
      const delay = Math.min(MAX_DELAY_MS, CHECK_EVERY_MS * 2 ** Math.min(failures, 4))
      pausedUntil = dueAt = Date.now() + delay
      if (ACCESS_DENIED_STATUSES.includes((error as { status?: unknown }).status)) {
        isStopped = true
        ports.clear()
      }
      ports.onError(error)
    } finally {
      clearTimeout(abortTimer)
    }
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

  function applyResponse({ _refresh, ...sections }: Fields, isFull: boolean, names: string[]) {
    const { actor, versions } = parseVersionReport(_refresh)
    if (!isFull && actor !== lastReport.actor) {
      ports.clear()
      shouldLoadAll = true
      return
    }
    const fetched = Object.fromEntries(names.map((name) => [name, versions[name]]))
    lastReport = { actor, versions: isFull ? versions : { ...lastReport.versions, ...fetched } }
    ports.apply(sections, isFull)
  }

  function addRequestedSections(names: readonly string[]) {
    for (const name of names) requestedSections.add(name)
    shouldLoadAll ||= names.length === 0
  }

  function scheduleSoon() {
    dueAt = Math.min(dueAt || Infinity, Date.now() + BATCH_DELAY_MS)
    scheduleRun()
  }

  return {
    /**
     * Returns true after access was denied or `stop` was called. To send requests again, create a
     * new coordinator.
     */
    isStopped: () => isStopped,
    setOnScreen(isVisible: boolean) {
      if (isVisible === isOnScreen) return
      isOnScreen = isVisible
      scheduleRun()
    },
    /**
     * Call this when the user returns to the page. Timers don't run while the device sleeps, so a
     * run may be overdue.
     */
    resume: scheduleRun,
    /**
     * Loads the given sections soon, or all of them without names. Several calls cause a single
     * run.
     */
    markChanged(names: readonly string[] = []) {
      addRequestedSections(names)
      scheduleSoon()
    },
    /** Checks soon whether anything has changed. */
    checkSoon() {
      needsCheck = true
      scheduleSoon()
    },
    /**
     * Loads sections immediately, even if the dashboard isn't on screen. If a run is already
     * pending, this resolves when that run ends. Sections that it doesn't include are loaded soon
     * afterwards.
     */
    async refresh(names: readonly string[] = []): Promise<void> {
      if (isStopped) return
      addRequestedSections(names)
      await (pendingRun ?? run())
    },
    /** Resolves when no run is pending. */
    async idle(): Promise<void> {
      await pendingRun
    },
    stop() {
      isStopped = true
      clearTimeout(timer)
      controller?.abort()
    },
  }
}

const formatSectionParam = (name: string) => `sections[]=${encodeURIComponent(name)}`

function parseVersionReport(value: unknown): VersionReport {
  const { actor, versions } = toFields(value)
  if (!actor || !isFields(versions)) throw new Error('The response isn’t valid dashboard data.')
  return { actor, versions }
}

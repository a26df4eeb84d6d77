import { fieldsOf, isFields, type Fields } from '../../lib/read.ts'
/** What the service reports about its sections: the user they belong to, and a version for each. */
interface Stamp {
  actor: unknown
  versions: Readonly<Record<string, unknown>>
}

interface CoordinatorPorts {
  /** Rejects with an error that has the response's `status`. */
  request(path: string, signal: AbortSignal): Promise<Fields>
  /** Receives the loaded sections: all of them if `isFull` is true, or else only some. */
  apply(sections: Record<string, unknown>, isFull: boolean): void
  /** Removes what is displayed, because it belongs to another user or access was denied. */
  clear(): void
  failed(error: unknown): void
  /** Called after each successful run, even if nothing has changed. */
  checked(): void
  random?: () => number
}

const CHECK_EVERY_MS = 60_000
const GATHER_MS = 250
const SPACING_MS = 5000
const MAX_RUN_MS = 25_000
const MAX_REST_MS = 900_000

/** The session has ended, or the account has no dashboard. Trying again is pointless. */
const REFUSALS: readonly unknown[] = [401, 403, 419]

export type Coordinator = ReturnType<typeof createCoordinator>

/**
 * Keeps the dashboard's sections up to date with few requests: it asks which of them have changed
 * and only loads those. There is one run at a time, and polling only while the dashboard is on
 * screen.
 */
export function createCoordinator(ports: CoordinatorPorts) {
  const { random = Math.random } = ports
  let timer: ReturnType<typeof setTimeout> | undefined
  let running: Promise<void> | null = null
  let controller: AbortController | null = null
  let isOnScreen = false
  let isOver = false
  /** What the next run loads even if it hasn't changed. */
  let wantsAll = true
  const wanted = new Set<string>()
  /** The user has done something that may have changed any of the sections. */
  let needsCheck = false
  let known: Stamp = { actor: null, versions: {} }
  let failures = 0
  let dueAt = 0
  let pausedUntil = 0

  function wait() {
    const left = Math.max(dueAt, pausedUntil) - Date.now()
    // The remaining time can only be this long if the device's clock was set back.
    return left > MAX_REST_MS ? 0 : Math.max(0, left)
  }

  function plan() {
    clearTimeout(timer)
    if (!isOnScreen || isOver || running) return
    // Timers can fire slightly early.
    timer = setTimeout(() => (wait() > 0 ? plan() : void run()), wait())
  }

  function run(): Promise<void> {
    clearTimeout(timer)
    // Begin in a microtask, so that everything that is requested in the current task is included.
    running ??= Promise.resolve()
      .then(work)
      .finally(() => {
        running = null
        plan()
      })
    return running
  }

  async function work() {
    if (isOver) return
    controller = new AbortController()
    const { signal } = controller
    const limit = setTimeout(() => controller?.abort(), MAX_RUN_MS)
    const asked = [...wanted]
    let isFull = wantsAll
    wantsAll = needsCheck = false
    wanted.clear()
    try {
      let names: string[] = []
      if (!isFull) {
        const now = stampOf(await ports.request('/api/dashboard/changes', signal))
        if (isOver) return
        if (now.actor !== known.actor) {
          ports.clear()
          isFull = true
        }
        names = sectionsToFetch(now, asked)
      }
      if (isFull || names.length > 0) {
        const query = isFull ? '' : `?${names.map(wish).join('&')}`
        const answer = await ports.request(`/api/dashboard/workspace${query}`, signal)
        if (isOver) return
        applyAnswer(answer, isFull, names)
      }
      failures = 0
      pausedUntil = Date.now() + SPACING_MS
      const hasMore = wantsAll || needsCheck || wanted.size > 0
      dueAt = Date.now() + (hasMore ? GATHER_MS : CHECK_EVERY_MS * (0.9 + 0.2 * random()))
      ports.checked()
    } catch (error) {
      if (isOver) return
      wantsAll ||= isFull
      for (const name of asked) wanted.add(name)
      failures++
      const rest = Math.min(MAX_REST_MS, CHECK_EVERY_MS * 2 ** Math.min(failures, 4))
      pausedUntil = dueAt = Date.now() + rest
      if (REFUSALS.includes((error as { status?: unknown }).status)) {
        isOver = true
        ports.clear()
      }
      ports.failed(error)
    } finally {
      clearTimeout(limit)
    }
  }

  /** Returns the requested and the changed sections, as far as the service has them. */
  const sectionsToFetch = ({ versions }: Stamp, asked: string[]) => {
    const changed = Object.keys(versions).filter((name) => versions[name] !== known.versions[name])
    return [...new Set([...asked, ...changed])].filter((name) => name in versions)
  }

  function applyAnswer({ _refresh, ...sections }: Fields, isFull: boolean, names: string[]) {
    const { actor, versions } = stampOf(_refresh)
    if (!isFull && actor !== known.actor) {
      ports.clear()
      wantsAll = true
      return
    }
    const fetched = Object.fromEntries(names.map((name) => [name, versions[name]]))
    known = { actor, versions: isFull ? versions : { ...known.versions, ...fetched } }
    ports.apply(sections, isFull)
  }

  function addWanted(names: readonly string[]) {
    for (const name of names) wanted.add(name)
    wantsAll ||= names.length === 0
  }

  function planSoon() {
    dueAt = Math.min(dueAt || Infinity, Date.now() + GATHER_MS)
    plan()
  }

  return {
    /** Access was denied. Only a new coordinator sends requests again. */
    isOver: () => isOver,
    setOnScreen(isNow: boolean) {
      if (isNow === isOnScreen) return
      isOnScreen = isNow
      plan()
    },
    /** Timers don't run while the computer sleeps, so this catches up on what is overdue. */
    wake: plan,
    /** Call this if the given sections, or any, may have changed. Many calls cause a single run. */
    hint(names: readonly string[] = []) {
      addWanted(names)
      planSoon()
    },
    /** Checks soon whether anything has changed. */
    look() {
      needsCheck = true
      planSoon()
    },
    /**
     * Loads sections immediately, even if the dashboard isn't on screen. If a run is already
     * pending, resolves when that one ends. Sections that came too late for it follow soon after.
     */
    async refresh(names: readonly string[] = []): Promise<void> {
      if (isOver) return
      addWanted(names)
      await (running ?? run())
    },
    /** Resolves when no run is pending. */
    async idle(): Promise<void> {
      await running
    },
    stop() {
      isOver = true
      clearTimeout(timer)
      controller?.abort()
    },
  }
}

const wish = (name: string) => `sections[]=${encodeURIComponent(name)}`

function stampOf(value: unknown): Stamp {
  const { actor, versions } = fieldsOf(value)
  if (!actor || !isFields(versions)) throw new Error('This is no answer of the dashboard.')
  return { actor, versions }
}

import { hasEdits, type Adapter } from './adapters.ts'
import type { KeptScroll } from './scroll.ts'

export interface Notices {
  /** News waits for the end of an edit. */
  stale: boolean
  /** What the last refresh couldn't load: its resources. */
  failed: readonly string[]
}

/** What refreshing needs of the open panel. */
export interface RefreshedPanel {
  adapters(): readonly Adapter[]
  show(notices: Partial<Notices>): void
  keepScroll(): KeptScroll
  /** Runs when a pass is over and nothing is being loaded any more. */
  onSettled(): void
}

/**
 * Keeps one open panel current: resources that changed wait here until the panel neither loads nor
 * holds an edit, then the adapters that depend on them load again, one pass at a time. For a user who
 * comes back all of them do, and nothing is said of it.
 */
export function createRefresher(panel: RefreshedPanel) {
  const pending = new Set<string>()
  /** Somebody else has changed some of it. */
  let isNews = false
  /** The user has been away. */
  let looksAgain = false
  let running = false
  let closed = false
  /**
   * A panel that dropped its result got its second chance; the next one comes with a render, unless the
   * user has gone on meanwhile.
   */
  let retried = false

  const isWaiting = () => pending.size > 0 || looksAgain

  async function pass() {
    if (closed || running || !isWaiting()) return
    const adapters = panel.adapters()
    if (hasEdits(adapters)) return panel.show({ stale: isNews })
    if (adapters.some(({ facts }) => facts.loading)) return

    const targets = [...pending]
    const was = { isNews, looksAgain }
    const view = viewOf(adapters)
    pending.clear()
    isNews = false
    looksAgain = false
    running = true
    panel.show({ stale: false })
    const scroll = panel.keepScroll()
    const isConcerned = ({ targets: own }: Adapter) => own.some((each) => targets.includes(each))
    const { failed, dropped } = await refreshAll(
      adapters.filter((each) => isConcerned(each) || (was.looksAgain && each.followsReturn)),
      // The user looks for what they have just saved themselves.
      was.isNews || was.looksAgain ? scroll.holdRows : () => {},
    )
    running = false
    scroll.restore()
    if (closed) return

    panel.show({ failed: failed.filter(isConcerned).flatMap((adapter) => adapter.targets) })
    const hasMoved = viewOf(panel.adapters()) !== view
    const again = isWaiting() || (dropped && (hasMoved || !retried))
    retried = dropped
    if (dropped) {
      targets.forEach((target) => pending.add(target))
      isNews ||= was.isNews
      looksAgain ||= was.looksAgain
    }
    if (again) void pass()
    if (!running) panel.onSettled()
  }

  async function refreshAll(concerned: readonly Adapter[], beforeDrawing: () => void) {
    const view = viewOf(panel.adapters())
    let dropped = false
    const isStillValid = () => {
      const now = panel.adapters()
      const valid = !closed && !hasEdits(now) && viewOf(now) === view
      if (valid) beforeDrawing()
      else dropped = true
      return valid
    }
    const outcomes = await Promise.allSettled(
      concerned.map(({ refresh }) =>
        withinLimit(async (isOver) => refresh?.(() => !isOver() && isStillValid())),
      ),
    )
    return {
      failed: concerned.filter((_, index) => outcomes[index]?.status === 'rejected'),
      dropped: dropped || outcomes.some((end) => end.status === 'fulfilled' && end.value === false),
    }
  }

  // Adapters report one after the other: a pass looks at them when all have.
  const resume = () => {
    if (isWaiting()) queueMicrotask(() => void pass())
  }

  return {
    /** Something changed, maybe by the panel's own doing: refreshes the adapters that depend on it. */
    queue(targets: readonly string[], isOwn = false) {
      const watched = new Set(
        panel.adapters().flatMap(({ refresh, targets: own }) => (refresh ? own : [])),
      )
      const heard = targets.filter((target) => watched.has(target))
      heard.forEach((target) => pending.add(target))
      if (heard.length > 0 && !isOwn) isNews = true
      retried = false
      resume()
    },
    /** Loads all that follows a user who comes back. */
    lookAgain() {
      looksAgain = panel.adapters().some(({ followsReturn }) => followsReturn)
      retried = false
      resume()
    },
    /** The panel may have become ready for what waits. */
    resume,
    isPending: () => running || pending.size > 0,
    close() {
      closed = true
      pending.clear()
      looksAgain = false
    },
  }
}

/** A request that hangs would keep the panel from all further news. */
const MAX_REFRESH_MS = 30_000

async function withinLimit<Result>(work: (isOver: () => boolean) => Promise<Result>) {
  let isOver = false
  let limit: ReturnType<typeof setTimeout> | undefined
  const ended = new Promise<never>((_, fail) => {
    limit = setTimeout(() => {
      isOver = true
      fail(new Error('It takes too long.'))
    }, MAX_REFRESH_MS)
  })
  return Promise.race([work(() => isOver), ended]).finally(() => clearTimeout(limit))
}

/** What the user looks at. Adapters change places whenever one of them renders. */
function viewOf(adapters: readonly Adapter[]): string {
  return adapters
    .filter(({ facts }) => facts.view || facts.selected)
    .map(({ facts }) => JSON.stringify([facts.view, facts.selected]))
    .sort()
    .join('\n')
}

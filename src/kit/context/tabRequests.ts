interface TabRequest {
  panel: string
  tab: string
  isStillCurrent(): boolean
  expires: number
}

type OpenTab = (tab: string) => void

const KEPT_FOR_MS = 5000

/**
 * Bridges the time between "open this panel on that tab" and the moment at which the panel is there
 * and free to change its tab. Only the newest request counts.
 */
export function createTabRequests() {
  const handlers = new Map<string, OpenTab>()
  let waiting: TabRequest | null = null

  function deliver() {
    if (!waiting) return
    const { panel, tab, isStillCurrent, expires } = waiting
    const isOver = Date.now() > expires || !isStillCurrent()
    const open = handlers.get(panel)
    if (!isOver && !open) return
    waiting = null
    if (!isOver) open?.(tab)
  }

  return {
    request(panel: string, tab: string, isStillCurrent: () => boolean) {
      waiting = { panel, tab, isStillCurrent, expires: Date.now() + KEPT_FOR_MS }
      deliver()
    },
    /** Returns its own removal, which leaves a later handler of the same panel alone. */
    handle(panel: string, open: OpenTab): () => void {
      handlers.set(panel, open)
      queueMicrotask(deliver)
      return () => {
        if (handlers.get(panel) === open) handlers.delete(panel)
      }
    },
  }
}

interface TabRequest {
  panel: string
  tab: string
  isStillCurrent(): boolean
  expires: number
}

type OpenTab = (tab: string) => void

const KEPT_FOR_MS = 5000

/**
 * Keeps the assistant's request to open a tab until the panel is ready to switch tabs. A newer
 * request replaces it.
 */
export function createPanelTabRequestDispatcher() {
  const handlers = new Map<string, OpenTab>()
  let waiting: TabRequest | null = null

  function openRequestedTab() {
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
      openRequestedTab()
    },
    /**
     * Registers the function that opens the tabs of a panel. Call the returned function to remove
     * it.
     */
    registerHandler(panel: string, open: OpenTab): () => void {
      handlers.set(panel, open)
      queueMicrotask(openRequestedTab)
      return () => {
        if (handlers.get(panel) === open) handlers.delete(panel)
      }
    },
  }
}

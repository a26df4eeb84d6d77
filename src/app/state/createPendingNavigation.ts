import type { PanelId } from '../../lib/panels.ts'

interface PanelTransition {
  from: PanelId | null
  to: PanelId | null
}

interface PanelAccess {
  isOpen: (id: PanelId) => boolean
  /** Marks a panel that is about to open, so that the conversation can make room for it. */
  setOpening: (id: PanelId, isOpening: boolean) => void
}

/**
 * Delays navigation until the closing panels have slid out. Only one navigation can be pending: a
 * later one replaces it.
 */
export function createPendingNavigation({ isOpen, setOpening }: PanelAccess) {
  let pending: (PanelTransition & { showNow: () => void; timer: Timer }) | null = null

  function cancelNavigation() {
    clearTimeout(pending?.timer)
    if (pending?.to) setOpening(pending.to, false)
    pending = null
  }

  return {
    /** Calls `show` after `afterMs`. If `show` opens a panel, its id has to be passed as `to`. */
    schedule(
      show: () => void,
      afterMs: number,
      { from = null, to = null }: Partial<PanelTransition> = {},
    ) {
      cancelNavigation()
      // Call `show` directly if there is no delay. Even a timer of 0 ms would leave one frame in
      // which neither panel is visible.
      if (afterMs === 0) return show()
      const showNow = () => {
        clearTimeout(timer)
        pending = null
        show()
        if (to) setOpening(to, false)
      }
      const timer = setTimeout(showNow, afterMs)
      pending = { from, to, showNow, timer }
      if (to) setOpening(to, true)
    },
    cancelTo(id: PanelId) {
      if (pending?.to === id) cancelNavigation()
    },
    cancelFromOrTo(id: PanelId) {
      if (pending?.from === id || pending?.to === id) cancelNavigation()
    },
    /**
     * Returns a function that opens the pending panel immediately, without waiting for the closing
     * panels to slide out. Null if no panel is pending.
     */
    getPanelOpener(): (() => void) | null {
      if (!pending || (pending.from && isOpen(pending.from))) return null
      return pending.showNow
    },
  }
}

type Timer = ReturnType<typeof setTimeout>

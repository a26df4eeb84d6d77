import type { PanelId } from '../../lib/panels.ts'

interface PanelTransition {
  /** The panel that the user is leaving. */
  from: PanelId | null
  /** The panel that is about to open. Null if the navigation shows something else. */
  to: PanelId | null
}

interface PendingNavigation extends PanelTransition {
  timer: ReturnType<typeof setTimeout>
  /** Called by the timer, or earlier to skip the rest of the delay. */
  finish: () => void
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
  let pending: PendingNavigation | null = null

  function cancelNavigation() {
    clearTimeout(pending?.timer)
    if (pending?.to) setOpening(pending.to, false)
    pending = null
  }

  return {
    /** Calls `show` after `afterMs`. If `show` opens a panel, its id has to be passed as `to`. */
    scheduleNavigation(
      show: () => void,
      afterMs: number,
      { from = null, to = null }: Partial<PanelTransition> = {},
    ) {
      cancelNavigation()
      // Call `show` directly if there is no delay. Even a timer of 0 ms would leave one frame in
      // which neither panel is visible.
      if (afterMs === 0) return show()
      const finish = () => {
        clearTimeout(timer)
        pending = null
        show()
        if (to) setOpening(to, false)
      }
      const timer = setTimeout(finish, afterMs)
      pending = { from, to, timer, finish }
      if (to) setOpening(to, true)
    },
    cancelNavigationTo(id: PanelId) {
      if (pending?.to === id) cancelNavigation()
    },
    /** Cancels the pending navigation if it leads from or to this panel. */
    cancelNavigationFromOrTo(id: PanelId) {
      if (pending?.from === id || pending?.to === id) cancelNavigation()
    },
    /**
     * Returns a function that finishes the pending navigation without waiting for the rest of the
     * delay. The browser's Back uses it to go back from what is about to appear. Returns null if no
     * navigation is pending, or if the panel that the user is leaving is still open: Back then
     * applies to that panel.
     */
    getNavigationFinisher(): (() => void) | null {
      if (!pending || (pending.from && isOpen(pending.from))) return null
      return pending.finish
    },
  }
}

import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import type { Panels } from '../state/panels.ts'
import { getPreviousPanels } from './backLinks.ts'

/**
 * Closing one of these panels counts as navigation: after that, the assistant no longer opens
 * panels for earlier messages.
 */
const NAVIGATES_ON_CLOSE: readonly PanelId[] = ['users', 'user_edit']

/**
 * Asks the user before unsaved input in the panel is discarded. Returns whether the panel can be
 * closed.
 */
export const confirmPanelClose = (panels: Panels, id: PanelId): boolean =>
  panels.getInputTracker(id)?.confirmClose() ?? true

/** Closes a panel. Returns false if the user wants to keep it open. */
export function closePanel({ panels, layout }: App, id: PanelId): boolean {
  if (!confirmPanelClose(panels, id)) return false
  if (NAVIGATES_ON_CLOSE.includes(id)) panels.countNavigation()
  panels.close(id)
  unmountUnreachablePanels(panels)
  layout.collapse(id)
  return true
}

/**
 * Unmounts closed panels that were kept for back navigation if no open panel can lead back to them
 * anymore.
 */
function unmountUnreachablePanels(panels: Panels): void {
  const states = panels.getState()
  const openPanels = panels.registered.map(({ id }) => id).filter((id) => states[id]?.isOpen)
  const reachablePanels = openPanels.flatMap((id) => getPreviousPanels(panels, id))
  panels.setPanelsKeptForBack(reachablePanels.filter((id) => states[id]?.isKeptForBack))
}

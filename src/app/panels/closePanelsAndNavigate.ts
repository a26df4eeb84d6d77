import type { PanelId } from '../../lib/panels.ts'
import { getPanelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { createStillHereCheck } from './createStillHereCheck.ts'
import { confirmPanelClose } from './closePanel.ts'
import type { PanelDestination } from './destinations.ts'

/** Time, in ms, that a closing panel needs to slide out. */
export const CLOSE_ANIMATION_MS = 320

/**
 * Closes all panels, then calls `navigate`, unless the user has navigated elsewhere in the meantime.
 * Does nothing if the user wants to keep unsaved input.
 */
export function closePanelsAndNavigate(app: App, navigate: () => void): void {
  if (!confirmAndCloseAllPanels(app)) return
  // Create the check after closing the panels, because that counts as navigation, too.
  const isStillHere = createStillHereCheck(app)
  app.panels.scheduleNavigation(() => {
    if (isStillHere()) navigate()
  }, CLOSE_ANIMATION_MS)
}

/**
 * Closes all panels, then opens the given one, even if the user has switched to another conversation
 * in the meantime. Does nothing if the user wants to keep unsaved input.
 */
export function closePanelsAndOpenPanel(app: App, { panel, target }: PanelDestination): void {
  // The delay depends on whether the panel is open now, so calculate it before closing all panels.
  const delay = getDelayBeforeOpening(app, panel)
  if (!confirmAndCloseAllPanels(app)) return
  app.panels.scheduleNavigation(() => app.panels.open(panel, target), delay, { to: panel })
  void app.panels.loadPanelCode(panel)
}

/** Returns how long the given panel has to wait for the closing ones, in ms. */
export function getDelayBeforeOpening({ panels, layout }: App, panel: PanelId): number {
  // If the panel is already open, it has to close first, too.
  if (panels.getState()[panel]?.isOpen) return CLOSE_ANIMATION_MS
  // A panel that covers the page opens over the closing ones, so that the conversation isn't
  // visible in between.
  return getPanelLayout(panel, layout.getState()).coversPage ? 0 : CLOSE_ANIMATION_MS
}

/** Asks about unsaved input first. Returns false if the user wants to keep it. */
function confirmAndCloseAllPanels({ panels, menus, layout }: App): boolean {
  if (!panels.registered.every(({ id }) => confirmPanelClose(panels, id))) return false
  panels.countNavigation()
  for (const { id } of panels.registered) panels.close(id)
  // Also unmount closed panels that the user could go back to until now.
  panels.setPanelsKeptForBack([])
  layout.collapse()
  if (menus.getState().open === 'tools') menus.close()
  return true
}

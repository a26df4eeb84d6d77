import type { PanelId } from '../../lib/panels.ts'
import { getPanelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { createStillHereCheck } from './createStillHereCheck.ts'
import { confirmPanelClose } from './closePanel.ts'

/** Time, in ms, that a closing panel needs to slide out. */
export const CLOSE_ANIMATION_MS = 320

/**
 * Returns how long to wait before the next panel opens. A panel that covers the page opens over the
 * closing ones without delay, so that the conversation isn't visible in between. A panel that is
 * already open has to close first.
 */
export const getDelayBeforeNextPanel = (
  { panels, layout }: App,
  nextPanel: PanelId | null,
): number =>
  nextPanel &&
  !panels.getState()[nextPanel]?.isOpen &&
  getPanelLayout(nextPanel, layout.getState()).coversPage
    ? 0
    : CLOSE_ANIMATION_MS

/**
 * Closes all panels, then calls `openNext`. Without a `nextPanel`, it isn't called if the user has
 * navigated elsewhere in the meantime. If there is unsaved input, asks for confirmation first, and
 * returns false if the user wants to stay.
 */
export function closePanelsAndNavigate(
  app: App,
  openNext: () => void,
  nextPanel: PanelId | null = null,
): boolean {
  const { panels, menus, layout } = app
  if (!panels.registered.every(({ id }) => confirmPanelClose(panels, id))) return false
  const wait = getDelayBeforeNextPanel(app, nextPanel)
  panels.countNavigation()
  for (const { id } of panels.registered) panels.close(id)
  panels.setPanelsKeptForBack([])
  layout.collapse()
  if (menus.getState().open === 'tools') menus.close()
  const isStillHere = createStillHereCheck(app)
  const openNextIfAllowed = () => {
    // If the next step is a panel, open it even if the user has switched to another conversation in
    // the meantime. Show anything else only if they haven't.
    if (nextPanel || isStillHere()) openNext()
  }
  panels.scheduleNavigation(openNextIfAllowed, wait, { to: nextPanel })
  return true
}

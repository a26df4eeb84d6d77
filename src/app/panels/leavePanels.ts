import type { PanelId } from '../../lib/panels.ts'
import { getPanelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { captureNavigation } from './captureNavigation.ts'
import { confirmClose } from './closePanel.ts'

/** Time that a closing panel needs to slide out. */
export const CLOSE_ANIMATION_MS = 320

/**
 * How long to wait before `to` opens. A panel that covers the page opens over the closing ones
 * without delay, so that the conversation doesn't flash up. A panel that is already open has to
 * close first.
 */
export const getCloseDelayMs = ({ panels, layout }: App, to: PanelId | null): number =>
  to && !panels.getState()[to]?.isOpen && getPanelLayout(to, layout.getState()).coversPage
    ? 0
    : CLOSE_ANIMATION_MS

/**
 * Closes all panels, after asking about unsaved input, and calls `show` when they have slid out.
 * `show` isn't called if the user has navigated elsewhere in the meantime. Returns false if the
 * user wants to stay.
 */
export function leavePanels(app: App, show: () => void, to: PanelId | null = null): boolean {
  const { panels, menus, layout } = app
  if (!panels.registered.every(({ id }) => confirmClose(panels, id))) return false
  const wait = getCloseDelayMs(app, to)
  panels.navigate()
  for (const { id } of panels.registered) panels.close(id)
  panels.keep([])
  layout.restore()
  if (menus.getState().open === 'tools') menus.close()
  const isStillHere = captureNavigation(app)
  const showUnlessGone = () => {
    // A panel can open beside any conversation, but anything else only belongs to the current one.
    if (to || isStillHere()) show()
  }
  panels.showNext(showUnlessGone, wait, { to })
  return true
}

import type { PanelId } from '../../lib/panels.ts'
import { panelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { captureNavigation } from './captureNavigation.ts'
import { confirmClose } from './closePanel.ts'

/** A closing panel needs this long to slide out of the page. */
export const LEAVING_MS = 320

/**
 * One that covers the page comes over those that leave: else the conversation would flash up. One
 * that is open itself leaves first, and begins anew.
 */
export const leavingMs = ({ panels, layout }: App, to: PanelId | null): number =>
  to && !panels.getState()[to]?.isOpen && panelLayout(to, layout.getState()).overlay
    ? 0
    : LEAVING_MS

/**
 * Closes all panels, asking first about unsaved edits, and calls `show` when they have left the
 * page. Whoever goes elsewhere meanwhile gets there: then `show` is never called.
 */
export function leavePanels(app: App, show: () => void, to: PanelId | null = null): boolean {
  const { panels, menus, layout } = app
  if (!panels.registered.every(({ id }) => confirmClose(panels, id))) return false
  const wait = leavingMs(app, to)
  panels.navigate()
  for (const { id } of panels.registered) panels.close(id)
  panels.keep([])
  layout.restore()
  if (menus.getState().open === 'tools') menus.close()
  const isStillHere = captureNavigation(app)
  const showUnlessGone = () => {
    // A panel comes beside any conversation.
    if (to || isStillHere()) show()
  }
  panels.showNext(showUnlessGone, wait, { to })
  return true
}

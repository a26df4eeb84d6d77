import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import { mayClose } from './closePanel.ts'

/** A closing panel needs this long to slide out of the page. */
export const LEAVING_MS = 320

/**
 * Closes all panels, asking first about unsaved edits, and calls `show` when they have left the
 * page. Whoever goes elsewhere meanwhile gets there: then `show` is never called.
 */
export function leavePanels(
  { panels, menus, layout }: App,
  show: () => void,
  to: PanelId | null = null,
): boolean {
  if (!panels.registered.every(({ id }) => mayClose(panels, id))) return false
  panels.navigate()
  for (const { id } of panels.registered) panels.close(id)
  panels.keep([])
  layout.restore()
  if (menus.getState().open === 'tools') menus.close()
  panels.showNext(show, LEAVING_MS, { to })
  return true
}

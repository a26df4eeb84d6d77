import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import { closePanel } from './closePanel.ts'
import { leavingMs } from './leavePanels.ts'
import { canOpen, type Opening } from './destinations.ts'
import { findWayBack, panelsBehind, RETURNS_ON_CLOSE } from './waysBack.ts'

/**
 * These panels slide past each other, so the next one doesn't wait until the previous one has
 * closed.
 */
const AT_ONCE: readonly PanelId[] = ['routines', 'routine_runs', 'routine_findings', 'routine_edit']

/** Goes from one panel to a related one, which opens when the first has closed. */
export function stepTo(app: App, from: PanelId, opening: Opening): void {
  const { panels } = app
  const { panel, target } = opening
  // Ignore a late response if the user has closed the panel in the meantime.
  if (!panels.getState()[from]?.isOpen) return
  const isKept = (id: PanelId) => panels.getState()[id]?.isKept === true
  // Don't keep a panel whose unsaved input the user discards on the way, or the input would
  // reappear.
  const left = panels.typed(from)?.isDirty() ? [] : [from]
  const ahead = [panel, ...panelsBehind(panels, panel, target)]
  const kept = ahead.filter((id) => isKept(id) || left.includes(id))
  const wait = AT_ONCE.includes(from) ? 0 : leavingMs(app, panel)
  if (!canOpen(app, opening) || !closePanel(app, from)) return
  panels.keep(kept)
  void panels.load(panel)
  panels.showNext(() => panels.open(panel, target), wait, { from, to: panel })
}

/**
 * Goes back to the panel that this one was opened from, as the user left it. If there is none, only
 * closes this one.
 */
export function stepBack(app: App, from: PanelId): void {
  const to = findWayBack(app.panels, from)?.to
  if (!to) closePanel(app, from)
  else
    stepTo(app, from, {
      ...to,
      target: { ...app.panels.getState()[to.panel]?.target, ...to.target },
    } as Opening)
}

/**
 * Goes back after a moment, so that the user can see that a new record was saved. Stays if the user
 * has typed more.
 */
export const stepBackSoon = (app: App, from: PanelId) =>
  app.panels.showNext(() => app.panels.typed(from)?.isDirty() || stepBack(app, from), 600, { from })

/** Handles the panel's close button. */
export function dismissPanel(app: App, id: PanelId): void {
  // Navigation from or to this panel may still be pending.
  app.panels.cancelNextOf(id)
  if (!app.panels.getState()[id]?.isOpen) return
  if (RETURNS_ON_CLOSE.includes(id)) stepBack(app, id)
  else closePanel(app, id)
}

import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import { closePanel } from './closePanel.ts'
import { leavingMs } from './leavePanels.ts'
import { canOpen, type Opening } from './destinations.ts'
import { findWayBack, panelsBehind, RETURNS_ON_CLOSE } from './waysBack.ts'

/** These slide past each other. */
const AT_ONCE: readonly PanelId[] = ['routines', 'routine_runs', 'routine_findings', 'routine_edit']

/** Leads from one panel to a related one, which opens when the first has left. */
export function stepTo(app: App, from: PanelId, opening: Opening): void {
  const { panels } = app
  const { panel, target } = opening
  // A late answer leads nobody on who has left meanwhile.
  if (!panels.getState()[from]?.isOpen) return
  const isKept = (id: PanelId) => panels.getState()[id]?.isKept === true
  // What the user gives up on the way must not be there again.
  const left = panels.typed(from)?.isDirty() ? [] : [from]
  const ahead = [panel, ...panelsBehind(panels, panel, target)]
  const kept = ahead.filter((id) => isKept(id) || left.includes(id))
  const wait = AT_ONCE.includes(from) ? 0 : leavingMs(app, panel)
  if (!canOpen(app, opening) || !closePanel(app, from)) return
  panels.keep(kept)
  void panels.load(panel)
  panels.showNext(() => panels.open(panel, target), wait, { from, to: panel })
}

/** Leads to where the panel was opened from, which is as the user left it; else it just closes. */
export function stepBack(app: App, from: PanelId): void {
  const to = findWayBack(app.panels, from)?.to
  if (!to) closePanel(app, from)
  else
    stepTo(app, from, {
      ...to,
      target: { ...app.panels.getState()[to.panel]?.target, ...to.target },
    } as Opening)
}

/** The same once the user has seen that a new record was saved. Whoever types on meanwhile stays. */
export const stepBackSoon = (app: App, from: PanelId) =>
  app.panels.showNext(() => app.panels.typed(from)?.isDirty() || stepBack(app, from), 600, { from })

/** What a panel's own close control does. */
export function dismissPanel(app: App, id: PanelId): void {
  // It may be on its way elsewhere.
  app.panels.cancelNextOf(id)
  if (!app.panels.getState()[id]?.isOpen) return
  if (RETURNS_ON_CLOSE.includes(id)) stepBack(app, id)
  else closePanel(app, id)
}

import { confirmAction } from '../../kit/ui/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import type { Panels } from '../state/panels.ts'

/** What a panel's own close control does. */
export function closePanel({ panels, layout }: App, id: PanelId): void {
  if (!mayClose(panels, id)) return
  panels.close(id)
  layout.restore(id)
}

/** Asks the user when the panel holds edits that would be lost. */
export function mayClose(panels: Panels, id: PanelId): boolean {
  const question = panels.definition(id)?.leaveQuestion
  const panel = panels.getState()[id]
  return !question || !panel?.isOpen || !panel.unsaved || confirmAction(question)
}

import type { App } from '../state/app.ts'
import { leavePanels } from './leavePanels.ts'
import type { Opening } from './openings.ts'

/** Opens a panel in place of all others. Its code is on its way while they leave. */
export function openPanelExclusive(app: App, { panel, on }: Opening): void {
  if (!app.panels.definition(panel)) return
  if (leavePanels(app, () => app.panels.open(panel, on))) void app.panels.load(panel)
}

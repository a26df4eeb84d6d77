import { showUnsavedNotices } from '../../kit/context/index.ts'
import { isPhoneLayout } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { leavePanels } from './leavePanels.ts'
import { canOpen, type Opening } from './destinations.ts'

/**
 * Opens a panel in place of all others. Its code is on its way while they leave. One that is open
 * and holds typed text only comes to the front, and says why it stays as it is.
 */
export function openPanelExclusive(app: App, opening: Opening): void {
  const { panel, target } = opening
  if (!canOpen(app, opening)) return
  if (needsMoreRoom(opening)) return app.dialogs.show({ name: 'creatives_notice' })
  if (app.panels.typed(panel)?.isDirty()) {
    app.menus.close()
    app.panels.open(panel)
    return showUnsavedNotices(app.panels.hasUnsavedText)
  }
  if (leavePanels(app, () => app.panels.open(panel, target), panel)) void app.panels.load(panel)
}

/** Designing takes more room than a phone has; a project's design can be looked at anywhere. */
export const needsMoreRoom = ({ panel, target }: Opening): boolean =>
  panel === 'creatives' && !target?.selection && isPhoneLayout()

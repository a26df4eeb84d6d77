import { showUnsavedNotices } from '../../kit/context/index.ts'
import { isPhoneLayout } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { leavePanels } from './leavePanels.ts'
import { canOpen, type Opening } from './destinations.ts'

/**
 * Opens a panel in place of all others, and loads its code while they close. If the panel is
 * already open and has unsaved input, only brings it to the front and explains why it hasn't
 * changed.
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

/**
 * Returns whether the panel needs a larger screen. Designing isn't possible on phones, but a
 * project's designs can be viewed there.
 */
export const needsMoreRoom = ({ panel, target }: Opening): boolean =>
  panel === 'creatives' && !target?.selection && isPhoneLayout()

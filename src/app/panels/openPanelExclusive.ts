import { showUnsavedNotices } from '../../kit/context/index.ts'
import { isPhoneLayout } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { closePanelsAndOpenPanel } from './closePanelsAndNavigate.ts'
import { canOpenDestination, type PanelDestination } from './destinations.ts'

/**
 * Opens a panel in place of all others, and loads its code while they close. If the panel is
 * already open and has unsaved input, only brings it to the front, with a notice about that input.
 */
export function openPanelExclusive(app: App, destination: PanelDestination): void {
  const { panel } = destination
  if (!canOpenDestination(app, destination)) return
  if (needsLargerScreen(destination)) return app.dialogs.show({ name: 'creatives_notice' })
  if (app.panels.getInputTracker(panel)?.hasUnsavedInput()) {
    app.menus.close()
    app.panels.open(panel)
    return showUnsavedNotices(app.panels.hasUnsavedInput)
  }
  closePanelsAndOpenPanel(app, destination)
}

/**
 * Returns whether the panel needs a larger screen than this device has. Designing isn't possible on
 * phones, but a project's designs can be viewed there.
 */
export const needsLargerScreen = ({ panel, target }: PanelDestination): boolean =>
  panel === 'creatives' && !target?.selection && isPhoneLayout()

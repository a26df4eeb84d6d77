import type { App } from '../state/app.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import type { Destination } from './destinations.ts'

/** Opens a panel in place of the others, or a dialog on top of them. */
export function openPanelOrDialog(app: App, destination: Destination): void {
  if ('panel' in destination) return openPanelExclusive(app, destination)
  app.menus.close()
  app.dialogs.show(destination)
}

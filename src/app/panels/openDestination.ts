import type { App } from '../state/app.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import type { Destination } from './destinations.ts'

/** A panel takes the place of the others; a dialog leaves them where they are. */
export function openDestination(app: App, destination: Destination): void {
  if ('panel' in destination) return openPanelExclusive(app, destination)
  app.menus.close()
  app.dialogs.show(destination)
}

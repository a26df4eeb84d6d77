import type { App } from '../state/app.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import type { Place } from './places.ts'

/** A panel takes the place of the others; a dialog leaves them where they are. */
export function openPlace(app: App, place: Place): void {
  if ('panel' in place) return openPanelExclusive(app, place)
  app.menus.close()
  app.dialogs.show(place)
}

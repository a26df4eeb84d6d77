import { isPhoneLayout } from '../../kit/ui/index.ts'
import type { App } from '../state/app.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

/** Designing takes room: a phone says so in place of the panel. */
export function openCreatives(app: App): void {
  if (isPhoneLayout()) app.dialogs.show({ name: 'creatives_notice' })
  else openPanelExclusive(app, { panel: 'creatives' })
}

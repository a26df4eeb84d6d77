import { announce } from '../../lib/events.ts'
import type { App } from '../state/app.ts'
import { CLIENT_NAMES } from './clientNames.ts'
import { leavePanels } from './leavePanels.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'

/** Opens what the dashboard or a message names; an unknown name or a missing detail opens nothing. */
export function openPanelByName(app: App, name: string, id?: number, extra?: string): void {
  if (name === 'messages') return void leavePanels(app, () => announce('quorvin:open-messages'))
  const named = Object.hasOwn(CLIENT_NAMES, name) ? CLIENT_NAMES[name] : undefined
  const opening = typeof named === 'function' ? named(id, extra) : named
  if (opening) openPanelExclusive(app, opening)
}

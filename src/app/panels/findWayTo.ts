import { announce } from '../../lib/events.ts'
import type { App } from '../state/app.ts'
import { CLIENT_NAMES } from './clientNames.ts'
import { leavePanels } from './leavePanels.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { canOpen, findCalled } from './places.ts'

/** What opens the place that the dashboard calls by this name, if there is one. */
export function findWayTo(
  app: App,
  name: string,
  id?: number,
  extra?: string,
): (() => void) | undefined {
  if (name === 'messages')
    return () => void leavePanels(app, () => announce('quorvin:open-messages'))
  const named = Object.hasOwn(CLIENT_NAMES, name)
    ? CLIENT_NAMES[name]
    : findCalled(app.panels.registered, 'dashboard', name)
  const opening = typeof named === 'function' ? named(id, extra) : named
  return opening && canOpen(app, opening) ? () => openPanelExclusive(app, opening) : undefined
}

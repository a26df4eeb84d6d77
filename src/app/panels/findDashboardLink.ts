import { emitAppEvent } from '../../lib/events.ts'
import type { App } from '../state/app.ts'
import { DASHBOARD_NAMES } from './dashboardNames.ts'
import { leavePanels } from './leavePanels.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { canOpenDestination, findPanelByName } from './destinations.ts'

/**
 * Returns a function that opens the panel for which the dashboard uses this name. Returns undefined
 * if there is no such panel, or if it can't be opened.
 */
export function findDashboardLink(
  app: App,
  name: string,
  id?: number,
  extra?: string,
): (() => void) | undefined {
  if (name === 'messages')
    return () => void leavePanels(app, () => emitAppEvent('quorvin:open-messages'))
  const named = Object.hasOwn(DASHBOARD_NAMES, name)
    ? DASHBOARD_NAMES[name]
    : findPanelByName(app.panels.registered, 'dashboard', name)
  const destination = typeof named === 'function' ? named(id, extra) : named
  return destination && canOpenDestination(app, destination)
    ? () => openPanelExclusive(app, destination)
    : undefined
}

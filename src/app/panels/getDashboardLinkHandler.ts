import { emitAppEvent } from '../../lib/events.ts'
import type { App } from '../state/app.ts'
import { DASHBOARD_NAMES } from './dashboardNames.ts'
import { closePanelsAndNavigate } from './closePanelsAndNavigate.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { canOpenDestination, findPanelDestinationByName } from './destinations.ts'

/**
 * Returns a function that opens the panel for which the dashboard uses this name. Returns undefined
 * if there is no such panel, or if it can't be opened.
 */
export function getDashboardLinkHandler(
  app: App,
  targetName: string,
  recordId?: number,
  targetDetail?: string,
): (() => void) | undefined {
  if (targetName === 'messages')
    return () => closePanelsAndNavigate(app, () => emitAppEvent('quorvin:open-messages'))
  const named = Object.hasOwn(DASHBOARD_NAMES, targetName)
    ? DASHBOARD_NAMES[targetName]
    : findPanelDestinationByName(app.panels.registered, 'dashboard', targetName)
  const destination = typeof named === 'function' ? named(recordId, targetDetail) : named
  return destination && canOpenDestination(app, destination)
    ? () => openPanelExclusive(app, destination)
    : undefined
}

import { emitResourceChanged, showUnsavedNotices } from '../../kit/context/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { openPanelExclusive } from '../panels/openPanelExclusive.ts'
import type { App } from '../state/app.ts'
import { createStaleResourceFinder } from './refreshTargets.ts'
import { routeWorkspaceOpen } from './routeWorkspaceOpen.ts'
import { hasAnyUnsavedEdits } from './hasAnyUnsavedEdits.ts'

/**
 * Creates the handler for events that the assistant sends with its answers, for example to open a
 * panel or to reload changed data.
 */
export function createUiEventHandler(app: App) {
  const findStaleResources = createStaleResourceFinder()

  return function handleUiEvent(event: UiEvent): void {
    if (event.type === 'workspace_open') return routeWorkspaceOpen(app, event)
    const resources = findStaleResources(event)
    emitResourceChanged(resources, event)
    if (resources.includes('email_preferences')) emitAppEvent('quorvin:email-preferences-updated')
    if (resources.includes('plans')) openChangedPlanIfRequested(app, event)
  }
}

function openChangedPlanIfRequested(app: App, event: UiEvent) {
  const id = Number(event['focus_resource_id'] ?? event['resource_id'])
  const isWanted = event['open'] === true && event.type === 'resource_changed'
  if (!isWanted || !Number.isInteger(id) || id <= 0 || app.panels.getState().plans?.isOpen) return
  if (hasAnyUnsavedEdits(app)) showUnsavedNotices(app.panels.hasUnsavedInput)
  else openPanelExclusive(app, { panel: 'plans', target: { focusPlanId: id } })
}

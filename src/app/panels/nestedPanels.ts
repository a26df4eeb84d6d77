import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import type { Panels } from '../state/panels.ts'
import { closePanel } from './closePanel.ts'
import { getDelayBeforeOpening } from './closePanelsAndNavigate.ts'
import { canOpenDestination, type PanelDestination } from './destinations.ts'
import { findBackLink, getPreviousPanels } from './backLinks.ts'

/**
 * When the user goes from one of these panels to another panel, the new one opens immediately and
 * slides in while the old one slides out. Other panels usually have to close first.
 */
const REPLACED_WITHOUT_DELAY: readonly PanelId[] = [
  'routines',
  'routine_runs',
  'routine_findings',
  'routine_edit',
]

/**
 * Panels that return to the previous panel when the user clicks their close button, and not only
 * with their back link.
 */
const RETURNS_ON_CLOSE: readonly PanelId[] = [
  'website_conversation',
  'blog_add_site',
  'blog_edit_site',
  'blog_posts',
  'blog_add_post',
  'blog_preview',
  'workflow_logs',
]

/** Goes from one panel to a related one, which opens when the first has closed. */
export function replacePanel(app: App, closingPanel: PanelId, destination: PanelDestination): void {
  const { panels } = app
  const { panel, target } = destination
  // This may be called after a request. Do nothing if the user has closed the panel in the
  // meantime.
  if (!panels.getState()[closingPanel]?.isOpen) return
  if (!canOpenDestination(app, destination)) return

  // Both depend on the state of the panels before the first one closes.
  const panelsToKeep = getPanelsToKeepForBack(panels, closingPanel, destination)
  const delay = REPLACED_WITHOUT_DELAY.includes(closingPanel)
    ? 0
    : getDelayBeforeOpening(app, panel)

  if (!closePanel(app, closingPanel)) return
  panels.setPanelsKeptForBack(panelsToKeep)
  void panels.loadPanelCode(panel)
  panels.scheduleNavigation(() => panels.open(panel, target), delay, {
    from: closingPanel,
    to: panel,
  })
}

/**
 * Returns the panels that stay mounted while they are closed, so that going back shows them
 * unchanged. For example, after going from `projects` to `project_view` and then to `project_edit`,
 * these are `projects` and `project_view`.
 */
function getPanelsToKeepForBack(
  panels: Panels,
  closingPanel: PanelId,
  { panel: nextPanel, target }: PanelDestination,
): PanelId[] {
  // If the user is going back now, the next panel was kept, and has to stay mounted until it opens.
  const relatedPanels = [nextPanel, ...getPreviousPanels(panels, nextPanel, target)]
  const alreadyKept = relatedPanels.filter((id) => panels.getState()[id]?.isKeptForBack)
  // Don't keep unsaved input in the closing panel. The user is about to discard it, and it would
  // reappear when they go back.
  const canKeepClosingPanel =
    relatedPanels.includes(closingPanel) && !panels.getInputTracker(closingPanel)?.hasUnsavedInput()
  return canKeepClosingPanel ? [...alreadyKept, closingPanel] : alreadyKept
}

/**
 * Goes back to the panel that this one was opened from, as the user left it. If there is none, only
 * closes this one.
 */
export function goBackFromPanel(app: App, from: PanelId): void {
  const { panel, target } = findBackLink(app.panels, from) ?? {}
  if (!panel) return void closePanel(app, from)
  const lastTarget = app.panels.getState()[panel]?.target
  replacePanel(app, from, { panel, target: { ...lastTarget, ...target } } as PanelDestination)
}

/**
 * Goes back to the previous panel after a short delay, so that the user can see that a new record
 * was saved. Stays if the user has typed more.
 */
export const goBackFromPanelAfterDelay = (app: App, from: PanelId) =>
  app.panels.scheduleNavigation(
    () => {
      if (!app.panels.getInputTracker(from)?.hasUnsavedInput()) goBackFromPanel(app, from)
    },
    600,
    { from },
  )

/** Handles the panel's close button. */
export function closePanelOrGoBack(app: App, id: PanelId): void {
  // Cancel navigation from or to this panel that hasn't finished yet.
  app.panels.cancelNavigationFromOrTo(id)
  if (!app.panels.getState()[id]?.isOpen) return
  if (RETURNS_ON_CLOSE.includes(id)) goBackFromPanel(app, id)
  else closePanel(app, id)
}

import { assistantResults } from '../../../creatives/index.ts'
import { WORKSPACE_PANELS, type PanelId } from '../../../lib/panels.ts'
import { needsLargerScreen, openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import { hasAnyUnsavedEdits } from '../../uiEvents/hasAnyUnsavedEdits.ts'
import type { Step } from '../steps.ts'

/** Panels of connected services in which users can edit something. */
const EDITING_PANELS: readonly PanelId[] = ['jira_workspace', 'jobnimbus_workspace']
/**
 * Panels that a new design can replace. If any other panel is open, the design waits until the user
 * closes it.
 */
const REPLACEABLE_PANELS = new Set<PanelId>([
  'creatives',
  ...WORKSPACE_PANELS.filter((id) => !EDITING_PANELS.includes(id)),
])

/** Opens the Creatives panel when the assistant has created a design, once per design. */
export const openCreations: Step = (app) => {
  const { account, panels } = app
  const openCreativesForNewestDesign = () => {
    const scope = account.getState().creativesScope
    const result = assistantResults.getNewest(
      assistantResults.store.getState(),
      'creative_design',
      scope,
    )
    if (!result) return
    const open = panels.registered.filter(({ id }) => {
      const panel = panels.getState()[id]
      return panel?.isOpen || panel?.isOpening
    })
    if (open.some(({ id }) => !REPLACEABLE_PANELS.has(id))) return
    const isStudioOpen = open.some(({ id }) => id === 'creatives')
    if (!isStudioOpen && hasAnyUnsavedEdits(app)) return
    if (!assistantResults.isFirstUse(result, 'open panel')) return
    if (!isStudioOpen && !needsLargerScreen({ panel: 'creatives' }))
      openPanelExclusive(app, { panel: 'creatives' })
  }
  // Wait for a microtask before checking which panels are open. When the user switches panels, the
  // old one closes just before the new one is marked as opening.
  const scheduleOpeningNewestDesign = () => queueMicrotask(openCreativesForNewestDesign)
  scheduleOpeningNewestDesign()
  return [
    assistantResults.store.subscribe(scheduleOpeningNewestDesign),
    panels.subscribe(scheduleOpeningNewestDesign),
  ]
}

import { results } from '../../../creatives/index.ts'
import { WORKSPACE_PANELS, type PanelId } from '../../../lib/panels.ts'
import { needsMoreRoom, openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import { wouldLoseEdits } from '../../uiEvents/wouldLoseEdits.ts'
import type { Step } from '../steps.ts'

/** Panels in which the user edits something, unlike in the other workspace panels. */
const EDITING_PANELS: readonly PanelId[] = ['jira_workspace', 'jobnimbus_workspace']
/** Panels that a new design can replace. It waits until the user has closed any other panel. */
const REPLACEABLE_PANELS = new Set<PanelId>([
  'creatives',
  ...WORKSPACE_PANELS.filter((id) => !EDITING_PANELS.includes(id)),
])

/** Opens the studio when the assistant has created a design, once per design. */
export const openCreations: Step = (app) => {
  const { account, panels } = app
  const openLatestDesign = () => {
    const scope = account.getState().creativesScope
    const result = results.getNewest(results.store.getState(), 'creative_design', scope)
    if (!result) return
    const open = panels.registered.filter(({ id }) => {
      const panel = panels.getState()[id]
      return panel?.isOpen || panel?.isOpening
    })
    if (open.some(({ id }) => !REPLACEABLE_PANELS.has(id))) return
    const isStudioOpen = open.some(({ id }) => id === 'creatives')
    if (!isStudioOpen && wouldLoseEdits(app)) return
    if (!results.isFirstUse(result, 'open panel')) return
    if (!isStudioOpen && !needsMoreRoom({ panel: 'creatives' }))
      openPanelExclusive(app, { panel: 'creatives' })
  }
  // When one panel closes, the next one may only be known in the following microtask.
  const scheduleCheck = () => queueMicrotask(openLatestDesign)
  scheduleCheck()
  return [results.store.subscribe(scheduleCheck), panels.subscribe(scheduleCheck)]
}

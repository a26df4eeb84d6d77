import { results } from '../../../creatives/index.ts'
import { WORKSPACE_PANELS, type PanelId } from '../../../lib/panels.ts'
import { needsMoreRoom, openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import { wouldLoseEdits } from '../../uiEvents/wouldLoseEdits.ts'
import type { Step } from '../steps.ts'

/** Panels in which the user edits something, unlike in the other workspace panels. */
const WORKPLACES: readonly PanelId[] = ['jira_workspace', 'jobnimbus_workspace']
/** Panels that a new design can replace. It waits until the user has closed any other panel. */
const GIVES_WAY = new Set<PanelId>([
  'creatives',
  ...WORKSPACE_PANELS.filter((id) => !WORKPLACES.includes(id)),
])

/** Opens the studio when the assistant has created a design, once per design. */
export const openCreations: Step = (app) => {
  const { account, panels } = app
  const follow = () => {
    const scope = account.getState().creativesScope
    const result = results.of(results.store.getState(), 'creative_design', scope)
    if (!result) return
    const open = panels.registered.filter(({ id }) => {
      const panel = panels.getState()[id]
      return panel?.isOpen || panel?.isComing
    })
    if (open.some(({ id }) => !GIVES_WAY.has(id))) return
    const isThere = open.some(({ id }) => id === 'creatives')
    if (!isThere && wouldLoseEdits(app)) return
    if (!results.isFirstUse(result, 'open panel')) return
    if (!isThere && !needsMoreRoom({ panel: 'creatives' }))
      openPanelExclusive(app, { panel: 'creatives' })
  }
  // When one panel closes, the next one may only be known in the following microtask.
  const look = () => queueMicrotask(follow)
  look()
  return [results.store.subscribe(look), panels.subscribe(look)]
}

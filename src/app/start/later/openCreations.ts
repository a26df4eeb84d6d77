import { results } from '../../../creatives/index.ts'
import { WORKSPACE_PANELS, type PanelId } from '../../../lib/panels.ts'
import { needsMoreRoom, openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import { wouldLoseEdits } from '../../uiEvents/wouldLoseEdits.ts'
import type { Step } from '../steps.ts'

/** In these somebody is at work, as in every other panel. */
const WORKPLACES: readonly PanelId[] = ['jira_workspace', 'jobnimbus_workspace']
/** What may stay open: the design comes in its place. Every other panel is finished with first. */
const GIVES_WAY = new Set<PanelId>([
  'creatives',
  ...WORKSPACE_PANELS.filter((id) => !WORKPLACES.includes(id)),
])

/** Opens the studio for a design that the assistant has just made, once for each. */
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
  // While one panel closes, nobody knows yet which comes next.
  const look = () => queueMicrotask(follow)
  look()
  return [results.store.subscribe(look), panels.subscribe(look)]
}

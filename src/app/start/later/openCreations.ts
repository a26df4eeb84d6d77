import { results } from '../../../creatives/index.ts'
import { WORKSPACE_PANELS, type PanelId } from '../../../lib/panels.ts'
import { needsMoreRoom, openPanelExclusive } from '../../panels/openPanelExclusive.ts'
import type { Step } from '../steps.ts'

/** What may stay open: the design comes in its place. Every other panel is finished with first. */
const GIVES_WAY = new Set<PanelId>(['creatives', ...WORKSPACE_PANELS])

/** Opens the studio for a design that the assistant has just made, once for each. */
export const openCreations: Step = (app) => {
  const { account, panels } = app
  const follow = () => {
    const scope = account.getState().creativesScope
    const result = results.of(results.store.getState(), 'creative_design', scope)
    if (!result) return
    const open = panels.registered.filter(({ id }) => panels.getState()[id]?.isOpen)
    if (open.some(({ id }) => !GIVES_WAY.has(id))) return
    if (!results.isFirst(result, 'open panel')) return
    const isThere = open.some(({ id }) => id === 'creatives')
    if (!isThere && !needsMoreRoom({ panel: 'creatives' }))
      openPanelExclusive(app, { panel: 'creatives' })
  }
  follow()
  return [results.store.subscribe(follow), panels.subscribe(follow)]
}

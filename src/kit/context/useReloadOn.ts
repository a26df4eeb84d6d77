import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { listen } from '../../lib/events.ts'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { BehindContext, WorkspaceContext } from './panelContexts.ts'
import type { Resource } from './resources.ts'

/** Workspaces of outside services go by their service's name, and by their own. */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

const NONE: readonly ReloadTarget[] = []
const NOTHING = {}

/**
 * Loads something again when these resources have changed, and when the user comes back to the page;
 * with an empty list only then, without one never. In a panel, that waits until nothing is typed there.
 * Who loads it otherwise calls what this returns: nobody is told then that it failed.
 */
export function useReloadOn(
  targets: readonly ReloadTarget[] | undefined,
  refresh: RefreshPanel,
  { followsReturn = true } = {},
): () => void {
  const workspace = use(WorkspaceContext)
  const isBehind = use(BehindContext)
  const owner = useRef(null)
  const follows = targets !== undefined

  useLayoutEffect(() => {
    if (follows) workspace?.setAdapter(owner, { facts: NOTHING, targets, refresh, followsReturn })
  })
  useLayoutEffect(() => {
    if (follows && workspace) return () => workspace.removeAdapter(owner)
  }, [workspace, follows])

  // What is shown stays through a failure.
  const load = () => void Promise.resolve(refresh(() => true)).catch(() => {})
  const hear = useEffectEvent((changed: readonly unknown[]) => {
    if (targets?.some((target) => changed.includes(target))) load()
  })
  const lookAgain = useEffectEvent(() => {
    // What lies behind another panel loads when it comes.
    if (followsReturn && !isBehind) load()
  })
  useEffect(() => {
    // The workspace of a panel that is out of sight hears nothing.
    if (!follows || (workspace && !isBehind)) return
    const stops = [
      listen('quorvin:resource-changed', ({ targets: changed }) =>
        hear(Array.isArray(changed) ? changed : []),
      ),
      listen('quorvin:user-returned', () => lookAgain()),
    ]
    return () => stops.forEach((stop) => stop())
  }, [workspace, follows, isBehind])
  return () => workspace?.markLoaded(targets ?? NONE)
}

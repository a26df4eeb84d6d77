import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { listen } from '../../lib/events.ts'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { WorkspaceContext } from './PanelWorkspace.tsx'
import type { Resource } from './resources.ts'

/** Workspaces of outside services go by their service's name, and by their own. */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

const NONE: readonly ReloadTarget[] = []
const NOTHING = {}

/**
 * Loads something again when these resources have changed. In a panel, that waits until nothing is
 * typed there. Who loads it otherwise calls what this returns: nobody is told then that it failed.
 */
export function useReloadOn(
  targets: readonly ReloadTarget[] = NONE,
  refresh: RefreshPanel,
): () => void {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)
  const follows = targets.length > 0

  useLayoutEffect(() => {
    if (follows) workspace?.setAdapter(owner, { facts: NOTHING, targets, refresh })
  })
  useLayoutEffect(() => {
    if (follows && workspace) return () => workspace.removeAdapter(owner)
  }, [workspace, follows])

  const hear = useEffectEvent((changed: readonly unknown[]) => {
    // What is shown stays through a failure.
    if (targets.some((target) => changed.includes(target)))
      Promise.resolve(refresh(() => true)).catch(() => {})
  })
  useEffect(() => {
    if (!follows || workspace) return
    return listen('quorvin:resource-changed', ({ targets: changed }) =>
      hear(Array.isArray(changed) ? changed : []),
    )
  }, [workspace, follows])
  return () => workspace?.markLoaded(targets)
}

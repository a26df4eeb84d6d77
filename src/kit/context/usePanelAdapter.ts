import { use, useLayoutEffect, useRef } from 'react'
import type { PanelFacts, RefreshPanel } from './facts.ts'
import { WorkspaceContext } from './PanelWorkspace.tsx'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { Resource } from './resources.ts'

/** Workspaces of outside services go by their service's name, and by their own. */
type Target = Resource | WorkspacePanelId | WorkspaceProvider

const NONE: readonly Target[] = []

/**
 * Tells the workspace around a panel what the panel shows, which resources it depends on and how to
 * load them again. Answers whether there is a workspace.
 */
export function usePanelAdapter(
  facts: PanelFacts,
  targets: readonly Target[] = NONE,
  refresh?: RefreshPanel,
): boolean {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)

  useLayoutEffect(() => workspace?.place(owner, { facts, targets, refresh }))
  useLayoutEffect(() => () => workspace?.remove(owner), [workspace])
  return workspace !== null
}

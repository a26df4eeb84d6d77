import { use, useLayoutEffect, useRef } from 'react'
import type { PanelFacts, RefreshPanel } from './facts.ts'
import { WorkspaceContext } from './PanelWorkspace.tsx'
import type { NewsTarget } from './useNews.ts'

const NONE: readonly NewsTarget[] = []

/**
 * Tells the workspace around a panel what the panel shows, which resources it depends on and how to
 * load them again. Answers whether there is a workspace.
 */
export function usePanelAdapter(
  facts: PanelFacts,
  targets: readonly NewsTarget[] = NONE,
  refresh?: RefreshPanel,
): boolean {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)

  useLayoutEffect(() => workspace?.place(owner, { facts, targets, refresh }))
  useLayoutEffect(() => () => workspace?.remove(owner), [workspace])
  return workspace !== null
}

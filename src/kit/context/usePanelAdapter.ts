import { use, useLayoutEffect, useRef } from 'react'
import type { PanelFacts } from './facts.ts'
import { WorkspaceContext } from './panelContexts.ts'

/**
 * Reports what the panel shows, so that the assistant knows about it. To reload data when resources
 * change, use `useLoad(key, load, { reloadOn })` or `useReloadOnResourceChange`.
 */
export function usePanelAdapter(facts: PanelFacts): void {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)

  useLayoutEffect(() => workspace?.setAdapter(owner, { facts, targets: [] }))
  useLayoutEffect(() => () => workspace?.removeAdapter(owner), [workspace])
}

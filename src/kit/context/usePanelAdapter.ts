import { use, useLayoutEffect, useRef } from 'react'
import type { PanelFacts } from './facts.ts'
import { WorkspaceContext } from './panelContexts.ts'

/**
 * Tells the workspace around a panel what the panel shows. Which changes
 * load it again stands with its loads: `useLoad(key, load, { reloadOn })`, or else in `useReloadOn`.
 */
export function usePanelAdapter(facts: PanelFacts): void {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)

  useLayoutEffect(() => workspace?.setAdapter(owner, { facts, targets: [] }))
  useLayoutEffect(() => () => workspace?.removeAdapter(owner), [workspace])
}

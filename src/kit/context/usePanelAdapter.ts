import { use, useLayoutEffect, useRef } from 'react'
import type { PanelFacts } from './facts.ts'
import { WorkspaceContext } from './PanelWorkspace.tsx'

/**
 * Tells the workspace around a panel what the panel shows. What it follows of the assistant's news
 * stands with its loads: `useLoad(key, load, { news })`, or `useNews` for what is loaded otherwise.
 */
export function usePanelAdapter(facts: PanelFacts): void {
  const workspace = use(WorkspaceContext)
  const owner = useRef(null)

  useLayoutEffect(() => workspace?.place(owner, { facts, targets: [] }))
  useLayoutEffect(() => () => workspace?.remove(owner), [workspace])
}

import { use, useLayoutEffect, useRef } from 'react'
import type { Adapter } from './adapters.ts'
import { WorkspaceContext } from './panelContexts.ts'

/**
 * Adds the adapter of a component to the workspace of its panel, and updates it on every render. Does
 * nothing outside of panels, or if the adapter is null.
 */
export function useWorkspaceAdapter(adapter: Adapter | null): void {
  const workspace = use(WorkspaceContext)
  /** The workspace recognizes the component by this object. Its value isn't used. */
  const owner = useRef(null)
  const hasAdapter = adapter !== null

  useLayoutEffect(() => {
    if (adapter) workspace?.setAdapter(owner, adapter)
  })
  useLayoutEffect(() => {
    if (hasAdapter) return () => workspace?.removeAdapter(owner)
  }, [workspace, hasAdapter])
}

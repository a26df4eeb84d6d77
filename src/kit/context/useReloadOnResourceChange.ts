import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { onAppEvent } from '../../lib/events.ts'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { KeptForBackContext, WorkspaceContext } from './panelContexts.ts'
import type { Resource } from './resources.ts'

/**
 * A resource whose changes trigger a reload. For data from an external service, this is the ID of
 * its panel or the name of the provider.
 */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

const NO_TARGETS: readonly ReloadTarget[] = []
const NO_FACTS = {}

/**
 * Calls `refresh` when one of the `targets` changes or the user returns to the page. If the list is
 * empty, it only reloads on return. If it is undefined, it never reloads. Inside a panel, reloads
 * wait until there are no unsaved edits.
 *
 * Returns a function that hides the error notice. Call it after the data was loaded in another way.
 */
export function useReloadOnResourceChange(
  targets: readonly ReloadTarget[] | undefined,
  refresh: RefreshPanel,
  { reloadOnPageReturn = true } = {},
): () => void {
  const workspace = use(WorkspaceContext)
  const isKeptForBack = use(KeptForBackContext)
  /** Only identifies the adapter. */
  const owner = useRef(null)
  const isActive = targets !== undefined

  useLayoutEffect(() => {
    if (isActive)
      workspace?.setAdapter(owner, { facts: NO_FACTS, targets, refresh, reloadOnPageReturn })
  })
  useLayoutEffect(() => {
    if (isActive && workspace) return () => workspace.removeAdapter(owner)
  }, [workspace, isActive])

  // Ignore errors: if loading fails, the old data stays on screen.
  const reloadIgnoringErrors = () => void Promise.resolve(refresh(() => true)).catch(() => {})
  const handleChange = useEffectEvent((changed: readonly unknown[]) => {
    if (targets?.some((target) => changed.includes(target))) reloadIgnoringErrors()
  })
  const handleReturn = useEffectEvent(() => {
    // Don't reload a hidden panel: it reloads when it is shown again.
    if (reloadOnPageReturn && !isKeptForBack) reloadIgnoringErrors()
  })
  useEffect(() => {
    // The workspace of an open panel handles these events, and calls `refresh` of the adapter.
    const isHandledByWorkspace = workspace && !isKeptForBack
    if (!isActive || isHandledByWorkspace) return
    const stops = [
      onAppEvent('quorvin:resource-changed', ({ targets: changed }) =>
        handleChange(Array.isArray(changed) ? changed : []),
      ),
      onAppEvent('quorvin:user-returned', () => handleReturn()),
    ]
    return () => stops.forEach((stop) => stop())
  }, [workspace, isActive, isKeptForBack])
  return () => workspace?.markLoaded(targets ?? NO_TARGETS)
}

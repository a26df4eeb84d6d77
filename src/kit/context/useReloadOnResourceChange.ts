import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { onAppEvent } from '../../lib/events.ts'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { KeptForBackContext, WorkspaceContext } from './panelContexts.ts'
import type { Resource } from './resources.ts'

/**
 * A resource whose changes trigger a reload. The data of an external service is named by its panel
 * or by its provider.
 */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

const NO_TARGETS: readonly ReloadTarget[] = []
const NO_FACTS = {}

/**
 * Calls `refresh` when one of these resources changes or the user returns to the page. With an
 * empty list it only reloads on return, with `undefined` never. Inside a panel, it waits until
 * there are no unsaved edits. Call the returned function when the data was loaded in another way:
 * it hides the error notice.
 */
export function useReloadOnResourceChange(
  targets: readonly ReloadTarget[] | undefined,
  refresh: RefreshPanel,
  { reloadsOnReturn = true } = {},
): () => void {
  const workspace = use(WorkspaceContext)
  const isKeptForBack = use(KeptForBackContext)
  const owner = useRef(null)
  const isActive = targets !== undefined

  useLayoutEffect(() => {
    if (isActive)
      workspace?.setAdapter(owner, { facts: NO_FACTS, targets, refresh, reloadsOnReturn })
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
    if (reloadsOnReturn && !isKeptForBack) reloadIgnoringErrors()
  })
  useEffect(() => {
    // Don't listen inside an open panel, because its workspace already handles these events.
    if (!isActive || (workspace && !isKeptForBack)) return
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

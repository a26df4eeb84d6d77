import { use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { listenForDataChanges } from './listenForDataChanges.ts'
import { KeptForBackContext, WorkspaceContext } from './panelContexts.ts'
import type { Resource } from './resources.ts'

/**
 * A resource whose changes trigger a reload. For data from an external service, this is the ID of
 * its panel or the name of the provider.
 */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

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
  const isActive = targets !== undefined

  // In an open panel, the workspace calls `refresh`, so register it there.
  /** Only identifies the adapter. */
  const owner = useRef(null)
  useLayoutEffect(() => {
    if (isActive) workspace?.setAdapter(owner, { facts: {}, targets, refresh, reloadOnPageReturn })
  })
  useLayoutEffect(() => {
    if (isActive && workspace) return () => workspace.removeAdapter(owner)
  }, [workspace, isActive])

  // Everywhere else, and in a panel that is hidden for back navigation, this hook listens itself.
  const mustListen = isActive && (!workspace || isKeptForBack)
  const reload = () => {
    const isStillValid = () => true
    // Ignore errors: if loading fails, the old data stays on screen.
    void Promise.resolve(refresh(isStillValid)).catch(() => {})
  }
  const handleChange = useEffectEvent((changedTargets: readonly string[]) => {
    if (targets?.some((target) => changedTargets.includes(target))) reload()
  })
  const handleReturn = useEffectEvent(() => {
    // Don't reload a hidden panel: it reloads when it is shown again.
    if (reloadOnPageReturn && !isKeptForBack) reload()
  })
  useEffect(() => {
    if (mustListen)
      return listenForDataChanges(
        (changedTargets) => handleChange(changedTargets),
        () => handleReturn(),
      )
  }, [mustListen])

  return () => workspace?.markLoaded(targets ?? [])
}

import { use, useEffect, useEffectEvent } from 'react'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'
import type { RefreshPanel } from './facts.ts'
import { listenForDataChanges } from './listenForDataChanges.ts'
import { KeptForBackContext, WorkspaceContext } from './panelContexts.ts'
import type { Resource } from './resources.ts'
import { useWorkspaceAdapter } from './useWorkspaceAdapter.ts'

/**
 * A resource whose changes trigger a reload. For data from an external service, this is the ID of
 * its panel or the name of the provider.
 */
export type ReloadTarget = Resource | WorkspacePanelId | WorkspaceProvider

/**
 * Calls `refresh` when one of the `resources` changes or the user returns to the page. If the list is
 * empty, it only reloads on return. If it is undefined, it never reloads. Inside a panel, reloads
 * wait until there are no unsaved edits.
 *
 * Returns a function to call after the data was loaded in another way. It hides the notice about an
 * earlier reload that has failed.
 */
export function useReloadOnResourceChange(
  resources: readonly ReloadTarget[] | undefined,
  refresh: RefreshPanel,
  { reloadOnPageReturn = true } = {},
): () => void {
  const workspace = use(WorkspaceContext)
  const isKeptForBack = use(KeptForBackContext)

  // The workspace of an open panel calls `refresh`. While the panel is closed, the workspace ignores
  // its adapters.
  useWorkspaceAdapter(resources ? { facts: {}, resources, refresh, reloadOnPageReturn } : null)

  // Outside of panels, and in a closed panel that is kept for back navigation, listen here instead.
  const mustListen = resources !== undefined && (!workspace || isKeptForBack)
  const reload = () => {
    const isStillValid = () => true
    // Ignore errors: if loading fails, the old data stays on screen.
    void Promise.resolve(refresh(isStillValid)).catch(() => {})
  }
  const reloadIfAffected = (changedResources: readonly string[]) => {
    if (resources?.some((resource) => changedResources.includes(resource))) reload()
  }
  const reloadOnReturn = () => {
    // Don't reload a hidden panel: it reloads when it is shown again.
    if (reloadOnPageReturn && !isKeptForBack) reload()
  }
  useDataChangeListener(mustListen, reloadIfAffected, reloadOnReturn)

  return () => workspace?.markLoaded(resources ?? [])
}

function useDataChangeListener(
  isActive: boolean,
  onChange: (changedResources: readonly string[]) => void,
  onReturn: () => void,
) {
  const handleChange = useEffectEvent(onChange)
  const handleReturn = useEffectEvent(onReturn)
  useEffect(() => {
    if (isActive)
      return listenForDataChanges(
        (changedResources) => handleChange(changedResources),
        () => handleReturn(),
      )
  }, [isActive])
}

import { useState } from 'react'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { buildWorkspaceApiClient } from './requests.ts'
import { useConnection } from './useConnection.ts'
import { useLoadedContent } from './useLoadedContent.ts'
import { useOpenView } from './useOpenView.ts'
import { useSampleView } from './useSampleView.ts'
import { useWorkspaceActionRunner } from './useWorkspaceActionRunner.ts'
import { useWorkspaceRefresh } from './useWorkspaceRefresh.ts'

interface WorkspaceOptions {
  /** Whether the selected account is known. Nothing loads before that. */
  isReady: boolean
  /** Id of the selected account. Only set if the service can have several accounts. */
  accountId?: string
  /** Whether to show sample records, which can't be changed. */
  isSample?: boolean
  /**
   * Whether the user has selected another account that hasn't loaded yet. Actions are then
   * disabled, because their results would be lost.
   */
  isAccountChanging?: boolean
}

export type Workspace = ReturnType<typeof useIntegrationWorkspace>

/**
 * Loads the open view of a workspace, and returns its records and the actions for them.
 * `views.ts` explains what a view is.
 */
export function useIntegrationWorkspace(
  config: WorkspaceConfig,
  { isReady, accountId = '', isSample = false, isAccountChanging = false }: WorkspaceOptions,
) {
  const [requests] = useState(() => buildWorkspaceApiClient(config.provider))
  const action = useWorkspaceActionRunner(isAccountChanging)
  const openView = useOpenView({
    config,
    requests,
    accountId,
    enabled: isReady && !isSample,
    action,
  })
  const sampleView = useSampleView({ config, requests, accountId, enabled: isReady && isSample })
  // Sample records replace those of the external service if it can't be connected yet.
  const { view, snapshotLoad, isOpeningView, switchView, openSavedView, openByDescriptor, goBack } =
    isSample ? { ...openView, ...sampleView } : openView
  const connection = useConnection(snapshotLoad, accountId)
  const { isUpdating, hasStoppedPolling, refresh, handleActionApproved } = useWorkspaceRefresh({
    config,
    requests,
    viewId: view.id,
    snapshotLoad,
    action,
    isReady,
  })
  const { details, threads, loadDetails, loadThread } = useLoadedContent({
    requests,
    viewId: view.id,
    dataVersion: `${accountId} ${view.id} ${view.snapshot?.synced_at}`,
    action,
  })

  return {
    requests,
    action,
    /** Status and settings of the connection to the external service. */
    connection,

    // The open view, and the functions that open another one
    view,
    /** State of the request that loads `view.snapshot`. */
    snapshotLoad,
    isOpeningView,
    switchView,
    openSavedView,
    openByDescriptor,
    goBack,

    // Refreshing the records of the open view from the external service
    isUpdating,
    hasStoppedPolling,
    refresh,
    handleActionApproved,

    // Content of single records, which is loaded when the user asks for it
    details,
    threads,
    loadDetails,
    loadThread,
  }
}

import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { buildWorkspaceApiClient } from './requests.ts'
import { useConnection } from './useConnection.ts'
import { useLoadedContent } from './useLoadedContent.ts'
import { useOpenView } from './useOpenView.ts'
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
 * `WorkspaceConfig` explains what a view is.
 */
export function useIntegrationWorkspace(
  config: WorkspaceConfig,
  { isReady, accountId = '', isSample = false, isAccountChanging = false }: WorkspaceOptions,
) {
  const [requests] = useState(() => buildWorkspaceApiClient(config.provider))
  const ownAction = useActionRunner()
  const action = { ...ownAction, busy: ownAction.busy || isAccountChanging }
  /** Runs an action, unless another one is still running. */
  const runIfIdle = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const { view, snapshotLoad, ...navigation } = useOpenView({
    config,
    requests,
    isReady,
    accountId,
    isSample,
    runIfIdle,
  })
  const connection = useConnection(snapshotLoad, accountId)
  const { requestRefresh, isUpdating, isLate, handleActionApproved } = useWorkspaceRefresh({
    config,
    requests,
    viewId: view.id,
    snapshotLoad,
    action,
    isReady,
  })
  const loadedContent = useLoadedContent({
    requests,
    viewId: view.id,
    dataVersion: `${accountId} ${view.id} ${view.snapshot?.synced_at}`,
    runIfIdle,
  })

  return {
    requests,
    action,
    /** Status and settings of the connection to the external service. */
    connection,

    view,
    /** State of the request that loads `view.snapshot`. */
    snapshotLoad,
    isOpeningView: action.running.some((name) => name.startsWith('open ')),
    ...navigation,

    /** Whether the records are being refreshed from the external service. */
    isUpdating,
    isLate,
    refresh: () => runIfIdle('refresh', requestRefresh),
    handleActionApproved,

    ...loadedContent,
  }
}

import { usePollingWhileUpdating, type Action, type LoadedRecord } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { isSnapshotRefreshing, type Snapshot, type WorkspaceRequests } from './records.ts'
import { useRefreshAfterMissedChange } from './useRefreshAfterMissedChange.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceRefreshOptions extends Pick<WorkspaceConfig, 'provider' | 'stopsAtErrors'> {
  requests: WorkspaceRequests
  /** ID of the open view. */
  scope: string
  load: LoadedRecord<Snapshot>
  action: Action
  isReady: boolean
}

/**
 * Refreshes the open view: our service loads its records from the external service again, and this
 * hook polls until it has finished.
 */
export function useWorkspaceRefresh(options: WorkspaceRefreshOptions) {
  const { provider, stopsAtErrors, requests, scope, load, action, isReady } = options
  const snapshot = load.data
  const polling = usePollingWhileUpdating(load.reload, {
    resetKey: scope,
    isUpdating: isReady && snapshot !== undefined && isSnapshotRefreshing(snapshot),
    isPaused: stopsAtErrors && Boolean(load.error ?? action.error),
  })

  const requestRefresh = async () => {
    await requests.refresh(scope)
    polling.resetCount()
    await load.reload()
  }
  const refreshEvenIfBusy = () => void action.run('refresh', requestRefresh)
  const refreshAfterMissedChange = useRefreshAfterMissedChange({
    scope,
    isSettled: snapshot !== undefined && !isSnapshotRefreshing(snapshot),
    refresh: refreshEvenIfBusy,
  })

  return {
    requestRefresh,
    isUpdating: polling.isPolling || action.isBusy('refresh'),
    /** Whether a refresh takes so long that the app no longer checks for its result. */
    isLate: polling.isLate,
    /**
     * Called after the user has approved a change at the external service. Notifies other panels
     * and refreshes the view.
     */
    handleActionApproved() {
      emitWorkspaceChanged(provider)
      if (polling.isPolling) refreshAfterMissedChange()
      else refreshEvenIfBusy()
    },
  }
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

import { useEffect, useEffectEvent, useRef } from 'react'
import { usePollingWhileUpdating, type Action, type LoadedRecord } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { isSnapshotRefreshing, type Snapshot } from './records.ts'
import type { WorkspaceRequests } from './requests.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceRefreshOptions {
  config: Pick<WorkspaceConfig, 'provider' | 'pausesPollingAfterError'>
  requests: WorkspaceRequests
  viewId: string
  snapshotLoad: LoadedRecord<Snapshot>
  action: Action
  isReady: boolean
}

/**
 * Refreshes the open view: our service loads its records from the external service again, and this
 * hook polls until it has finished.
 */
export function useWorkspaceRefresh(options: WorkspaceRefreshOptions) {
  const { config, requests, viewId, snapshotLoad, action, isReady } = options
  const snapshot = snapshotLoad.data
  const polling = usePollingWhileUpdating(snapshotLoad.reload, {
    subject: viewId,
    isUpdating: isReady && snapshot !== undefined && isSnapshotRefreshing(snapshot),
    isPaused:
      Boolean(config.pausesPollingAfterError) && Boolean(snapshotLoad.error ?? action.error),
  })

  const requestRefresh = async () => {
    await requests.refresh(viewId)
    polling.resetCount()
    await snapshotLoad.reload()
  }
  const startRefresh = () => void action.run('refresh', requestRefresh)
  const refreshAfterCurrentOne = useRefreshAfterCurrentOne({
    viewId,
    isRefreshDone: snapshot !== undefined && !isSnapshotRefreshing(snapshot),
    startRefresh,
  })

  return {
    requestRefresh,
    isUpdating: polling.isPolling || action.isBusy('refresh'),
    /** Whether a refresh takes so long that the app no longer checks for its result. */
    isLate: polling.hasGivenUp,
    /**
     * Called after the user has approved a change at the external service. Notifies other panels
     * and refreshes the view.
     */
    handleActionApproved() {
      emitWorkspaceChanged(config.provider)
      // A refresh that is already running may miss the change.
      if (polling.isPolling) refreshAfterCurrentOne()
      else startRefresh()
    },
  }
}

interface NextRefreshOptions {
  viewId: string
  isRefreshDone: boolean
  startRefresh: () => void
}

/**
 * Returns a function to call during a refresh. Once that refresh is done, the view is refreshed
 * again, if it's still open then.
 */
function useRefreshAfterCurrentOne({ viewId, isRefreshDone, startRefresh }: NextRefreshOptions) {
  const waitingViewId = useRef<string | null>(null)
  const startWaitingRefresh = useEffectEvent(() => {
    if (waitingViewId.current !== viewId) return
    waitingViewId.current = null
    startRefresh()
  })
  useEffect(() => {
    if (isRefreshDone) startWaitingRefresh()
  }, [isRefreshDone, viewId])
  return () => {
    waitingViewId.current = viewId
  }
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

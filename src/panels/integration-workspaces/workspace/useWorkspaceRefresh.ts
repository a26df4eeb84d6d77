import { useEffect, useEffectEvent, useRef } from 'react'
import { usePollingWhileUpdating, type LoadedRecord } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { isSnapshotRefreshing, type Snapshot } from './records.ts'
import type { WorkspaceRequests } from './requests.ts'
import type { WorkspaceActionRunner } from './useWorkspaceActionRunner.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceRefreshOptions {
  config: Pick<WorkspaceConfig, 'provider' | 'pausesPollingAfterError'>
  requests: WorkspaceRequests
  viewId: string
  snapshotLoad: LoadedRecord<Snapshot>
  action: WorkspaceActionRunner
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

  const refreshAndPoll = async () => {
    await requests.refresh(viewId)
    polling.resetCount()
    await snapshotLoad.reload()
  }

  /** ID of the view that has to be refreshed again, as soon as its current refresh is done. */
  const viewIdToRefreshAgain = useRef<string | null>(null)
  const refreshAgainIfNeeded = useEffectEvent(() => {
    if (viewIdToRefreshAgain.current !== viewId) return
    viewIdToRefreshAgain.current = null
    void action.run('refresh', refreshAndPoll)
  })
  const isRefreshDone = snapshot !== undefined && !isSnapshotRefreshing(snapshot)
  useEffect(() => {
    if (isRefreshDone) refreshAgainIfNeeded()
  }, [isRefreshDone, viewId])

  return {
    /** Whether the app is requesting a refresh, or checking for its result. */
    isUpdating: polling.isPolling || action.isBusy('refresh'),
    /** Whether a refresh takes so long that the app no longer checks for its result. */
    hasStoppedPolling: polling.hasGivenUp,
    /** For the refresh button, which does nothing while another action is running. */
    refresh: () => action.runIfIdle('refresh', refreshAndPoll),
    /**
     * Called after the user has approved a change at the external service. Notifies other panels
     * and refreshes the view.
     */
    handleActionApproved() {
      emitWorkspaceChanged(config.provider)
      // A refresh that is already running may miss the change, so another one has to follow.
      if (polling.isPolling) viewIdToRefreshAgain.current = viewId
      // Unlike the button, this also refreshes while another action is running.
      else void action.run('refresh', refreshAndPoll)
    },
  }
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

import { useEffect, useEffectEvent, useRef } from 'react'
import { usePollingWhileUpdating, type Action, type LoadedRecord } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { isSnapshotRefreshing, type Snapshot, type WorkspaceRequests } from './records.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceRefreshOptions extends Pick<WorkspaceConfig, 'provider' | 'stopsAtErrors'> {
  requests: WorkspaceRequests
  /** ID of the open view. */
  scope: string
  snapshotLoad: LoadedRecord<Snapshot>
  action: Action
  isReady: boolean
}

/**
 * Refreshes the open view: our service loads its records from the external service again, and this
 * hook polls until it has finished.
 */
export function useWorkspaceRefresh(options: WorkspaceRefreshOptions) {
  const { provider, stopsAtErrors, requests, scope, snapshotLoad, action, isReady } = options
  const snapshot = snapshotLoad.data
  const polling = usePollingWhileUpdating(snapshotLoad.reload, {
    subject: scope,
    isUpdating: isReady && snapshot !== undefined && isSnapshotRefreshing(snapshot),
    isPaused: stopsAtErrors && Boolean(snapshotLoad.error ?? action.error),
  })

  const requestRefresh = async () => {
    await requests.refresh(scope)
    polling.resetCount()
    await snapshotLoad.reload()
  }
  const refreshEvenIfBusy = () => void action.run('refresh', requestRefresh)
  const refreshAgainWhenDone = useRefreshAgainWhenDone({
    scope,
    isRefreshDone: snapshot !== undefined && !isSnapshotRefreshing(snapshot),
    refresh: refreshEvenIfBusy,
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
      emitWorkspaceChanged(provider)
      // A refresh that is already running may miss the change.
      if (polling.isPolling) refreshAgainWhenDone()
      else refreshEvenIfBusy()
    },
  }
}

interface RefreshAgainOptions {
  scope: string
  isRefreshDone: boolean
  refresh: () => void
}

/**
 * Returns a function to call during a refresh. Once that refresh is done, the view is refreshed
 * again, if it's still open then.
 */
function useRefreshAgainWhenDone(options: RefreshAgainOptions) {
  const { scope, isRefreshDone, refresh } = options
  const scopeToRefreshAgain = useRef<string | null>(null)
  const refreshAgain = useEffectEvent(() => {
    if (scopeToRefreshAgain.current !== scope) return
    scopeToRefreshAgain.current = null
    refresh()
  })
  useEffect(() => {
    if (isRefreshDone) refreshAgain()
  }, [isRefreshDone, scope])
  return () => {
    scopeToRefreshAgain.current = scope
  }
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

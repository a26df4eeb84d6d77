import { Notice, ProgressBar, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { isSnapshotRefreshing } from './records.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

const UNFINISHED = 'This refresh could not finish.'

/** Shows that a refresh is running, or how the last one ended. */
export function WorkspaceRefreshStatus({ workspace }: { workspace: Workspace }) {
  // `isUpdating` also includes the request that starts a refresh. `hasStoppedPolling` means that
  // the app has stopped waiting, although the service is still refreshing the records.
  const { action, isUpdating, hasStoppedPolling, refresh } = workspace
  const { snapshot } = workspace.view
  const isServiceRefreshing = snapshot !== undefined && isSnapshotRefreshing(snapshot)
  const hasFailed = Boolean(snapshot?.error_code)

  const hasEnded = snapshot && !isServiceRefreshing && !isUpdating && !action.getError('refresh')
  const result = hasFailed ? UNFINISHED : 'Refreshed.'
  useAnnounceStateChange(isUpdating, hasEnded && result)

  if (isUpdating && isServiceRefreshing)
    return (
      <div className="qv-workspace-progress">
        <ProgressBar label="Updating this view…" value={null} />
      </div>
    )
  if (hasStoppedPolling)
    return (
      <Notice onRetry={() => void refresh()} retryLabel="Retry">
        Refresh is taking longer than expected. Retry to check it.
      </Notice>
    )
  if (hasFailed)
    return (
      <Notice
        tone="warning"
        onRetry={() => void refresh()}
        retryLabel="Retry"
        retrying={isUpdating}
      >
        {UNFINISHED}{' '}
        {snapshot?.synced_at ? 'Your saved check is still shown.' : 'No saved results yet.'}
      </Notice>
    )
  return null
}

import { Notice, ProgressBar, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { isSnapshotRefreshing } from './records.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

const UNFINISHED = 'This refresh could not finish.'

/** Shows that a refresh is running, or how the last one ended. */
export function WorkspaceRefreshStatus({ workspace }: { workspace: Workspace }) {
  const { action, isUpdating, isLate, refresh } = workspace
  const { snapshot } = workspace.view
  const hasFailed = Boolean(snapshot?.error_code)
  const hasEnded = snapshot && !isSnapshotRefreshing(snapshot) && !action.getError('refresh')
  useAnnounceStateChange(
    isUpdating,
    hasEnded && !isUpdating && (hasFailed ? UNFINISHED : 'Refreshed.'),
  )
  if (!snapshot) return null
  if (isUpdating && isSnapshotRefreshing(snapshot))
    return (
      <div className="qv-workspace-progress">
        <ProgressBar label="Updating this view…" value={null} />
      </div>
    )
  if (isLate)
    return (
      <Notice onRetry={() => void refresh()} retryLabel="Retry">
        Refresh is taking longer than expected. Retry to check it.
      </Notice>
    )
  if (!hasFailed) return null
  return (
    <Notice tone="warning" onRetry={() => void refresh()} retryLabel="Retry" retrying={isUpdating}>
      {UNFINISHED}{' '}
      {snapshot.synced_at ? 'Your saved check is still shown.' : 'No saved results yet.'}
    </Notice>
  )
}

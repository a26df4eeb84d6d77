import { Button, EmptyState } from '../../../kit/ui/index.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { isSnapshotRefreshing } from './records.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

interface EmptyRecordListProps {
  config: WorkspaceConfig
  workspace: Workspace
  isFiltered: boolean
  onClear: () => void
}

/** Explains why there are no records, and offers a next step. */
export function EmptyRecordList({ config, workspace, isFiltered, onClear }: EmptyRecordListProps) {
  const { title } = config
  const { view, action, isUpdating, refresh } = workspace
  const { snapshot, isSample } = view
  if (isFiltered)
    return (
      <EmptyState
        icon="search"
        title="No saved records match these filters."
        action={
          <Button size="small" onClick={onClear}>
            Clear search and filters
          </Button>
        }
      />
    )
  // If the service takes too long, the app stops checking for the result and `isUpdating` is false.
  // The user can then start another refresh.
  const isWaitingForRecords = isUpdating && snapshot !== undefined && isSnapshotRefreshing(snapshot)
  if (isWaitingForRecords) return <EmptyState icon="refresh" title="Loading this view…" />
  if (isSample || snapshot?.synced_at)
    return <EmptyState icon="folder" title="No records in this saved view." />
  return (
    <EmptyState
      icon="refresh"
      title="No saved check yet."
      action={
        <Button
          tone="primary"
          busy={isUpdating}
          disabled={action.busy}
          onClick={() => void refresh()}
        >
          Refresh {title}
        </Button>
      }
    />
  )
}

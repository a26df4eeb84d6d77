import { buildIntegrationRecordsObservation, usePanelAdapter } from '../../../kit/context/index.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import type { WorkspaceRecord } from './records.ts'
import type { Thread } from './requests.ts'
import type { Filters } from './filterAndSortRecords.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

interface ReportedList {
  config: WorkspaceConfig
  workspace: Workspace
  filters: Filters
  records: WorkspaceRecord[]
  openId: WorkspaceRecord['id'] | null
}

/** Describes the visible records to the assistant, including the details of the expanded one. */
export function useReportListToAssistant(list: ReportedList) {
  const { config, workspace, filters, records, openId } = list
  const { provider, guidance } = config
  const { view: openView, snapshotLoad, threads } = workspace
  const { snapshot, isSample } = openView
  // The other fields of the descriptor locate the view, such as `folder_id`.
  const { view: viewType, ...locationFields } = openView.descriptor
  // The assistant must not mistake sample records, or those of another view, for the open list.
  const canReportRecords = snapshot && !isSample && snapshot.scope === openView.id
  usePanelAdapter({
    view: 'list',
    selected: {
      provider,
      scope: openView.id,
      provider_view: viewType,
      ...locationFields,
      record_id: openId,
      ...(isSample && { preview: 'sample' }),
    },
    filters: { ...filters },
    loading: snapshotLoad.loading || workspace.action.busy || workspace.isUpdating,
    guidance: isSample
      ? 'Sample Procore screen, not live records. Never save these fixtures to memory or submit actions.'
      : guidance,
    ...(canReportRecords && {
      observation: buildIntegrationRecordsObservation(
        snapshot,
        addMessagesToOpenRecord(records, openId, openId === null ? undefined : threads[openId]),
        openId,
      ),
    }),
  })
}

/** The assistant finds the messages of a thread in the `comments` of its record. */
function addMessagesToOpenRecord(
  records: WorkspaceRecord[],
  openId: WorkspaceRecord['id'] | null,
  thread: Thread | undefined,
): WorkspaceRecord[] {
  if (!thread) return records
  const comments = thread.messages.map(({ author, at, text }) => ({ author, created_at: at, text }))
  return records.map((record) => (record.id === openId ? { ...record, comments } : record))
}

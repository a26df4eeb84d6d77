/*
 * Loads the activity history through the workspace's requests and hands the same load to both the
 * visible list and the panel adapter.
 */
import { buildRecentActivityObservation, usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import { SavedActivity } from './SavedActivity.tsx'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceHistoryProps {
  config: WorkspaceConfig
  workspace: Workspace
}

/** Loads and lists the recent changes to all records of this workspace. */
export function WorkspaceHistory({ config, workspace }: WorkspaceHistoryProps) {
  const { provider, guidance, historyTexts } = config
  const history = useLoad(['integration history', provider], (signal) =>
    workspace.requests.loadHistory(signal),
  )
  // The observation is spread in only once there is data, so until then the property is absent
  // rather than present with an undefined value.
  usePanelAdapter({
    view: 'history',
    selected: { provider, scope: workspace.view.id },
    loading: history.loading,
    guidance,
    ...(history.data && { observation: buildRecentActivityObservation(history.data) }),
  })
  return <SavedActivity load={history} {...historyTexts} />
}

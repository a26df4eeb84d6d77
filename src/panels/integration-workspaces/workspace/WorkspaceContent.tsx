import { useState } from 'react'
import { ErrorNotices } from '../../../kit/ui/index.ts'
import type { ActionForm } from './actionForm.ts'
import type { Filters } from './filterAndSortRecords.ts'
import type { WorkspaceRecord } from './records.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceNavigation } from './useWorkspaceSection.ts'
import type { WorkspaceView } from './views.ts'
import { WorkspaceActionDialog } from './WorkspaceActionDialog.tsx'
import type { Detail, WorkspaceConfig } from './workspaceConfig.ts'
import { WorkspaceHistory } from './WorkspaceHistory.tsx'
import { WorkspaceRecordList } from './WorkspaceRecordList.tsx'
import { WorkspaceRefreshStatus } from './WorkspaceRefreshStatus.tsx'
import { WorkspaceSettings } from './WorkspaceSettings.tsx'

interface WorkspaceContentProps {
  config: WorkspaceConfig
  workspace: Workspace
  navigation: WorkspaceNavigation
  /** Whether the selected account is known. */
  isReady: boolean
  /** Asks the assistant about a record. `request` is what it should do with the record. */
  onAsk: (record: WorkspaceRecord, request: string | undefined) => void
  onSetup: () => void
  onClosePanel: () => void
}

/**
 * The open section of a workspace: the records, the recent activity, or the settings. Also contains
 * the dialog for actions that change something at the external service.
 */
export function WorkspaceContent(props: WorkspaceContentProps) {
  const { config, workspace, navigation, isReady, onAsk, onSetup, onClosePanel } = props
  const { view, snapshotLoad, connection } = workspace
  const { section } = navigation
  const [sort, setSort] = useState<Filters['sort']>('updated')
  const [form, setForm] = useState<ActionForm | null>(null)
  return (
    <>
      {isReady && <WorkspaceRefreshStatus workspace={workspace} />}
      {isReady && section === 'records' && (
        <WorkspaceRecordList
          // Remount the list to reset its filters when the user opens another account or view.
          key={`${view.accountId} ${view.id}`}
          config={config}
          workspace={workspace}
          onOpenForm={setForm}
          onAsk={onAsk}
          onSettings={navigation.showSettings}
          settingsDisabled={navigation.isDisabled}
          onSetup={onSetup}
          sort={sort}
          onSort={setSort}
        />
      )}
      {isReady && section !== 'records' && (
        <ErrorNotices loadState={snapshotLoad} actionRunner={workspace.action} />
      )}
      {section === 'history' && <WorkspaceHistory config={config} workspace={workspace} />}
      {section === 'settings' && connection && (
        <WorkspaceSettings
          config={config}
          workspace={workspace}
          settings={connection.settings}
          onClose={navigation.showRecords}
        />
      )}
      {form && (
        <WorkspaceActionDialog
          actionForm={form}
          service={config.title}
          requests={workspace.requests}
          viewId={view.id}
          getReviewDetails={(values) => getReviewDetails(config, view, values)}
          leaveQuestion={config.leaveQuestion}
          onChanged={workspace.handleActionApproved}
          onClose={() => setForm(null)}
          onClosePanel={onClosePanel}
        />
      )}
    </>
  )
}

/** Returns the labels and values that the user reviews before approving an action. */
const getReviewDetails = (
  config: WorkspaceConfig,
  view: WorkspaceView,
  values: Record<string, unknown>,
): Detail[] =>
  Object.entries(values)
    .map(([name, value]) => config.describeArgument(name, value, view, values))
    .filter((detail) => detail !== null)

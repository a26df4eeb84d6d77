import { useState, type ReactNode } from 'react'
import { ErrorNotices } from '../../../kit/ui/index.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import type { Filters } from './filterAndSortRecords.ts'
import { getConnectionTexts } from './getConnectionTexts.ts'
import type { WorkspaceRecord } from './records.ts'
import { useIntegrationWorkspace } from './useIntegrationWorkspace.ts'
import { useWorkspaceSection } from './useWorkspaceSection.ts'
import { WorkspaceActionDialog } from './WorkspaceActionDialog.tsx'
import type { ActionForm } from './actionForm.ts'
import type { WorkspaceView } from './views.ts'
import type { Detail, WorkspaceConfig } from './workspaceConfig.ts'
import { WorkspaceFrame, type WorkspaceProps } from './WorkspaceFrame.tsx'
import { WorkspaceHistory } from './WorkspaceHistory.tsx'
import { WorkspaceRecordList } from './WorkspaceRecordList.tsx'
import { WorkspaceRefreshStatus } from './WorkspaceRefreshStatus.tsx'
import { WorkspaceSettings } from './WorkspaceSettings.tsx'

interface RecordsWorkspaceProps extends WorkspaceProps {
  config: WorkspaceConfig
  /** Whether the selected account is known. Nothing loads before that. */
  isReady?: boolean
  /**
   * Whether the user has selected another account that hasn't loaded yet. The workspace is
   * remounted once it has.
   */
  isAccountChanging?: boolean
  accountId?: string
  isSample?: boolean
  /**
   * Renders content above the records, such as a menu for choosing an account. Disable the menu
   * while `isOpeningView` is true, because that view doesn't exist in another account.
   */
  renderAboveRecords?: (isOpeningView: boolean) => ReactNode
}

/**
 * Panel with the saved records of an external service. `config` contains everything that is
 * specific to the service. The panel shows one of three sections: records, recent activity, or
 * settings.
 */
export function RecordsWorkspace(props: RecordsWorkspaceProps) {
  const {
    config,
    isReady = true,
    isAccountChanging = false,
    accountId = '',
    isSample = false,
    renderAboveRecords,
    onAsk,
    onSetup,
    ...panel
  } = props
  const workspace = useIntegrationWorkspace(config, {
    isReady,
    accountId,
    isSample,
    isAccountChanging,
  })
  const { view, snapshotLoad, connection, isOpeningView } = workspace
  const navigation = useWorkspaceSection({ config, workspace, isAccountChanging })
  const { section } = navigation
  const [sort, setSort] = useState<Filters['sort']>('updated')
  const [form, setForm] = useState<ActionForm | null>(null)

  // Sample records don't belong to an account that could be tested or refreshed.
  const hasAccount = isReady && !isSample
  const hasSettings = !isSample && (connection !== undefined || snapshotLoad.loading)

  const askAssistant = (record?: WorkspaceRecord, request?: string) =>
    onAsk(
      config.getAssistantPrompt(view, record, request),
      isSample ? undefined : config.getSelection?.(view, record),
    )

  return (
    <WorkspaceFrame
      panel={panel}
      title={config.title}
      note={config.note}
      websiteUrl={httpsUrlOrNull(connection?.provider_url) ?? config.websiteUrl}
      help={config.help}
      connection={{
        provider: config.provider,
        isConnected: connection?.connected ?? false,
        ...getConnectionTexts(workspace, config.title, isReady),
        accountKey: accountId,
        canTest: hasAccount,
      }}
      tabs={[
        ...config.getTabs(view),
        ...(hasAccount ? [{ value: 'history', label: 'Recent activity' }] : []),
      ]}
      tab={navigation.selectedTab}
      onTab={navigation.openTab}
      tabsDisabled={!isReady || navigation.isDisabled}
      settingsDisabled={navigation.isDisabled || !connection}
      onAsk={() => askAssistant()}
      onRefresh={hasAccount ? () => void workspace.refresh() : undefined}
      refreshing={workspace.isUpdating}
      isSettingsOpen={section === 'settings'}
      onSettings={hasSettings ? navigation.toggleSettings : undefined}
    >
      {renderAboveRecords?.(isOpeningView)}
      {isReady && <WorkspaceRefreshStatus workspace={workspace} />}
      {isReady && section === 'records' && (
        <WorkspaceRecordList
          // Remount the list to reset its filters when the user opens another account or view.
          key={`${accountId} ${view.id}`}
          config={config}
          workspace={workspace}
          onOpenForm={setForm}
          onAsk={askAssistant}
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
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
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

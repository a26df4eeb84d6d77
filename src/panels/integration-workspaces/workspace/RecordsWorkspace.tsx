import type { ReactNode } from 'react'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { getConnectionTexts } from './getConnectionTexts.ts'
import type { WorkspaceRecord } from './records.ts'
import { useIntegrationWorkspace } from './useIntegrationWorkspace.ts'
import { useWorkspaceSection } from './useWorkspaceSection.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { WorkspaceContent } from './WorkspaceContent.tsx'
import { WorkspaceFrame, type WorkspaceProps } from './WorkspaceFrame.tsx'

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
      isSettingsOpen={navigation.section === 'settings'}
      onSettings={hasSettings ? navigation.toggleSettings : undefined}
    >
      {renderAboveRecords?.(isOpeningView)}
      <WorkspaceContent
        config={config}
        workspace={workspace}
        navigation={navigation}
        isReady={isReady}
        onAsk={askAssistant}
        onSetup={onSetup}
        onClosePanel={panel.onClose}
      />
    </WorkspaceFrame>
  )
}

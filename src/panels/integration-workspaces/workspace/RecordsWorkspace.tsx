import { useState, type ReactNode } from 'react'
import {
  buildRecentActivityObservation,
  usePanelAdapter,
  useConfirmLeave,
} from '../../../kit/context/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import {
  ErrorNotices,
  Notice,
  ProgressBar,
  useAnnounceStateChange,
  useToast,
} from '../../../kit/ui/index.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { WorkspaceActionDialog } from './WorkspaceActionDialog.tsx'
import { formatDateTimeOrMissing } from './dates.ts'
import type { ActionForm, WorkspaceConfig, Detail } from './workspaceConfig.ts'
import { WorkspaceRecordList } from './WorkspaceRecordList.tsx'
import {
  isFirstRefreshRunning,
  isSnapshotRefreshing,
  type Snapshot,
  type UpdateSettings,
  type WorkspaceRecord,
} from './records.ts'
import { SavedActivity } from './SavedActivity.tsx'
import type { Filters } from './filterAndSortRecords.ts'
import { AutoUpdateSettings, DEFAULT_TEXTS } from './AutoUpdateSettings.tsx'
import { useIntegrationWorkspace, type Workspace } from './useIntegrationWorkspace.ts'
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

type Section = 'list' | 'history' | 'settings'

/**
 * Panel with the saved records of an external service. `config` contains everything that is
 * specific to the service.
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
  // `view.snapshot` contains the records of the open view, and `snapshotLoad` loads it. In the
  // meantime, `accountSnapshot` is still that of the previous view, with the same account's
  // settings.
  const { view, accountSnapshot, snapshotLoad } = workspace
  const [section, setSection] = useState<Section>('list')
  const [sort, setSort] = useState<Filters['sort']>('updated')
  const [form, setForm] = useState<ActionForm | null>(null)
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')

  // Hide the history if the user has lost access to the records.
  const hasLostAccess =
    !view.snapshot && Boolean(snapshotLoad.error) && config.lostStatuses.length > 0
  const visibleSection = hasLostAccess || isAccountChanging ? 'list' : section
  // Disable the tabs and the settings while another account or view is loading. Otherwise, what the
  // user opens now would be replaced when it has loaded.
  const isViewChanging = isAccountChanging || workspace.isOpeningView
  /** Whether the displayed records come from a known account, not from the sample. */
  const isLive = isReady && !isSample
  const hasSettings = !isSample && (accountSnapshot !== undefined || snapshotLoad.loading)

  const confirmLeaveSettings = (onConfirmed: () => void) =>
    section === 'settings' ? confirmLeave(onConfirmed) : onConfirmed()
  const openSection = (newSection: Section) => confirmLeaveSettings(() => setSection(newSection))
  const openTab = (value: string) => {
    if (value === 'history') return openSection('history')
    return confirmLeaveSettings(() => {
      setSection('list')
      const target = config.getTabs(view).find((tab) => tab.value === value)?.to
      if (typeof target === 'string') workspace.switchView(target)
      else if (target) void workspace.browse(target)
    })
  }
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
      websiteUrl={httpsUrlOrNull(accountSnapshot?.provider_url) ?? config.websiteUrl}
      help={config.help}
      connection={{
        provider: config.provider,
        isConnected: accountSnapshot?.connected ?? false,
        ...getConnectionTexts(workspace, config.title, isReady),
        accountKey: accountId,
        canTest: isLive,
      }}
      tabs={[
        ...config.getTabs(view),
        ...(isLive ? [{ value: 'history', label: 'Recent activity' }] : []),
      ]}
      tab={visibleSection === 'list' ? config.getSelectedTab(view) : visibleSection}
      onTab={openTab}
      tabsDisabled={!isReady || isViewChanging}
      settingsDisabled={isViewChanging || !accountSnapshot}
      onAsk={() => askAssistant()}
      onRefresh={isLive ? () => void workspace.refresh() : undefined}
      refreshing={workspace.isUpdating}
      isSettingsOpen={visibleSection === 'settings'}
      onSettings={
        hasSettings ? () => openSection(section === 'settings' ? 'list' : 'settings') : undefined
      }
    >
      {renderAboveRecords?.(workspace.isOpeningView)}
      {isReady && <WorkspaceRefreshStatus workspace={workspace} />}
      {isReady && visibleSection === 'list' && (
        <WorkspaceRecordList
          // Remount the list to reset its filters when the user opens another account or view.
          key={`${accountId} ${view.scope}`}
          config={config}
          workspace={workspace}
          onOpenForm={setForm}
          onAsk={askAssistant}
          onSettings={() => setSection('settings')}
          settingsDisabled={isViewChanging}
          onSetup={onSetup}
          sort={sort}
          onSort={setSort}
        />
      )}
      {isReady && visibleSection !== 'list' && (
        <ErrorNotices loadState={snapshotLoad} actionRunner={workspace.action} />
      )}
      {visibleSection === 'history' && (
        <IntegrationActivityHistory config={config} workspace={workspace} />
      )}
      {visibleSection === 'settings' && accountSnapshot && (
        <WorkspaceSettings
          config={config}
          workspace={workspace}
          settings={accountSnapshot.settings}
          onClose={() => setSection('list')}
        />
      )}
      {form && (
        <WorkspaceActionDialog
          actionForm={form}
          service={config.title}
          requests={workspace.requests}
          scope={view.scope}
          getReviewDetails={(values) =>
            Object.entries(values)
              .map(([name, value]) => config.describeArgument(name, value, view, values))
              .filter((detail): detail is Detail => detail !== null)
          }
          leaveQuestion={config.leaveQuestion}
          onChanged={workspace.handleActionApproved}
          onClose={() => setForm(null)}
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

function getConnectionTexts(workspace: Workspace, title: string, isReady: boolean) {
  if (workspace.view.isSample)
    return {
      statusText: 'Sample preview · not connected · Sample construction company',
      checkedText: 'Screen review only',
    }
  return {
    statusText: isReady ? getConnectionStatusText(workspace, title) : 'Choose a connection',
    checkedText: getLastCheckText(workspace.accountSnapshot),
  }
}

function getConnectionStatusText({ accountSnapshot, snapshotLoad }: Workspace, title: string) {
  if (!accountSnapshot)
    return snapshotLoad.loading ? 'Checking connection…' : 'Connection not checked'
  if (!accountSnapshot.connected) return `${title} · not connected`
  const accountName = accountSnapshot.connection_label || accountSnapshot.account_id
  return `Connection saved · ${accountName || title}`
}

function getLastCheckText(accountSnapshot: Snapshot | undefined): string | null {
  if (!accountSnapshot || isFirstRefreshRunning(accountSnapshot)) return null
  const { connected, synced_at: checkedAt } = accountSnapshot
  return connected || checkedAt ? `Checked ${formatDateTimeOrMissing(checkedAt)}` : null
}

const UNFINISHED = 'This refresh could not finish.'

/** Shows that a refresh is running, or how the last one ended. */
function WorkspaceRefreshStatus({ workspace }: { workspace: Workspace }) {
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

interface WorkspaceSettingsProps {
  config: WorkspaceConfig
  workspace: Workspace
  settings: UpdateSettings
  onClose: () => void
}

function WorkspaceSettings({ config, workspace, settings, onClose }: WorkspaceSettingsProps) {
  const { provider, guidance, updatesHelp } = config
  const { view, snapshotLoad, requests } = workspace
  const toast = useToast()
  usePanelAdapter({
    view: 'settings',
    selected: { provider, scope: view.scope },
    loading: snapshotLoad.loading,
    guidance,
  })
  return (
    <AutoUpdateSettings
      settings={settings}
      texts={{ ...DEFAULT_TEXTS, about: updatesHelp }}
      views={config.getUpdatableViews(view)}
      save={async (newSettings) => {
        await requests.saveSettings(newSettings)
        toast('Workspace settings saved.')
        await snapshotLoad.reload()
      }}
      onClose={onClose}
    />
  )
}

interface RecentActivityProps {
  config: WorkspaceConfig
  workspace: Workspace
}

function IntegrationActivityHistory({ config, workspace }: RecentActivityProps) {
  const { provider, guidance, getEntryTitle, entryRecord } = config
  const history = useLoad(['integration history', provider], (signal) =>
    workspace.requests.loadHistory(signal),
  )
  usePanelAdapter({
    view: 'history',
    selected: { provider, scope: workspace.view.scope },
    loading: history.loading,
    guidance,
    ...(history.data && { observation: buildRecentActivityObservation(history.data) }),
  })
  return <SavedActivity load={history} getTitle={getEntryTitle} {...entryRecord} />
}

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
import { isFirstRefreshRunning, isSnapshotRefreshing, type WorkspaceRecord } from './records.ts'
import { SavedActivity } from './SavedActivity.tsx'
import type { Filters } from './filterAndSortRecords.ts'
import { AutoUpdateSettings, DEFAULT_TEXTS } from './AutoUpdateSettings.tsx'
import { useIntegrationWorkspace } from './useIntegrationWorkspace.ts'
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
  connection?: string
  isSample?: boolean
  /**
   * Renders content above the records, such as a menu for choosing an account. Disable the menu
   * while `isOpening` is true, because the view that is being opened doesn't exist in another
   * account.
   */
  renderAboveRecords?: (isOpening: boolean) => ReactNode
}

/**
 * Panel with the saved records of an external service. `config` contains everything that is
 * specific to the service.
 */
export function RecordsWorkspace(props: RecordsWorkspaceProps) {
  const {
    config,
    isReady = true,
    isAccountChanging = false,
    connection = '',
    isSample = false,
    renderAboveRecords,
    onAsk,
    onSetup,
    ...panel
  } = props
  const { title, leaveQuestion } = config
  const workspace = useIntegrationWorkspace(config, {
    isReady,
    connection,
    isSample,
    isAccountChanging,
  })
  const { place, account, load, requests } = workspace
  const { snapshot } = place
  const [view, setView] = useState<'list' | 'history' | 'settings'>('list')
  const [sort, setSort] = useState<Filters['sort']>('updated')
  const [form, setForm] = useState<ActionForm | null>(null)
  const toast = useToast()
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')

  // Hide the history if the user has lost access to the records.
  const hasLostAccess = !snapshot && Boolean(load.error) && config.lostStatuses.length > 0
  const visibleView = hasLostAccess || isAccountChanging ? 'list' : view
  // Disable the tabs and the settings while another account or view is loading. Otherwise, what the
  // user opens now would be replaced when it has loaded.
  const isViewChanging = isAccountChanging || workspace.isOpening
  /** Whether the displayed records come from a known account, not from the sample. */
  const isLive = isReady && !isSample
  const getConnectionStatusText = () => {
    if (isSample) return 'Sample preview · not connected · Sample construction company'
    return isReady ? getWorkspaceConnectionText(workspace, title) : 'Choose a connection'
  }
  const confirmLeaveSettings = (onConfirmed: () => void) =>
    view === 'settings' ? confirmLeave(onConfirmed) : onConfirmed()
  const confirmAndSwitchView = (newView: typeof view) =>
    confirmLeaveSettings(() => setView(newView))
  const askAssistant = (record?: WorkspaceRecord, request?: string) =>
    onAsk(
      config.createQuestion(place, record, request),
      isSample ? undefined : config.getSelection?.(place, record),
    )
  const openTab = (value: string) => {
    if (value === 'history') return confirmAndSwitchView('history')
    return confirmLeaveSettings(() => {
      setView('list')
      const target = config.getTabs(place).find((tab) => tab.value === value)?.to
      if (typeof target === 'string') workspace.openScope(target)
      else if (target) void workspace.openView(target)
    })
  }

  return (
    <WorkspaceFrame
      panel={panel}
      title={title}
      note={config.note}
      websiteUrl={httpsUrlOrNull(account?.provider_url) ?? config.websiteUrl}
      help={config.help}
      connection={{
        provider: config.provider,
        isConnected: account?.connected ?? false,
        statusText: getConnectionStatusText(),
        checkedText: isSample
          ? 'Screen review only'
          : (account?.connected || account?.synced_at) &&
            !isFirstRefreshRunning(account) &&
            `Checked ${formatDateTimeOrMissing(account.synced_at)}`,
        connection,
        canTest: isLive,
      }}
      tabs={[
        ...config.getTabs(place),
        ...(isLive ? [{ value: 'history', label: 'Recent activity' }] : []),
      ]}
      tab={visibleView === 'list' ? config.getSelectedTab(place) : visibleView}
      onTab={openTab}
      tabsDisabled={!isReady || isViewChanging}
      settingsDisabled={isViewChanging || !account}
      onAsk={() => askAssistant()}
      onRefresh={isLive ? () => void workspace.refresh() : undefined}
      refreshing={workspace.isUpdating}
      isSettingsOpen={visibleView === 'settings'}
      onSettings={
        isSample || !(account || load.loading)
          ? undefined
          : () => confirmAndSwitchView(view === 'settings' ? 'list' : 'settings')
      }
    >
      {renderAboveRecords?.(workspace.isOpening)}
      {isReady && <WorkspaceRefreshStatus workspace={workspace} />}
      {isReady && visibleView === 'list' && (
        <WorkspaceRecordList
          // Remount the list to reset its filters when the user opens another account or another
          // part of the connected service, such as a project.
          key={`${connection} ${place.scope}`}
          config={config}
          workspace={workspace}
          onOpenForm={setForm}
          onAsk={askAssistant}
          onSettings={() => setView('settings')}
          settingsDisabled={isViewChanging}
          onSetup={onSetup}
          sort={sort}
          onSort={setSort}
        />
      )}
      {isReady && visibleView !== 'list' && (
        <ErrorNotices loadState={load} actionRunner={workspace.action} />
      )}
      {visibleView === 'history' && (
        <IntegrationActivityHistory config={config} workspace={workspace} />
      )}
      {visibleView === 'settings' && account && (
        <>
          <SettingsInfoForAssistant config={config} workspace={workspace} />
          <AutoUpdateSettings
            settings={account.settings}
            texts={{ ...DEFAULT_TEXTS, about: config.updatesHelp }}
            views={config.getUpdatableViews(place)}
            save={async (settings) => {
              await requests.saveSettings(settings)
              toast('Workspace settings saved.')
              await load.reload()
            }}
            onClose={() => setView('list')}
          />
        </>
      )}
      {form && (
        <WorkspaceActionDialog
          actionForm={form}
          service={title}
          requests={requests}
          scope={place.scope}
          getReviewDetails={(values) =>
            Object.entries(values)
              .map(([name, value]) => config.describeArgument(name, value, place, values))
              .filter((detail): detail is Detail => detail !== null)
          }
          leaveQuestion={leaveQuestion}
          onChanged={workspace.handleActionApproved}
          onClose={() => setForm(null)}
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

type WorkspaceState = ReturnType<typeof useIntegrationWorkspace>

function getWorkspaceConnectionText({ account, load }: WorkspaceState, title: string) {
  if (!account) return load.loading ? 'Checking connection…' : 'Connection not checked'
  if (!account.connected) return `${title} · not connected`
  const accountName = account.connection_label || account.account_id
  return `Connection saved · ${accountName || title}`
}

const UNFINISHED = 'This refresh could not finish.'

/** Shows that a refresh is running, or how the last one ended. */
function WorkspaceRefreshStatus({ workspace }: { workspace: WorkspaceState }) {
  const { place, action, isUpdating, isLate, refresh } = workspace
  const { snapshot } = place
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

interface SettingsAssistantContextProps {
  config: WorkspaceConfig
  workspace: WorkspaceState
}

/** Tells the assistant that the settings are open. */
function SettingsInfoForAssistant({ config, workspace }: SettingsAssistantContextProps) {
  const { provider, guidance } = config
  const { place, load } = workspace
  usePanelAdapter({
    view: 'settings',
    selected: { provider, scope: place.scope },
    loading: load.loading,
    guidance,
  })
  return null
}

interface RecentActivityProps {
  config: WorkspaceConfig
  workspace: WorkspaceState
}

function IntegrationActivityHistory({ config, workspace }: RecentActivityProps) {
  const { provider, guidance, getEntryTitle: entryTitle, entryRecord } = config
  const history = useLoad(['integration history', provider], (signal) =>
    workspace.requests.loadHistory(signal),
  )
  usePanelAdapter({
    view: 'history',
    selected: { provider, scope: workspace.place.scope },
    loading: history.loading,
    guidance,
    ...(history.data && { observation: buildRecentActivityObservation(history.data) }),
  })
  return <SavedActivity load={history} getTitle={entryTitle} {...entryRecord} />
}

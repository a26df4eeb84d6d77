import { useState, type ReactNode } from 'react'
import {
  buildRecentActivityObservation,
  usePanelAdapter,
  useConfirmLeave,
} from '../../../kit/context/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import { Failures, Notice, ProgressBar, useTellNews, useToast } from '../../../kit/ui/index.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { ActionDialog } from './ActionDialog.tsx'
import { checkedTime } from './dates.ts'
import type { ActionForm, Description, Fact } from './description.ts'
import { RecordList } from './RecordList.tsx'
import { isFirstCheck, isRefreshing, type WorkspaceRecord } from './records.ts'
import { SavedActivity } from './SavedActivity.tsx'
import type { Filters } from './shownRecords.ts'
import { UpdateSettings, DEFAULT_WORDS } from './UpdateSettings.tsx'
import { useWorkspace } from './useWorkspace.ts'
import { WorkspaceFrame, type WorkspaceProps } from './WorkspaceFrame.tsx'

interface RecordsWorkspaceProps extends WorkspaceProps {
  description: Description
  /** False until the account is known. */
  isReady?: boolean
  /** Whether another account is loading, which will replace all of this. */
  isLeaving?: boolean
  connection?: string
  isSample?: boolean
  /**
   * Content above the records, such as the choice of an account. It must be disabled while a view
   * is opening, because the view doesn't exist in another account.
   */
  above?: (isOpening: boolean) => ReactNode
}

/** The saved records of an external service. All services share this component. */
export function RecordsWorkspace(props: RecordsWorkspaceProps) {
  const { description, isReady = true, isLeaving = false, connection = '', ...others } = props
  const { isSample = false, above, onAsk, onSetup, ...panel } = others
  const { title, leaveQuestion } = description
  const workspace = useWorkspace(description, {
    when: isReady,
    connection,
    isSample,
    isLeaving,
  })
  const { place, account, load, requests } = workspace
  const { snapshot } = place
  const [view, setView] = useState<'list' | 'history' | 'settings'>('list')
  const [sort, setSort] = useState<Filters['sort']>('updated')
  const [form, setForm] = useState<ActionForm | null>(null)
  const toast = useToast()
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')

  // When the user loses access to the records, their history must disappear as well.
  const isLost = !snapshot && Boolean(load.error) && description.lostStatuses.length > 0
  const shown = isLost || isLeaving ? 'list' : view
  // The account or view that is loading would replace a tab or the settings if they were opened
  // now.
  const willLeave = isLeaving || workspace.isOpening
  const leaveSettings = (go: () => void) => (view === 'settings' ? confirmLeave(go) : go())
  const go = (next: typeof view) => leaveSettings(() => setView(next))
  const ask = (record?: WorkspaceRecord, request?: string) =>
    onAsk(
      description.question(place, record, request),
      isSample ? undefined : description.selection?.(place, record),
    )
  const openTab = (value: string) => {
    if (value === 'history') return go('history')
    return leaveSettings(() => {
      setView('list')
      const to = description.tabs(place).find((tab) => tab.value === value)?.to
      if (typeof to === 'string') workspace.show(to)
      else if (to) void workspace.openView(to)
    })
  }

  return (
    <WorkspaceFrame
      panel={panel}
      title={title}
      note={description.note}
      home={httpsUrlOrNull(account?.provider_url) ?? description.home}
      help={description.help}
      connection={{
        provider: description.provider,
        isConnected: account?.connected ?? false,
        words: isSample
          ? 'Sample preview · not connected · Sample construction company'
          : isReady
            ? connectionWords(workspace, title)
            : 'Choose a connection',
        checked: isSample
          ? 'Screen review only'
          : (account?.connected || account?.synced_at) &&
            !isFirstCheck(account) &&
            `Checked ${checkedTime(account.synced_at)}`,
        connection,
        canTest: !isSample && isReady,
      }}
      tabs={[
        ...description.tabs(place),
        ...(isSample || !isReady ? [] : [{ value: 'history', label: 'Recent activity' }]),
      ]}
      tab={shown === 'list' ? description.tab(place) : shown}
      onTab={openTab}
      tabsDisabled={!isReady || willLeave}
      settingsDisabled={willLeave || !account}
      onAsk={() => ask()}
      onRefresh={isSample || !isReady ? undefined : () => void workspace.refresh()}
      refreshing={workspace.isUpdating}
      showsSettings={shown === 'settings'}
      onSettings={
        isSample || !(account || load.loading)
          ? undefined
          : () => go(view === 'settings' ? 'list' : 'settings')
      }
    >
      {above?.(workspace.isOpening)}
      {isReady && <UpdateState workspace={workspace} />}
      {isReady && shown === 'list' && (
        <RecordList
          // Reset the filters when the location changes.
          key={`${connection} ${place.scope}`}
          description={description}
          workspace={workspace}
          onForm={setForm}
          onAsk={ask}
          onSettings={() => setView('settings')}
          settingsDisabled={willLeave}
          onSetup={onSetup}
          sort={sort}
          onSort={setSort}
        />
      )}
      {isReady && shown !== 'list' && <Failures load={load} action={workspace.action} />}
      {shown === 'history' && <RecentActivity description={description} workspace={workspace} />}
      {shown === 'settings' && account && (
        <>
          <SettingsReport description={description} workspace={workspace} />
          <UpdateSettings
            settings={account.settings}
            words={{ ...DEFAULT_WORDS, about: description.aboutUpdates }}
            views={description.updated(place)}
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
        <ActionDialog
          form={form}
          service={title}
          requests={requests}
          scope={place.scope}
          review={(values) =>
            Object.entries(values)
              .map(([name, value]) => description.argument(name, value, place, values))
              .filter((fact): fact is Fact => fact !== null)
          }
          leaveQuestion={leaveQuestion}
          onWritten={workspace.afterWrite}
          onClose={() => setForm(null)}
          onLeave={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

type State = ReturnType<typeof useWorkspace>

function connectionWords({ account, load }: State, title: string) {
  if (!account) return load.loading ? 'Checking connection…' : 'Connection not checked'
  if (!account.connected) return `${title} · not connected`
  const whose = account.connection_label || account.account_id
  return `Connection saved · ${whose || title}`
}

const UNFINISHED = 'This refresh could not finish.'

/** Shows that a refresh is running, or how the last one ended. */
function UpdateState({ workspace }: { workspace: State }) {
  const { place, action, isUpdating, isLate, refresh } = workspace
  const { snapshot } = place
  const hasFailed = Boolean(snapshot?.error_code)
  const hasEnded = snapshot && !isRefreshing(snapshot) && !action.errorOf('refresh')
  useTellNews(isUpdating, hasEnded && !isUpdating && (hasFailed ? UNFINISHED : 'Refreshed.'))
  if (!snapshot) return null
  if (isUpdating && isRefreshing(snapshot))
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

interface SettingsReportProps {
  description: Description
  workspace: State
}

/** Tells the assistant that the settings are open. */
function SettingsReport({ description, workspace }: SettingsReportProps) {
  const { provider, guidance } = description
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
  description: Description
  workspace: State
}

function RecentActivity({ description, workspace }: RecentActivityProps) {
  const { provider, guidance, entryTitle, entryRecord } = description
  const history = useLoad(['integration history', provider], (signal) =>
    workspace.requests.history(signal),
  )
  usePanelAdapter({
    view: 'history',
    selected: { provider, scope: workspace.place.scope },
    loading: history.loading,
    guidance,
    ...(history.data && { observation: buildRecentActivityObservation(history.data) }),
  })
  return <SavedActivity load={history} titleOf={entryTitle} {...entryRecord} />
}

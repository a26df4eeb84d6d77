import { useRef, useState, type Ref } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad, usePollingWhileUpdating } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  Section,
  Skeleton,
  useToast,
} from '../../../kit/ui/index.ts'
import { WorkspaceActionDialog } from '../workspace/WorkspaceActionDialog.tsx'
import { formatDateTimeOrMissing } from '../workspace/dates.ts'
import type { ActionForm } from '../workspace/workspaceConfig.ts'
import { NotConnected } from '../workspace/NotConnected.tsx'
import {
  buildWorkspaceApiClient,
  isSnapshotRefreshing,
  type Snapshot,
} from '../workspace/records.ts'
import { AutoUpdateSettings, type SettingsTexts } from '../workspace/AutoUpdateSettings.tsx'
import { emitWorkspaceChanged } from '../workspace/useIntegrationWorkspace.ts'
import { WorkspaceFrame, type WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import {
  PRACTICES,
  formatActionValuesForReview,
  VIEW_LABELS,
  type PracticeProvider,
} from './practice.ts'
import { PracticeRecordSearchForm } from './PracticeRecordSearchForm.tsx'
import { PracticeRecordList } from './PracticeRecordList.tsx'
import { usePracticeRecords, type PracticeRecords } from './usePracticeRecords.ts'

const SETTINGS_TEXTS: SettingsTexts = {
  title: 'Saved overview',
  enabled: 'Keep checked-window counts updated',
  schedule: 'Schedule',
  schedules: ['Morning & afternoon', 'Morning', 'Manual'],
  retention: 'Retain count changes',
  about: '',
}

/**
 * Panel for a connected Clio or Open Dental account. Client and patient records are loaded on
 * request, never stored, and hidden from the assistant.
 */
export default function PracticeWorkspace(props: WorkspaceProps & { provider: PracticeProvider }) {
  const { provider, onAsk, onSetup, ...panel } = props
  const { title, note, help } = PRACTICES[provider]
  const [requests] = useState(() => buildWorkspaceApiClient(provider))
  const [isSettingsOpen, setSettingsOpen] = useState(false)
  const [openedActionForm, setOpenedActionForm] = useState<ActionForm | null>(null)
  const action = useActionRunner()
  const toast = useToast()
  const searchForm = useRef<HTMLFormElement>(null)
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  // Our service only saves how many records there are, in a view with the scope "overview".
  const savedCounts = useLoad(['practice overview', provider], (signal) =>
    requests.loadSnapshot({ scope: 'overview' }, signal),
  )
  const polling = usePollingWhileUpdating(savedCounts.reload, {
    subject: 'overview',
    isUpdating: savedCounts.data !== undefined && isSnapshotRefreshing(savedCounts.data),
  })
  const isConnected = savedCounts.data?.connected ?? false
  const records = usePracticeRecords(provider, requests)
  const { view, result } = records

  const refreshSavedCounts = () =>
    void action.run('refresh', async () => {
      await requests.refresh('overview')
      polling.resetCount()
      toast('Refresh queued. The saved counts will update when it’s done.')
      await savedCounts.reload()
    })
  const askAssistantAboutWorkspace = () =>
    onAsk(
      `Open my ${title} workspace. I am viewing ${VIEW_LABELS[view] ?? view}. Use the existing ${title} tools for current records and confirmed changes. Sensitive details are not in general snapshots; ask for the exact authorized target when needed.`,
    )
  usePanelAdapter({
    view: isSettingsOpen ? 'settings' : view,
    loading: records.load.refreshing || action.busy,
    selected: { provider, scope: 'overview', provider_view: view },
    guidance:
      'Protected live records are not included in general panel context or memory. Use the existing Clio/Open Dental read tools with their permissions and model restrictions. No inference of patient identity from masked references.',
    observation: {
      kind: 'protected',
      label: `${title} ${view}`,
      records: [],
      total: 0,
      coverage:
        'Protected records require the existing authorized provider reader and model restrictions.',
    },
  })

  function getConnectionStatusText() {
    if (isConnected) return `Connection saved · ${savedCounts.data?.connection_label || title}`
    if (savedCounts.data) return `${title} · not connected`
    return savedCounts.loading ? 'Checking connection…' : 'Connection not checked'
  }

  function renderContent() {
    if (isSettingsOpen && savedCounts.data)
      return (
        <AutoUpdateSettings
          settings={savedCounts.data.settings}
          texts={SETTINGS_TEXTS}
          save={async (settings) => {
            await requests.saveSettings({ ...settings, scopes: ['overview'] })
            await savedCounts.reload()
          }}
          onClose={() => setSettingsOpen(false)}
          actions={
            <Button
              busy={action.busy}
              onClick={() =>
                confirmLeave(() => {
                  setSettingsOpen(false)
                  refreshSavedCounts()
                })
              }
            >
              Refresh saved counts
            </Button>
          }
        />
      )
    if (savedCounts.data && !isConnected)
      return <NotConnected title={`${title} isn’t connected.`} onSetup={onSetup} />
    return (
      <>
        <RecordLookup
          provider={provider}
          records={records}
          searchForm={searchForm}
          isConnected={isConnected}
          isCheckingConnection={savedCounts.loading}
          onOpenForm={setOpenedActionForm}
          onAsk={askAssistantAboutWorkspace}
        />
        <SavedCounts snapshot={savedCounts.data} coverage={result?.coverage} />
      </>
    )
  }

  return (
    <WorkspaceFrame
      panel={panel}
      title={title}
      note={note}
      websiteUrl={result?.provider_url}
      help={help}
      private
      connection={{
        provider,
        isConnected,
        statusText: getConnectionStatusText(),
        checkedText: isConnected && `Live check ${formatDateTimeOrMissing(result?.checked_at)}`,
      }}
      tabs={records.visibleViews.map((value) => ({
        value,
        label: VIEW_LABELS[value] ?? value,
      }))}
      tab={isSettingsOpen ? '' : view}
      onTab={(newView) =>
        confirmLeave(() => {
          setSettingsOpen(false)
          records.openView(newView)
        })
      }
      onAsk={askAssistantAboutWorkspace}
      onRefresh={
        isConnected && !records.isTreatmentOpen && !isSettingsOpen
          ? () => searchForm.current?.requestSubmit()
          : undefined
      }
      refreshing={records.load.refreshing}
      isSettingsOpen={isSettingsOpen}
      onSettings={savedCounts.data && (() => confirmLeave(() => setSettingsOpen(!isSettingsOpen)))}
    >
      <ErrorNotices load={savedCounts} action={action} />
      {renderContent()}
      {openedActionForm && (
        <WorkspaceActionDialog
          form={openedActionForm}
          service={title}
          requests={requests}
          scope="overview"
          isPrivate
          getReviewDetails={formatActionValuesForReview}
          leaveQuestion="Close this panel? Pending previews will not run."
          onChanged={() => {
            records.clear()
            emitWorkspaceChanged(provider)
          }}
          onClose={() => setOpenedActionForm(null)}
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

interface RecordLookupProps {
  provider: PracticeProvider
  records: PracticeRecords
  searchForm: Ref<HTMLFormElement>
  isConnected: boolean
  isCheckingConnection: boolean
  onOpenForm: (form: ActionForm) => void
  onAsk: () => void
}

/** Looks up records at the external service, and lists them. */
function RecordLookup(props: RecordLookupProps) {
  const { provider, records, isConnected, isCheckingConnection, onOpenForm, onAsk } = props
  const { view, activeLookup, load, startLookup } = records
  return (
    <>
      {!records.isTreatmentOpen && (
        <PracticeRecordSearchForm
          key={view}
          ref={props.searchForm}
          provider={provider}
          view={view}
          dates={records.dates}
          onDatesChange={records.setDates}
          busy={load.refreshing}
          disabled={!isConnected}
          onLookUp={startLookup}
        />
      )}
      {activeLookup && (
        <PracticeRecordList
          key={JSON.stringify(activeLookup)}
          provider={provider}
          view={view}
          load={load}
          onOpenForm={onOpenForm}
          onAsk={onAsk}
          onShowTreatment={({ selection }) => startLookup({ view: 'treatment', selection })}
        />
      )}
      {!activeLookup && isCheckingConnection && <Skeleton />}
      {!activeLookup && !isCheckingConnection && (
        <EmptyState icon="search" title="Choose a view and load its current records." />
      )}
    </>
  )
}

interface SavedCountsProps {
  snapshot: Snapshot | undefined
  coverage: string | undefined
}

const SavedCounts = ({ snapshot, coverage }: SavedCountsProps) => (
  <Section title="Coverage & saved overview">
    <div className="qv-workspace-coverage">
      <p>{coverage || 'Live records are loaded only when requested.'}</p>
      <p>Saved count check: {formatDateTimeOrMissing(snapshot?.synced_at)}</p>
      {snapshot?.records.map(({ id, name, status }) => (
        <p key={id}>
          {name}: {status}
        </p>
      ))}
    </div>
  </Section>
)

import { useRef, useState } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useLoad,
  usePollingWhileUpdating,
  useRecord,
} from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  Section,
  Skeleton,
  useToast,
} from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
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
  readLiveResult,
  formatActionValuesForReview,
  VIEW_LABELS,
  type Lookup,
  type PracticeProvider,
} from './practice.ts'
import { PracticeRecordSearchForm } from './PracticeRecordSearchForm.tsx'
import { PracticeRecordList } from './PracticeRecordList.tsx'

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
  const { title, note, views, help } = PRACTICES[provider]
  const [requests] = useState(() => buildWorkspaceApiClient(provider))
  const [view, setView] = useState<string>(views[0])
  const [isSettingsOpen, setSettingsOpen] = useState(false)
  const [dates, setDates] = useState({ start_date: '', end_date: '' })
  const [activeLookup, setActiveLookup] = useState<Lookup | null>(null)
  const [form, setForm] = useState<ActionForm | null>(null)
  const action = useActionRunner()
  const toast = useToast()
  const searchForm = useRef<HTMLFormElement>(null)
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  const overview = useLoad(['practice overview', provider], (signal) =>
    requests.loadSnapshot({ scope: 'overview' }, signal),
  )
  const polling = usePollingWhileUpdating(overview.reload, {
    subject: 'overview',
    isUpdating: overview.data !== undefined && isSnapshotRefreshing(overview.data),
  })
  const liveRecords = useRecord(
    ['practice records', provider, activeLookup],
    (signal) => requests.loadLiveRecords(activeLookup ?? {}, readLiveResult, signal),
    { enabled: activeLookup !== null, lostStatuses: [401, 403, 409] },
  )
  const liveResult = activeLookup ? liveRecords.data : undefined
  const isConnected = overview.data?.connected ?? false
  // The treatment plans of a patient only have a tab while they are open.
  const visibleViews = view === 'treatment' ? [...views, view] : views

  const startRecordLookup = (newLookup: Lookup) => {
    const nonEmptyFields = Object.fromEntries(
      Object.entries(newLookup).filter(([, value]) => value),
    )
    const nextLookup = nonEmptyFields as unknown as Lookup
    setView(nextLookup.view)
    // Searching again with the same input reloads the records.
    if (sameJsonContent(nextLookup, activeLookup)) void liveRecords.reload()
    else setActiveLookup(nextLookup)
  }
  const refreshSavedCounts = () =>
    void action.run('refresh', async () => {
      await requests.refresh('overview')
      polling.resetCount()
      toast('Refresh queued. The saved counts will update when it’s done.')
      await overview.reload()
    })
  const openView = (nextView: string) => {
    setSettingsOpen(false)
    if (nextView === view) return
    setView(nextView)
    setActiveLookup(null)
  }
  const askAssistantAboutWorkspace = () =>
    onAsk(
      `Open my ${title} workspace. I am viewing ${VIEW_LABELS[view] ?? view}. Use the existing ${title} tools for current records and confirmed changes. Sensitive details are not in general snapshots; ask for the exact authorized target when needed.`,
    )
  usePanelAdapter({
    view: isSettingsOpen ? 'settings' : view,
    loading: liveRecords.refreshing || action.busy,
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
    if (isConnected) return `Connection saved · ${overview.data?.connection_label || title}`
    if (overview.data) return `${title} · not connected`
    return overview.loading ? 'Checking connection…' : 'Connection not checked'
  }
  return (
    <WorkspaceFrame
      panel={panel}
      title={title}
      note={note}
      websiteUrl={liveResult?.provider_url}
      help={help}
      private
      connection={{
        provider,
        isConnected,
        statusText: getConnectionStatusText(),
        checkedText: isConnected && `Live check ${formatDateTimeOrMissing(liveResult?.checked_at)}`,
      }}
      tabs={visibleViews.map((value) => ({
        value,
        label: VIEW_LABELS[value] ?? value,
      }))}
      tab={isSettingsOpen ? '' : view}
      onTab={(nextView) => confirmLeave(() => openView(nextView))}
      onAsk={askAssistantAboutWorkspace}
      onRefresh={
        isConnected && view !== 'treatment' && !isSettingsOpen
          ? () => searchForm.current?.requestSubmit()
          : undefined
      }
      refreshing={liveRecords.refreshing}
      isSettingsOpen={isSettingsOpen}
      onSettings={overview.data && (() => confirmLeave(() => setSettingsOpen(!isSettingsOpen)))}
    >
      <ErrorNotices load={overview} action={action} />
      {isSettingsOpen && overview.data ? (
        <AutoUpdateSettings
          settings={overview.data.settings}
          texts={SETTINGS_TEXTS}
          save={async (settings) => {
            await requests.saveSettings({ ...settings, scopes: ['overview'] })
            await overview.reload()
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
      ) : overview.data && !isConnected ? (
        <NotConnected title={`${title} isn’t connected.`} onSetup={onSetup} />
      ) : (
        <>
          {view !== 'treatment' && (
            <PracticeRecordSearchForm
              key={view}
              ref={searchForm}
              provider={provider}
              view={view}
              dates={dates}
              onDatesChange={setDates}
              busy={liveRecords.refreshing}
              disabled={!isConnected}
              onLookUp={startRecordLookup}
            />
          )}
          {activeLookup ? (
            <PracticeRecordList
              key={JSON.stringify(activeLookup)}
              provider={provider}
              view={view}
              load={liveRecords}
              onOpenForm={setForm}
              onAsk={askAssistantAboutWorkspace}
              onShowTreatment={({ selection }) =>
                startRecordLookup({ view: 'treatment', selection })
              }
            />
          ) : overview.loading ? (
            <Skeleton />
          ) : (
            <EmptyState icon="search" title="Choose a view and load its current records." />
          )}
          <SavedCounts overview={overview.data} coverage={liveResult?.coverage} />
        </>
      )}
      {form && (
        <WorkspaceActionDialog
          form={form}
          service={title}
          requests={requests}
          scope="overview"
          isPrivate
          getReviewDetails={formatActionValuesForReview}
          leaveQuestion="Close this panel? Pending previews will not run."
          onChanged={() => {
            setActiveLookup(null)
            emitWorkspaceChanged(provider)
          }}
          onClose={() => setForm(null)}
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

interface SavedCountsProps {
  overview: Snapshot | undefined
  coverage: string | undefined
}

const SavedCounts = ({ overview, coverage }: SavedCountsProps) => (
  <Section title="Coverage & saved overview">
    <div className="qv-workspace-coverage">
      <p>{coverage || 'Live records are loaded only when requested.'}</p>
      <p>Saved count check: {formatDateTimeOrMissing(overview?.synced_at)}</p>
      {overview?.records.map(({ id, name, status }) => (
        <p key={id}>
          {name}: {status}
        </p>
      ))}
    </div>
  </Section>
)

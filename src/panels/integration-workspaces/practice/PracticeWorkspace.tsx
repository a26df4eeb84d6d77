import { useRef, useState, type Ref } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../kit/context/index.ts'
import { Button, EmptyState, ErrorNotices, Section, Skeleton } from '../../../kit/ui/index.ts'
import { WorkspaceActionDialog } from '../workspace/WorkspaceActionDialog.tsx'
import { formatDateTimeOrMissing } from '../workspace/dates.ts'
import type { ActionForm } from '../workspace/actionForm.ts'
import { NotConnected } from '../workspace/NotConnected.tsx'
import type { Snapshot, UpdateSettings } from '../workspace/records.ts'
import { buildWorkspaceApiClient, type WorkspaceRequests } from '../workspace/requests.ts'
import { AutoUpdateSettings, type SettingsTexts } from '../workspace/AutoUpdateSettings.tsx'
import { emitWorkspaceChanged } from '../workspace/useWorkspaceRefresh.ts'
import { WorkspaceFrame, type WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import {
  PRACTICES,
  formatActionValuesForReview,
  VIEW_LABELS,
  type PracticeProvider,
} from './practice.ts'
import { PracticeRecordSearchForm } from './PracticeRecordSearchForm.tsx'
import { PracticeRecordList } from './PracticeRecordList.tsx'
import { useLiveRecords, type LiveRecords } from './useLiveRecords.ts'
import { SAVED_OVERVIEW_ID, useSavedOverview, type SavedOverview } from './useSavedOverview.ts'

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
  const searchForm = useRef<HTMLFormElement>(null)
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  const savedOverview = useSavedOverview(provider, requests)
  const { isConnected } = savedOverview
  const snapshot = savedOverview.load.data
  const liveRecords = useLiveRecords(provider, requests)
  const { view } = liveRecords
  const liveResult = liveRecords.load.data

  const askAssistantAboutWorkspace = () =>
    onAsk(
      `Open my ${title} workspace. I am viewing ${VIEW_LABELS[view] ?? view}. Use the existing ${title} tools for current records and confirmed changes. Sensitive details are not in general snapshots; ask for the exact authorized target when needed.`,
    )
  usePanelAdapter({
    view: isSettingsOpen ? 'settings' : view,
    loading: liveRecords.load.refreshing || savedOverview.action.busy,
    selected: { provider, scope: SAVED_OVERVIEW_ID, provider_view: view },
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
    if (isConnected) return `Connection saved · ${snapshot?.connection_label || title}`
    if (snapshot) return `${title} · not connected`
    return savedOverview.load.loading ? 'Checking connection…' : 'Connection not checked'
  }

  const canRefreshLiveRecords = isConnected && !liveRecords.hasOpenTreatmentPlans && !isSettingsOpen
  function renderContent() {
    if (isSettingsOpen && snapshot)
      return (
        <PracticeSettings
          settings={snapshot.settings}
          requests={requests}
          savedOverview={savedOverview}
          onClose={() => setSettingsOpen(false)}
          onRefresh={() =>
            confirmLeave(() => {
              setSettingsOpen(false)
              savedOverview.refresh()
            })
          }
        />
      )
    if (snapshot && !isConnected)
      return <NotConnected title={`${title} isn’t connected.`} onSetup={onSetup} />
    return (
      <>
        <RecordLookup
          provider={provider}
          liveRecords={liveRecords}
          searchForm={searchForm}
          isConnected={isConnected}
          isCheckingConnection={savedOverview.load.loading}
          onOpenForm={setOpenedActionForm}
          onAsk={askAssistantAboutWorkspace}
        />
        <CoverageSection snapshot={snapshot} coverage={liveResult?.coverage} />
      </>
    )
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
      tabs={liveRecords.visibleViews.map((value) => ({
        value,
        label: VIEW_LABELS[value] ?? value,
      }))}
      tab={isSettingsOpen ? '' : view}
      onTab={(newView) =>
        confirmLeave(() => {
          setSettingsOpen(false)
          liveRecords.openView(newView)
        })
      }
      onAsk={askAssistantAboutWorkspace}
      // Live records are loaded through the search form, so refreshing submits it again.
      onRefresh={canRefreshLiveRecords ? () => searchForm.current?.requestSubmit() : undefined}
      refreshing={liveRecords.load.refreshing}
      isSettingsOpen={isSettingsOpen}
      onSettings={snapshot && (() => confirmLeave(() => setSettingsOpen(!isSettingsOpen)))}
    >
      <ErrorNotices loadState={savedOverview.load} actionRunner={savedOverview.action} />
      {renderContent()}
      {openedActionForm && (
        <WorkspaceActionDialog
          actionForm={openedActionForm}
          service={title}
          requests={requests}
          viewId={SAVED_OVERVIEW_ID}
          isPrivate
          getReviewDetails={formatActionValuesForReview}
          leaveQuestion="Close this panel? Pending previews will not run."
          onChanged={() => {
            liveRecords.clear()
            emitWorkspaceChanged(provider)
          }}
          onClose={() => setOpenedActionForm(null)}
          onClosePanel={panel.onClose}
        />
      )}
    </WorkspaceFrame>
  )
}

interface PracticeSettingsProps {
  settings: UpdateSettings
  requests: WorkspaceRequests
  savedOverview: SavedOverview
  onClose: () => void
  onRefresh: () => void
}

/** Settings for how often the number of records is saved. */
function PracticeSettings(props: PracticeSettingsProps) {
  const { settings, requests, savedOverview, onClose, onRefresh } = props
  return (
    <AutoUpdateSettings
      settings={settings}
      texts={SETTINGS_TEXTS}
      save={async (newSettings) => {
        await requests.saveSettings({ ...newSettings, scopes: [SAVED_OVERVIEW_ID] })
        await savedOverview.load.reload()
      }}
      onClose={onClose}
      actions={
        <Button busy={savedOverview.action.busy} onClick={onRefresh}>
          Refresh saved counts
        </Button>
      }
    />
  )
}

interface RecordLookupProps {
  provider: PracticeProvider
  liveRecords: LiveRecords
  searchForm: Ref<HTMLFormElement>
  isConnected: boolean
  isCheckingConnection: boolean
  onOpenForm: (form: ActionForm) => void
  onAsk: () => void
}

/** Looks up records at the external service, and lists them. */
function RecordLookup(props: RecordLookupProps) {
  const { provider, liveRecords, isConnected, isCheckingConnection, onOpenForm, onAsk } = props
  const { view, activeLookup, load, startLookup } = liveRecords
  return (
    <>
      {!liveRecords.hasOpenTreatmentPlans && (
        <PracticeRecordSearchForm
          key={view}
          ref={props.searchForm}
          provider={provider}
          view={view}
          dates={liveRecords.dates}
          onDatesChange={liveRecords.setDates}
          isLoading={load.refreshing}
          isConnected={isConnected}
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

interface CoverageSectionProps {
  snapshot: Snapshot | undefined
  coverage: string | undefined
}

/** Says what was looked up, and shows the saved counts. */
const CoverageSection = ({ snapshot, coverage }: CoverageSectionProps) => (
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

import { useMemo, useRef, useState, type Ref } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useLoad,
  usePollingWhileUpdating,
  useRecord,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  DetailList,
  ErrorNotices,
  RecordStates,
  SearchField,
  Section,
  Skeleton,
  Table,
  TextField,
  Toolbar,
  useAnnounceStateChange,
  useToast,
  type Column,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { WorkspaceActionDialog } from '../workspace/WorkspaceActionDialog.tsx'
import { formatDateTimeOrMissing, formatRecordDateTime } from '../workspace/dates.ts'
import type { ActionForm } from '../workspace/workspaceConfig.ts'
import { OptionalValue, OptionalStatus } from '../workspace/OptionalValue.tsx'
import { NotConnected } from '../workspace/NotConnected.tsx'
import {
  buildWorkspaceApiClient,
  isSnapshotRefreshing,
  formatValue,
  type Snapshot,
} from '../workspace/records.ts'
import { AutoUpdateSettings, type SettingsTexts } from '../workspace/AutoUpdateSettings.tsx'
import { emitWorkspaceChanged } from '../workspace/useIntegrationWorkspace.ts'
import { WorkspaceFrame, type WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import {
  getRecordActionForms,
  hasDateRangeFields,
  hasSearchField,
  PRACTICES,
  readLiveResult,
  formatActionValuesForReview,
  VIEW_LABELS,
  type LiveRecord,
  type LiveResult,
  type Lookup,
  type PracticeProvider,
} from './practice.ts'

const SETTINGS: SettingsTexts = {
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
  const lookupForm = useRef<HTMLFormElement>(null)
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
  const result = activeLookup ? liveRecords.data : undefined
  const isConnected = overview.data?.connected ?? false

  const startRecordLookup = (newLookup: Lookup) => {
    const nonEmptyFields = Object.fromEntries(
      Object.entries(newLookup).filter(([, value]) => value),
    )
    const nextLookup = nonEmptyFields as unknown as Lookup
    setView(nextLookup.view)
    if (sameJsonContent(nextLookup, activeLookup)) void liveRecords.reload()
    else setActiveLookup(nextLookup)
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
      websiteUrl={result?.provider_url}
      help={help}
      private
      connection={{
        provider,
        isConnected,
        statusText: getConnectionStatusText(),
        checkedText: isConnected && `Live check ${formatDateTimeOrMissing(result?.checked_at)}`,
      }}
      tabs={[...views, ...(view === 'treatment' ? [view] : [])].map((value) => ({
        value,
        label: VIEW_LABELS[value] ?? value,
      }))}
      tab={isSettingsOpen ? '' : view}
      onTab={(next) =>
        confirmLeave(() => {
          setSettingsOpen(false)
          if (next === view) return
          setView(next)
          setActiveLookup(null)
        })
      }
      onAsk={askAssistantAboutWorkspace}
      onRefresh={
        isConnected && view !== 'treatment' && !isSettingsOpen
          ? () => lookupForm.current?.requestSubmit()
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
          texts={SETTINGS}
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
                  void action.run('refresh', async () => {
                    await requests.refresh('overview')
                    polling.resetCount()
                    toast('Refresh queued. The saved counts will update when it’s done.')
                    await overview.reload()
                  })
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
              ref={lookupForm}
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
          <SavedCounts overview={overview.data} coverage={result?.coverage} />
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

interface LookupFormProps {
  ref: Ref<HTMLFormElement>
  provider: PracticeProvider
  view: string
  dates: { start_date: string; end_date: string }
  onDatesChange: (dates: LookupFormProps['dates']) => void
  busy: boolean
  disabled: boolean
  onLookUp: (lookup: Lookup) => void
}

/**
 * Search form for clients or patients. It keeps the search text in its own state, so that typing
 * doesn't re-render the list of results.
 */
function PracticeRecordSearchForm(props: LookupFormProps) {
  const { provider, view, dates, onDatesChange, busy, disabled, onLookUp } = props
  const [q, setQ] = useState('')
  const isPatient = view === 'patients'
  return (
    <form
      ref={props.ref}
      className="qv-workspace-lookup"
      onSubmit={(event) => {
        event.preventDefault()
        if (!disabled && !busy) onLookUp({ view, q, ...(hasDateRangeFields(view) && dates) })
      }}
    >
      <Toolbar className="qv-workspace-toolbar">
        {hasSearchField(view) && (
          <SearchField
            label={isPatient ? 'Find a patient' : 'Search checked window'}
            placeholder={
              isPatient ? 'Patient name or identifier…' : PRACTICES[provider].placeholder
            }
            maxLength={160}
            debounceMs={0}
            submitsForm
            value={q}
            onChange={setQ}
          />
        )}
        {hasDateRangeFields(view) && (
          <span className="qv-workspace-dates">
            <TextField
              label="From"
              type="date"
              value={dates.start_date}
              onChange={(start_date) => onDatesChange({ ...dates, start_date })}
            />
            <TextField
              label="To"
              type="date"
              value={dates.end_date}
              onChange={(end_date) => onDatesChange({ ...dates, end_date })}
            />
          </span>
        )}
        <Button type="submit" tone="primary" busy={busy} disabled={disabled}>
          Load {VIEW_LABELS[view]}
        </Button>
      </Toolbar>
    </form>
  )
}

interface LiveRecordsProps {
  provider: PracticeProvider
  view: string
  load: Loaded<LiveResult>
  onOpenForm: (form: ActionForm) => void
  onAsk: () => void
  onShowTreatment: (patient: LiveRecord) => void
}

type ListedRecord = LiveRecord & { id: string }

function PracticeRecordList(props: LiveRecordsProps) {
  const { provider, view, load, onOpenForm, onAsk, onShowTreatment } = props
  const [openId, setOpenId] = useState<string | null>(null)
  const liveResult = load.data
  useAnnounceStateChange(
    liveResult ?? null,
    liveResult && `${formatCountWithNoun(liveResult.records.length, 'record')} loaded.`,
  )
  const columns = useMemo<Column<ListedRecord>[]>(
    () => [
      {
        name: 'Name',
        cell: ({ name }) => name,
        note: ({ id }) => <small className="qv-workspace-note">{id}</small>,
      },
      { name: 'Status', cell: ({ status }) => <OptionalStatus value={status} /> },
      { name: PRACTICES[provider].person, cell: ({ owner }) => <OptionalValue value={owner} /> },
      {
        name: 'Due / updated',
        cell: ({ due_at, updated_at }) => (
          <OptionalValue value={formatRecordDateTime(due_at || updated_at)} />
        ),
      },
    ],
    [provider],
  )
  return (
    <RecordStates load={load} shape="rows">
      {({ records, summary, timezone }) => (
        <>
          {summary && (
            <DetailList
              details={Object.entries(summary).map(([name, value]) => [
                name.replaceAll('_', ' '),
                formatValue(value),
              ])}
            />
          )}
          {records.length === 0 && !summary && (
            <EmptyState icon="search" title="No records returned for this view." />
          )}
          {records.length > 0 && (
            <Table
              label={VIEW_LABELS[view] ?? view}
              entries={records.map((record) => ({ ...record, id: record.provider_id }))}
              columns={columns}
              getName={({ name }) => name}
              isExpandable
              openId={openId}
              onOpen={({ id }) => setOpenId(id === openId ? null : id)}
              below={(record) =>
                record.id === openId && (
                  <div className="qv-workspace-details">
                    {record.description && (
                      <p className="qv-workspace-text">{record.description}</p>
                    )}
                    <DetailList
                      details={record.fields.map(({ name, value }) => [name, formatValue(value)])}
                    />
                    <Toolbar>
                      {getRecordActionForms(provider, view, record, timezone).map((form) => (
                        <Button key={form.action} size="small" onClick={() => onOpenForm(form)}>
                          {form.label}
                        </Button>
                      ))}
                      {view === 'patients' && (
                        <Button size="small" onClick={() => onShowTreatment(record)}>
                          Treatment plans
                        </Button>
                      )}
                      <Button size="small" onClick={onAsk}>
                        Ask Quorvin
                      </Button>
                    </Toolbar>
                  </div>
                )
              }
            />
          )}
        </>
      )}
    </RecordStates>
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

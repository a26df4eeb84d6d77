import { useCallback, useMemo, useState } from 'react'
import { buildIntegrationRecordsObservation, usePanelAdapter } from '../../../kit/context/index.ts'
import { bindFields, useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  EmptyState,
  ErrorNotices,
  IconButton,
  LoadMoreAtListEnd,
  ListStatusMessages,
  SearchField,
  Section,
  Select,
  Table,
  Toolbar,
  type Column,
} from '../../../kit/ui/index.ts'
import type { ActionForm, WorkspaceConfig, Place } from './workspaceConfig.ts'
import {
  isFirstRefreshRunning,
  isSnapshotRefreshing,
  getRecordName,
  type WorkspaceRecord,
} from './records.ts'
import { OptionalValue, OptionalStatus } from './OptionalValue.tsx'
import { NotConnected } from './NotConnected.tsx'
import { RecordDetails } from './RecordDetails.tsx'
import {
  getFilterOptions,
  NO_FILTERS,
  filterAndSortRecords,
  type Filters,
} from './filterAndSortRecords.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

interface RecordListProps {
  config: WorkspaceConfig
  workspace: Workspace
  onOpenForm: (form: ActionForm) => void
  onAsk: (record: WorkspaceRecord, request: string | undefined) => void
  onSettings: () => void
  settingsDisabled: boolean
  onSetup: () => void
  /** The selected sort order, which is kept when the user opens another view. */
  sort: Filters['sort']
  onSort: (sort: Filters['sort']) => void
}

/**
 * Lists the records in the open part of a connected service, such as a folder or a board, with
 * filters and a bar for opening another part.
 */
export function WorkspaceRecordList(props: RecordListProps) {
  const { config, workspace, onOpenForm, onAsk } = props
  const { place, account, load, action, details } = workspace
  const { snapshot } = place
  const [selectedFilters, setSelectedFilters] = useState(NO_FILTERS)
  const filters = useMemo(
    () => ({ ...selectedFilters, sort: props.sort }),
    [selectedFilters, props.sort],
  )
  const [openId, setOpenId] = useState<WorkspaceRecord['id'] | null>(null)
  const changeFilters = (part: Partial<Filters>) =>
    setSelectedFilters((current) => ({ ...current, ...part }))

  const foundRecords = useMemo(
    () => snapshot && filterAndSortRecords(snapshot.records, filters, config),
    [snapshot, filters, config],
  )
  const records = useMemo(
    () =>
      // Keep the record's ID from the list. In the details, the ID can be a number instead of a
      // string or vice versa, and the expanded record would collapse.
      foundRecords?.map((record) => ({ ...record, ...details[record.id], id: record.id })) ?? [],
    [foundRecords, details],
  )
  const renderedRecords = useIncrementallyRenderedList(
    records,
    `${place.scope} ${JSON.stringify(filters)}`,
  )
  const isFiltered = filters.query !== '' || filters.group !== '' || filters.due !== 'all'
  useReportListToAssistant({ ...props, filters, records, openId })

  const columns = useMemo(() => getRecordColumns(config, place), [config, place])
  const toggleRecord = useCallback(
    ({ id }: WorkspaceRecord) => setOpenId((current) => (current === id ? null : id)),
    [],
  )
  const needsConnection = account && !account.connected && !account.synced_at && !place.isSample
  if (needsConnection)
    return (
      <>
        <ErrorNotices load={load} action={action} />
        <NotConnected title={`${config.title} isn’t connected.`} onSetup={props.onSetup} />
      </>
    )
  return (
    <>
      <RecordFilterToolbar
        {...props}
        filters={filters}
        count={snapshot && isFirstRefreshRunning(snapshot) ? undefined : foundRecords?.length}
        onChange={changeFilters}
      />
      {snapshot && snapshot.descriptor?.view === 'messages' && (
        <Section title={`Channel members · ${snapshot.members.length}`}>
          <p>{snapshot.members.map(({ name }) => name).join(', ')}</p>
          <small>
            {snapshot.members_coverage ||
              'Membership is unavailable for this saved view. Live online presence is not checked.'}
          </small>
        </Section>
      )}
      <ListStatusMessages
        load={load}
        action={action}
        count={foundRecords?.length}
        empty={
          <EmptyRecordList
            {...props}
            isFiltered={isFiltered}
            onClear={() => setSelectedFilters(NO_FILTERS)}
          />
        }
      >
        <Table
          label={config.getHeading(place)}
          entries={renderedRecords.items}
          columns={columns}
          getName={getRecordName}
          isExpandable
          onOpen={toggleRecord}
          openId={openId}
          below={(record) =>
            record.id === openId && (
              <RecordDetails
                record={record}
                config={config}
                workspace={workspace}
                onOpenForm={onOpenForm}
                onAsk={onAsk}
              />
            )
          }
        />
        <LoadMoreAtListEnd list={renderedRecords} />
      </ListStatusMessages>
      {snapshot && (
        <Section title="Coverage & details" className="qv-section-quiet">
          <div className="qv-workspace-coverage">
            <p>{snapshot.coverage || 'Refresh to load this view.'}</p>
            {snapshot.warnings.map((warning) => (
              <p key={warning}>{warning}</p>
            ))}
            <p>{config.missingFieldsHelp}</p>
            {!place.isSample && (
              <Button size="small" disabled={props.settingsDisabled} onClick={props.onSettings}>
                {snapshot.settings.enabled && snapshot.settings.schedule !== 'manual'
                  ? 'Scheduled updates on'
                  : 'Set up updates'}
              </Button>
            )}
          </div>
        </Section>
      )}
    </>
  )
}

interface NoRecordsProps extends Pick<RecordListProps, 'config' | 'workspace'> {
  isFiltered: boolean
  onClear: () => void
}

/** Explains why there are no records, and offers a next step. */
function EmptyRecordList({ config, workspace, isFiltered, onClear }: NoRecordsProps) {
  const { title } = config
  const { place, action, isUpdating, refresh } = workspace
  const { snapshot, isSample } = place
  if (isFiltered)
    return (
      <EmptyState
        icon="search"
        title="No saved records match these filters."
        action={
          <Button size="small" onClick={onClear}>
            Clear search and filters
          </Button>
        }
      />
    )
  if (snapshot && isSnapshotRefreshing(snapshot) && isUpdating)
    return <EmptyState icon="refresh" title="Loading this view…" />
  if (isSample || snapshot?.synced_at)
    return <EmptyState icon="folder" title="No records in this saved view." />
  return (
    <EmptyState
      icon="refresh"
      title="No saved check yet."
      action={
        <Button
          tone="primary"
          busy={isUpdating}
          disabled={action.busy}
          onClick={() => void refresh()}
        >
          Refresh {title}
        </Button>
      }
    />
  )
}

/**
 * Shows the name of the open location, such as a folder or project, with a back button and a menu
 * of saved locations.
 */
function LocationBar({ config, workspace }: Pick<RecordListProps, 'config' | 'workspace'>) {
  const { place, action, goBack } = workspace
  const location = config.getLocation?.(place)
  if (!location) return null
  const { name } = location
  const saved = location.saved.filter(({ scope }) => scope !== place.scope)
  const tab = config.getTabs(place).find(({ value }) => value === config.getSelectedTab(place))
  // The selected tab already shows this name, so only screen readers need it.
  if (!goBack && saved.length === 0 && tab?.label === name)
    return <h3 className="qv-hidden-text">{name}</h3>
  return (
    <div className="qv-workspace-location">
      {goBack && (
        <IconButton icon="back" label="Previous location" disabled={action.busy} onClick={goBack} />
      )}
      <h3 className="qv-record-name">{name}</h3>
      {!place.isSample && saved.length > 0 && (
        <Select
          aria-label="Saved location"
          value=""
          disabled={action.busy}
          options={[
            { value: '', label: 'Saved locations…' },
            ...saved.map(({ scope, label }) => ({ value: scope, label })),
          ]}
          onChange={(scope) => {
            const savedView = place.snapshot?.available_views.find((view) => view.scope === scope)
            if (scope)
              workspace.goToPlace({
                scope,
                descriptor: savedView?.descriptor,
                name: savedView?.label,
              })
          }}
        />
      )}
    </div>
  )
}

interface FilterToolbarProps extends RecordListProps {
  filters: Filters
  count: number | undefined
  onChange: (filters: Partial<Filters>) => void
}

function RecordFilterToolbar(props: FilterToolbarProps) {
  const { config, workspace, filters, count, onChange, onOpenForm } = props
  const { place, action } = workspace
  const { search, filter, hasDueFilter: hasDue } = config
  const records = place.snapshot?.records ?? []
  const viewMenu = config.getViewMenu?.(place)
  const createForm = config.getCreateForm?.(place)
  const groups = getFilterOptions(records, filter)
  const field = bindFields(filters, onChange)
  return (
    <Toolbar className="qv-workspace-toolbar">
      <LocationBar config={config} workspace={workspace} />
      <SearchField
        label={search.label}
        placeholder={search.placeholder}
        {...field('query')}
        field="search"
      />
      <div className="qv-workspace-filters">
        {viewMenu && (
          <Select
            aria-label={viewMenu.label}
            value={place.scope}
            disabled={action.busy}
            options={viewMenu.options.map(({ scope, label }) => ({ value: scope, label }))}
            onChange={workspace.openScope}
          />
        )}
        {groups.length > 0 && (
          <Select
            aria-label={filter?.label}
            {...field('group')}
            options={[
              { value: '', label: filter?.allLabel ?? '' },
              ...groups.map((value) => ({ value, label: value })),
            ]}
          />
        )}
        {hasDue && (
          <span className="qv-workspace-due" role="group" aria-label="Filter records">
            {(['all', 'due'] as const).map((due) => (
              <Chip
                key={due}
                label={due === 'all' ? 'All' : 'Due soon'}
                pressed={filters.due === due}
                onClick={() => onChange({ due })}
              />
            ))}
          </span>
        )}
        <Select
          aria-label="Sort records"
          field="sort"
          value={filters.sort}
          options={[
            { value: 'updated', label: 'Last updated' },
            { value: 'name', label: 'Name' },
          ]}
          onChange={props.onSort}
        />
        <span className="qv-workspace-count" data-awaited={count === undefined || undefined}>
          {count ?? 0} shown
        </span>
      </div>
      {createForm && (
        <Button
          tone="primary"
          icon="add"
          className="qv-workspace-way"
          aria-label={createForm.label}
          disabled={action.busy}
          onClick={() => onOpenForm(createForm)}
        >
          <span>{createForm.label}</span>
        </Button>
      )}
    </Toolbar>
  )
}

interface ReportedList extends RecordListProps {
  filters: Filters
  records: WorkspaceRecord[]
  openId: WorkspaceRecord['id'] | null
}

/** Describes the visible records to the assistant, including the details of the expanded one. */
function useReportListToAssistant({ config, workspace, filters, records, openId }: ReportedList) {
  const { provider, guidance } = config
  const { place, load, threads } = workspace
  const { scope, descriptor, snapshot, isSample } = place
  const { view, ...locationFields } = descriptor
  const isCurrent = snapshot && !isSample && snapshot.scope === scope
  const thread = openId === null ? undefined : threads[openId]
  const reportedRecords = thread
    ? records.map((record) =>
        record.id === openId
          ? {
              ...record,
              comments: thread.messages.map(({ author, at, text }) => ({
                author,
                created_at: at,
                text,
              })),
            }
          : record,
      )
    : records
  usePanelAdapter({
    view: 'list',
    selected: {
      provider,
      scope,
      provider_view: view,
      ...locationFields,
      record_id: openId,
      ...(isSample && { preview: 'sample' }),
    },
    filters: { ...filters },
    loading: load.loading || workspace.action.busy || workspace.isUpdating,
    guidance: isSample
      ? 'Sample Procore screen, not live records. Never save these fixtures to memory or submit actions.'
      : guidance,
    ...(isCurrent && {
      observation: buildIntegrationRecordsObservation(snapshot, reportedRecords, openId),
    }),
  })
}

function getRecordColumns(config: WorkspaceConfig, place: Place): Column<WorkspaceRecord>[] {
  const { status, person, date } = config.getColumns(place)
  const getRowTexts = (record: WorkspaceRecord) => config.getRowTexts(record, place)
  return [
    {
      name: config.getHeading(place),
      cell: (record) => (
        <span className="qv-workspace-name">
          {config.icon?.(record)}
          {getRecordName(record)}
        </span>
      ),
      note: (record) => {
        const { note } = getRowTexts(record)
        return note && <small className="qv-workspace-note">{note}</small>
      },
    },
    ...(status
      ? [
          {
            name: status,
            cell: (record: WorkspaceRecord) => (
              <OptionalStatus value={getRowTexts(record).status} />
            ),
          },
        ]
      : []),
    ...(person
      ? [
          {
            name: person,
            cell: (record: WorkspaceRecord) => {
              const { person: value, personNote } = getRowTexts(record)
              return (
                <span className="qv-workspace-person">
                  <OptionalValue value={value} />
                  {personNote && <small className="qv-workspace-note">{personNote}</small>}
                </span>
              )
            },
          },
        ]
      : []),
    ...(date
      ? [
          {
            name: date,
            cell: (record: WorkspaceRecord) => <OptionalValue value={getRowTexts(record).date} />,
          },
        ]
      : []),
  ]
}

/*
 * Shows the records of the current view in a table whose rows unfold, surrounded by location,
 * filters, coverage notes and empty states. The snapshot's records are first filtered and sorted,
 * then merged with separately loaded details, and then passed to the table through a growing list.
 * The chosen filters and the open record are local state, while the sort order comes from the
 * parent. The merged records are also reported to the assistant, so it works with the same
 * selection as the user. Texts, columns and optional controls come from the description.
 */
import { useCallback, useMemo, useState } from 'react'
import { buildIntegrationRecordsObservation, usePanelAdapter } from '../../../kit/context/index.ts'
import { bindFields, useGrowingList } from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  EmptyState,
  Failures,
  IconButton,
  ListEnd,
  ListStates,
  SearchField,
  Section,
  Select,
  Table,
  Toolbar,
  type Column,
} from '../../../kit/ui/index.ts'
import type { ActionForm, Description, Place } from './description.ts'
import { isFirstCheck, isRefreshing, nameOf, type WorkspaceRecord } from './records.ts'
import { Given, GivenStatus } from './Given.tsx'
import { NotConnected } from './NotConnected.tsx'
import { RecordDetails } from './RecordDetails.tsx'
import { groupsOf, NO_FILTERS, shownRecords, type Filters } from './shownRecords.ts'
import type { Workspace } from './useWorkspace.ts'

interface RecordListProps {
  description: Description
  workspace: Workspace
  onForm: (form: ActionForm) => void
  onAsk: (record: WorkspaceRecord, request: string | undefined) => void
  onSettings: () => void
  settingsDisabled: boolean
  onSetup: () => void
  /** Kept when the user opens another view. */
  sort: Filters['sort']
  onSort: (sort: Filters['sort']) => void
}

/** The records of a saved view, with its location and filters. */
export function RecordList(props: RecordListProps) {
  const { description, workspace, onForm, onAsk } = props
  const { place, account, load, action, details } = workspace
  const { snapshot } = place
  // The next line overrides any sort order in this state with the one from the props, so resetting
  // to `NO_FILTERS` can't change the order.
  const [chosen, setChosen] = useState(NO_FILTERS)
  // Keeps the same object until a filter or the sort order changes. A new object on each render
  // would make the memos below filter and merge all records again every time.
  const filters = useMemo(() => ({ ...chosen, sort: props.sort }), [chosen, props.sort])
  // Filtering doesn't reset this id. A record that the filters hide is therefore expanded again
  // when it reappears.
  const [openId, setOpenId] = useState<WorkspaceRecord['id'] | null>(null)
  // Merges into the latest state instead of the rendered one, so that two quick changes don't
  // overwrite each other.
  const change = (part: Partial<Filters>) => setChosen((known) => ({ ...known, ...part }))

  // Stays undefined until there is a snapshot, which distinguishes "nothing loaded" from "nothing
  // matches" in the counts below. Only the list's own fields are searched and sorted, because the
  // details are merged in afterwards.
  const found = useMemo(
    () => snapshot && shownRecords(snapshot.records, filters, description),
    [snapshot, filters, description],
  )
  // Loaded details win over the fields from the list, except for the id. For example, `{ id: 7,
  // status: 'Open' }` with the details `{ id: '7', status: 'Closed' }` becomes `{ id: 7, status:
  // 'Closed' }`, so the strict comparison with `openId` still matches.
  const records = useMemo(
    () =>
      // Keep the id from the list. The details may contain it as a different type, which would
      // collapse the record.
      found?.map((record) => ({ ...record, ...details[record.id], id: record.id })) ?? [],
    [found, details],
  )
  // The key changes with the location, each filter and the sort order. It stays the same when the
  // current view is merely refreshed.
  const growing = useGrowingList(records, `${place.scope} ${JSON.stringify(filters)}`)
  // Ignores the sort order, which can't hide records. If the list is empty, this decides whether
  // the user is offered to clear the filters or is told about the view itself.
  const isFiltered = filters.query !== '' || filters.group !== '' || filters.due !== 'all'
  // Must stay above the early return, because React needs the same hooks in the same order on each
  // render. It gets all matching records, not just the `growing.items` that the table shows.
  useReport({ ...props, filters, records, openId })

  const columns = useMemo(() => columnsOf(description, place), [description, place])
  // Choosing the open record closes it, and choosing another one replaces it, so at most one
  // record is expanded. The updater function avoids a dependency on `openId`, which keeps this
  // callback the same between renders.
  const toggle = useCallback(
    ({ id }: WorkspaceRecord) => setOpenId((known) => (known === id ? null : id)),
    [],
  )
  // Applies only to a known account that is neither connected nor has been synced. A disconnected
  // account with an earlier sync still shows its saved records, and while the account is unknown
  // the normal list is rendered with its loading state.
  const hasNothing = account && !account.connected && !account.synced_at && !place.isSample
  if (hasNothing)
    return (
      <>
        <Failures load={load} action={action} />
        <NotConnected title={`${description.title} isn’t connected.`} onSetup={props.onSetup} />
      </>
    )
  return (
    <>
      <Location description={description} workspace={workspace} />
      <Filtering
        {...props}
        filters={filters}
        count={snapshot && isFirstCheck(snapshot) ? undefined : found?.length}
        onChange={change}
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
      <ListStates
        load={load}
        action={action}
        count={found?.length}
        empty={
          <NoRecords {...props} isFiltered={isFiltered} onClear={() => setChosen(NO_FILTERS)} />
        }
      >
        <Table
          label={description.heading(place)}
          entries={growing.items}
          columns={columns}
          nameOf={nameOf}
          unfolds
          onOpen={toggle}
          openId={openId}
          below={(record) =>
            record.id === openId && (
              <RecordDetails
                record={record}
                description={description}
                workspace={workspace}
                onForm={onForm}
                onAsk={onAsk}
              />
            )
          }
        />
        <ListEnd list={growing} />
      </ListStates>
      {snapshot && (
        <Section title="Coverage & details">
          <div className="qv-workspace-coverage">
            <p>{snapshot.coverage || 'Refresh to load this view.'}</p>
            {snapshot.warnings.map((warning) => (
              <p key={warning}>{warning}</p>
            ))}
            <p>{description.aboutBlanks}</p>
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

interface NoRecordsProps extends Pick<RecordListProps, 'description' | 'workspace'> {
  isFiltered: boolean
  onClear: () => void
}

/** Explains why there are no records, and offers a next step. */
function NoRecords({ description, workspace, isFiltered, onClear }: NoRecordsProps) {
  const { title } = description
  const { place, action, isUpdating, refresh } = workspace
  const { snapshot, isSample } = place
  // Filters are checked first, because an empty result says nothing about the view itself while
  // they are set.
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
  // Has to come before the `synced_at` check. Otherwise a view that was synced earlier and is
  // being loaded again would be described as empty too soon.
  if (snapshot && isRefreshing(snapshot) && isUpdating)
    return <EmptyState icon="refresh" title="Loading this view…" />
  // A sample or a finished check makes the empty list a definite answer. In the remaining case
  // nothing has been checked, so the user is offered a refresh.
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

/** Shows the current location, with a back button and the saved locations. */
function Location({ description, workspace }: Pick<RecordListProps, 'description' | 'workspace'>) {
  const { place, action, goBack } = workspace
  const location = description.location?.(place)
  if (!location) return null
  const { name } = location
  // Leaves out the current location, so the menu is hidden when no other location is saved.
  const saved = location.saved.filter(({ scope }) => scope !== place.scope)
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
            // A saved location isn't necessarily among the snapshot's available views. If it isn't
            // found, or there is no snapshot, `goTo` gets the scope with an undefined descriptor
            // and name.
            const known = place.snapshot?.available_views.find((view) => view.scope === scope)
            if (scope) workspace.goTo({ scope, descriptor: known?.descriptor, name: known?.label })
          }}
        />
      )}
    </div>
  )
}

interface FilteringProps extends RecordListProps {
  filters: Filters
  count: number | undefined
  onChange: (filters: Partial<Filters>) => void
}

/**
 * Receives the list's props together with the merged filters and a finished count, so it only
 * draws controls and passes edits up. The sort order goes to `onSort` and everything else to
 * `onChange`, which merges partial changes. The menu of views, the due chips and the create button
 * are left out if the description doesn't provide them for this place.
 */
function Filtering(props: FilteringProps) {
  const { description, workspace, filters, count, onChange, onForm } = props
  const { place, action } = workspace
  const { search, filter, hasDue } = description
  const records = place.snapshot?.records ?? []
  const choice = description.choice?.(place)
  const create = description.create?.(place)
  // Computed from the unfiltered snapshot, so the other groups remain selectable after one has
  // been chosen.
  const groups = groupsOf(records, filter)
  const field = bindFields(filters, onChange)
  return (
    <Toolbar className="qv-workspace-toolbar">
      <SearchField
        label={search.label}
        placeholder={search.placeholder}
        {...field('query')}
        field="search"
      />
      <div className="qv-workspace-filters">
        {choice && (
          <Select
            aria-label={choice.label}
            value={place.scope}
            disabled={action.busy}
            options={choice.options.map(({ scope, label }) => ({ value: scope, label }))}
            onChange={workspace.show}
          />
        )}
        {groups.length > 0 && (
          <Select
            aria-label={filter?.label}
            {...field('group')}
            options={[
              { value: '', label: filter?.all ?? '' },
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
      {create && (
        <Button
          tone="primary"
          icon="add"
          className="qv-workspace-way"
          aria-label={create.label}
          disabled={action.busy}
          onClick={() => onForm(create)}
        >
          <span>{create.label}</span>
        </Button>
      )}
    </Toolbar>
  )
}

interface Reported extends RecordListProps {
  filters: Filters
  records: WorkspaceRecord[]
  openId: WorkspaceRecord['id'] | null
}

/** Describes the visible records to the assistant, including the details of the expanded one. */
function useReport({ description, workspace, filters, records, openId }: Reported) {
  const { provider, guidance } = description
  const { place, load, threads } = workspace
  const { scope, descriptor, snapshot, isSample } = place
  // Separates the view's name, because `view` already means the panel's own view in the report
  // below. A descriptor `{ view: 'messages' }` is reported as `provider_view: 'messages'`, and its
  // other fields are added under their own names.
  const { view, ...where } = descriptor
  // Records are only reported if the snapshot belongs to the selected scope. Otherwise the
  // assistant could take the records of one location for those of another. Samples are excluded,
  // so they are not passed on as observed data.
  const isCurrent = snapshot && !isSample && snapshot.scope === scope
  const thread = openId === null ? undefined : threads[openId]
  // Adds the messages of the open record as `comments`, renaming `at` to `created_at`. This copies
  // only that record, so the records in the table are unaffected. Without a thread, the list is
  // passed on as it is.
  const told = thread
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
      ...where,
      record_id: openId,
      ...(isSample && { preview: 'sample' }),
    },
    filters: { ...filters },
    loading: load.loading || workspace.action.busy || workspace.isUpdating,
    guidance: isSample
      ? 'Sample Procore screen, not live records. Never save these fixtures to memory or submit actions.'
      : guidance,
    ...(isCurrent && {
      observation: buildIntegrationRecordsObservation(snapshot, told, openId),
    }),
  })
}

/**
 * Builds the table's columns for a place. The name column is always included, and the other three
 * only if the description has a heading for them. With headings for status and date but not for
 * person, the table has three columns.
 */
function columnsOf(description: Description, place: Place): Column<WorkspaceRecord>[] {
  const { status, person, date } = description.columns(place)
  // Each cell calls this on its own, up to four times per record: for the note, status, person and
  // date. `description.row` should therefore stay cheap and free of side effects.
  const words = (record: WorkspaceRecord) => description.row(record, place)
  return [
    {
      name: description.heading(place),
      cell: (record) => (
        <span className="qv-workspace-name">
          {description.icon?.(record)}
          {nameOf(record)}
        </span>
      ),
      note: (record) => {
        const { note } = words(record)
        return note && <small className="qv-workspace-note">{note}</small>
      },
    },
    ...(status
      ? [
          {
            name: status,
            cell: (record: WorkspaceRecord) => <GivenStatus value={words(record).status} />,
          },
        ]
      : []),
    ...(person
      ? [
          {
            name: person,
            cell: (record: WorkspaceRecord) => {
              // Renamed because `person` is already the column's heading in the surrounding
              // function.
              const { person: value, personNote } = words(record)
              return (
                <span className="qv-workspace-person">
                  <Given value={value} />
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
            cell: (record: WorkspaceRecord) => <Given value={words(record).date} />,
          },
        ]
      : []),
  ]
}

/*
 * Turns the records of the open view into a filtered, incrementally rendered table in which one
 * row at a time can be expanded. Filtering comes first, and its result feeds the table, the counts
 * and the report to the assistant, so they agree on what matches. The sort order belongs to the
 * parent, whereas the filters and the open row are lost when the list is remounted. A workspace
 * that is neither connected nor synced shows a connection prompt instead, unless its records are
 * samples.
 */
import { useCallback, useMemo, useState } from 'react'
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  LoadMoreAtListEnd,
  ListOrStatus,
  Section,
  Table,
} from '../../../kit/ui/index.ts'
import type { ActionForm } from './actionForm.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import {
  isFirstRefreshRunning,
  getRecordName,
  type Snapshot,
  type WorkspaceRecord,
} from './records.ts'
import { NotConnected } from './NotConnected.tsx'
import { RecordDetails } from './RecordDetails.tsx'
import type { Filters } from './filterAndSortRecords.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import { RecordFilterToolbar } from './RecordFilterToolbar.tsx'
import { EmptyRecordList } from './EmptyRecordList.tsx'
import { useFilteredRecords } from './useFilteredRecords.ts'
import { useReportListToAssistant } from './useReportListToAssistant.ts'
import { getRecordColumns } from './getRecordColumns.tsx'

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
  /**
   * Passes the choice up to the parent, which hands it back as `sort`; no copy is kept here.
   */
  onSort: (sort: Filters['sort']) => void
}

/**
 * Lists the records of the open view, with a toolbar for filtering them and for opening another
 * view.
 */
export function WorkspaceRecordList(props: RecordListProps) {
  const { config, workspace, onOpenForm, onAsk, onSettings, settingsDisabled, onSetup } = props
  const { sort, onSort } = props
  const { view, connection, snapshotLoad, action } = workspace
  const { snapshot } = view
  const { filters, changeFilters, clearFilters, matchingRecords } = useFilteredRecords(
    config,
    workspace,
    sort,
  )
  // Serialising the filters makes the key compare by content: a new filters object with equal
  // values gives the same string, while another view or a changed filter gives a different one.
  // Records that change in a refresh leave the key as it is.
  const renderedRecords = useIncrementallyRenderedList(
    matchingRecords ?? [],
    `${view.id} ${JSON.stringify(filters)}`,
  )
  // Changing the filters doesn't clear this id, so a row that was open when it got filtered out is
  // open again once it matches.
  const [openId, setOpenId] = useState<WorkspaceRecord['id'] | null>(null)
  // With record A open, toggling A gives null and toggling B gives B, so two rows are never open
  // together. The updater form reads the current id itself, which lets the callback do without
  // dependencies and keep its identity between renders.
  const toggleRecord = useCallback(
    ({ id }: WorkspaceRecord) => setOpenId((current) => (current === id ? null : id)),
    [],
  )
  const columns = useMemo(() => getRecordColumns(config, view), [config, view])
  // The assistant's report gets all matching records, not just the ones rendered so far.
  useReportListToAssistant({
    config,
    workspace,
    filters,
    records: matchingRecords ?? [],
    openId,
  })

  // Records that were saved while the account was connected can still be read.
  const needsConnection =
    connection && !connection.connected && !connection.synced_at && !view.isSample
  // This early return has to stay below the hooks, because React needs the same hooks in the same
  // order on every render. While `connection` is missing the condition is falsy, so the normal
  // list and its loading state show instead of the prompt.
  if (needsConnection)
    return (
      <>
        <ErrorNotices loadState={snapshotLoad} actionRunner={action} />
        <NotConnected title={`${config.title} isn’t connected.`} onSetup={onSetup} />
      </>
    )
  // The toolbar gets no count while the first refresh runs, though `ListOrStatus` still does.
  // `isFiltered` compares each filter with its neutral value, '' or 'all', and leaves out the sort
  // order, since sorting can't be what emptied the list.
  return (
    <>
      <RecordFilterToolbar
        config={config}
        workspace={workspace}
        filters={filters}
        onChange={changeFilters}
        onSort={onSort}
        count={snapshot && isFirstRefreshRunning(snapshot) ? undefined : matchingRecords?.length}
        onOpenForm={onOpenForm}
      />
      {snapshot?.descriptor?.view === 'messages' && <ChannelMembers snapshot={snapshot} />}
      <ListOrStatus
        loadState={snapshotLoad}
        actionRunner={action}
        count={matchingRecords?.length}
        empty={
          <EmptyRecordList
            config={config}
            workspace={workspace}
            isFiltered={filters.query !== '' || filters.group !== '' || filters.due !== 'all'}
            onClear={clearFilters}
          />
        }
      >
        <Table
          label={config.getNameHeading(view)}
          entries={renderedRecords.items}
          columns={columns}
          getName={getRecordName}
          isExpandable
          onOpen={toggleRecord}
          openId={openId}
          contentBelowRow={(record) =>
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
      </ListOrStatus>
      {snapshot && (
        <CoverageSection
          snapshot={snapshot}
          missingFieldsHelp={config.missingFieldsHelp}
          onSettings={view.isSample ? undefined : onSettings}
          settingsDisabled={settingsDisabled}
        />
      )}
    </>
  )
}

/** Lists the members of an open chat channel. */
const ChannelMembers = ({ snapshot }: { snapshot: Snapshot }) => (
  <Section title={`Channel members · ${snapshot.members.length}`}>
    <p>{snapshot.members.map(({ name }) => name).join(', ')}</p>
    <small>
      {snapshot.members_coverage ||
        'Membership is unavailable for this saved view. Live online presence is not checked.'}
    </small>
  </Section>
)

interface CoverageSectionProps {
  snapshot: Snapshot
  missingFieldsHelp: string
  /** Opens the settings for automatic updates. Undefined for sample records. */
  onSettings: (() => void) | undefined
  /**
   * Keeps the button visible but inactive, unlike a missing `onSettings`, which removes it.
   */
  settingsDisabled: boolean
}

/** Says which records are saved, and how they are kept up to date. */
function CoverageSection(props: CoverageSectionProps) {
  const { snapshot, missingFieldsHelp, onSettings, settingsDisabled } = props
  const { coverage, warnings, settings } = snapshot
  // The button reads "Scheduled updates on" only if updates are enabled and the schedule isn't
  // 'manual'; enabled together with 'manual' still reads "Set up updates". Each warning text is
  // also its React key, so the texts within a snapshot need to differ.
  return (
    <Section title="Coverage & details" className="qv-section-quiet">
      <div className="qv-workspace-coverage">
        <p>{coverage || 'Refresh to load this view.'}</p>
        {warnings.map((warning) => (
          <p key={warning}>{warning}</p>
        ))}
        <p>{missingFieldsHelp}</p>
        {onSettings && (
          <Button size="small" disabled={settingsDisabled} onClick={onSettings}>
            {settings.enabled && settings.schedule !== 'manual'
              ? 'Scheduled updates on'
              : 'Set up updates'}
          </Button>
        )}
      </div>
    </Section>
  )
}

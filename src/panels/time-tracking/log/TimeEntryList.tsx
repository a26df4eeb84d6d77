import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  Badge,
  confirmAction,
  EmptyState,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  RecordActions,
  Row,
  Table,
  ToolWelcome,
  useElementWidth,
  useIsPhone,
  type Column,
} from '../../../kit/ui/index.ts'
import { isCurrentPeriod } from '../../../lib/period.ts'
import { WELCOME } from '../intro.ts'
import { getTimeEntrySourceBadge, formatWorkDate } from '../display.ts'
import { deleteEntry } from '../requests.ts'
import { hasActiveFilters, type TimeEntry } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'
import { EntryDescription } from './EntryDescription.tsx'

/** The time entries of the selected week: a table, or a list if there is little space. */
export function TimeEntryList({ timeTracking }: { timeTracking: TimeTracking }) {
  const { entries, filters, week, editedEntry, isManager, singleUser } = timeTracking
  const loadedEntries = entries.data ?? []
  // The list starts again at the top when the period or a filter changes. Until the new entries have
  // loaded, the key is null, so that scrolling the previous ones doesn't count for the new list.
  const resetKey = entries.isPreviousData ? null : JSON.stringify([filters, week])
  const renderedEntries = useIncrementallyRenderedList(loadedEntries, resetKey)
  const showsWelcome = !hasActiveFilters(filters) && isCurrentPeriod(week)
  const isPhone = useIsPhone()
  const { ref, width } = useElementWidth()
  return (
    <ListOrStatus
      loadState={entries}
      count={loadedEntries.length}
      empty={
        showsWelcome ? (
          <ToolWelcome
            content={WELCOME}
            actions={[{ label: 'Log time', onClick: () => timeTracking.openNewEntryForm() }]}
          />
        ) : (
          <EmptyState
            icon="clock"
            title="No time entries yet"
            text="Start a timer above, log hours manually, or connect Harvest, Upwork, or Paymo to import entries."
          />
        )
      }
    >
      <div ref={ref} className="qv-gives-way" aria-busy={entries.isPreviousData}>
        {isPhone || width < MIN_TABLE_WIDTH ? (
          <List className="qv-work-time-list">
            {renderedEntries.items.map((entry) => (
              <Row
                key={entry.id}
                aria-label={getTimeEntryLabel(entry)}
                title={entry.project_name}
                note={
                  <>
                    {entry.hours} hours · {formatWorkDate(entry.work_date)} ·{' '}
                    {getTimeEntrySourceBadge(entry.source).label}
                    <br />
                    {[!singleUser && entry.worker_name, entry.description]
                      .filter(Boolean)
                      .join(' · ')}
                  </>
                }
                actions={<TimeEntryActions timeTracking={timeTracking} entry={entry} />}
              />
            ))}
          </List>
        ) : (
          <Table
            className="qv-time-entries"
            label="Time entries"
            entries={renderedEntries.items}
            columns={singleUser ? OWN_COLUMNS : COLUMNS}
            getName={getTimeEntryLabel}
            openId={editedEntry?.id ?? null}
            actions={
              isManager || loadedEntries.some(({ source }) => source === 'manual')
                ? (entry) => (
                    <span className="qv-time-actions">
                      <TimeEntryActions timeTracking={timeTracking} entry={entry} />
                    </span>
                  )
                : undefined
            }
          />
        )}
      </div>
      <LoadMoreAtListEnd list={renderedEntries} />
    </ListOrStatus>
  )
}

/** Minimum width of the table in pixels. Narrower panels show a list. */
const MIN_TABLE_WIDTH = 500

const getTimeEntryLabel = ({ project_name, hours }: TimeEntry) => `${project_name}, ${hours} hours`

const COLUMNS: Column<TimeEntry>[] = [
  {
    name: 'Project',
    cell: (entry) => entry.project_name,
    note: ({ description }) => description && <EntryDescription text={description} />,
  },
  { name: 'Date', cell: (entry) => formatWorkDate(entry.work_date) },
  {
    name: 'Worker',
    cell: (entry) => <span className="qv-time-worker">{entry.worker_name}</span>,
  },
  { name: 'Hours', cell: (entry) => <code>{entry.hours}</code>, align: 'end' },
  {
    name: 'Source',
    cell({ source }) {
      const { label, tone } = getTimeEntrySourceBadge(source)
      return <Badge tone={tone}>{label}</Badge>
    },
  },
]
const OWN_COLUMNS = COLUMNS.filter(({ name }) => name !== 'Worker')

function getDeleteQuestion(source: string): string {
  if (source === 'manual') return 'Delete this entry?'
  const sourceName = source.charAt(0).toUpperCase() + source.slice(1)
  const question = `Delete this imported entry? This won't affect ${sourceName}.`
  const isOnlySavedHere = source === 'timer' || source === 'staff'
  return isOnlySavedHere ? `${question}\n\nThese hours aren’t saved anywhere else.` : question
}

function TimeEntryActions({
  timeTracking,
  entry,
}: {
  timeTracking: TimeTracking
  entry: TimeEntry
}) {
  const { action, entries, budgets, editedEntry, isManager, toast } = timeTracking
  const { id, source } = entry
  const confirmAndDeleteEntry = () => {
    if (!confirmAction(getDeleteQuestion(source))) return
    void action.run(`delete ${id}`, getTimeEntryLabel(entry), async () => {
      await deleteEntry(id)
      toast('Entry deleted.', 'success', 'screen-reader')
      if (editedEntry?.id === id) timeTracking.closeForm()
      await entries.reload()
      void budgets.reload()
    })
  }
  return (
    <RecordActions
      name={getTimeEntryLabel(entry)}
      actions={[
        source === 'manual' && {
          icon: 'edit',
          label: 'Edit entry',
          onSelect: () => timeTracking.editEntry(entry),
        },
        isManager && {
          icon: 'delete',
          label: 'Delete entry',
          tone: 'danger',
          busy: action.isBusy(`delete ${id}`),
          onSelect: confirmAndDeleteEntry,
        },
      ]}
    />
  )
}

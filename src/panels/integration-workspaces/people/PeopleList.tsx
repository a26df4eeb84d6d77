import { useMemo, useState } from 'react'
import { bindFields, useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  ButtonLink,
  EmptyState,
  DetailList,
  isFocusLostOrOnFallback,
  LoadMoreAtListEnd,
  Notice,
  SearchField,
  Section,
  Select,
  Table,
  Toolbar,
  useAnnounceResultCount,
  type Column,
} from '../../../kit/ui/index.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { formatRecordDate } from '../workspace/dates.ts'
import { OptionalValue, OptionalStatus } from '../workspace/OptionalValue.tsx'
import { getRecordName, type Snapshot, type WorkspaceRecord } from '../workspace/records.ts'
import {
  getRecordDateForView,
  getEmployeeDetails,
  filterAndSortPeople,
  getPeopleViewLabel,
  type PeopleFilters,
} from './people.ts'

/** What the list shows when it opens. The user can change both. */
export interface InitialListState {
  /** The selected status. By default, all records are shown. */
  initialStatus?: string | undefined
  /** ID of the record that is scrolled into view and focused. `usePeopleTabs` also expands it. */
  recordIdToReveal?: WorkspaceRecord['id'] | undefined
}

interface PeopleListProps extends InitialListState {
  /** "people", "leave" or "attendance". */
  viewId: string
  expandedRecordId: WorkspaceRecord['id'] | null
  onExpand: (id: WorkspaceRecord['id'] | null) => void
  snapshot: Snapshot | undefined
  isUpdating: boolean
  websiteUrl: string | null | undefined
  onRefresh: () => void
  onAsk: (request: string, record: WorkspaceRecord) => void
}

const COLUMNS: Record<string, { status: string; person?: string; date: string }> = {
  people: { status: 'Status', person: 'Manager', date: 'Updated' },
  leave: { status: 'Approval', date: 'From' },
  attendance: { status: 'Entry', date: 'Date' },
}

export function PeopleList(props: PeopleListProps) {
  const { viewId, initialStatus = '', recordIdToReveal, snapshot, isUpdating } = props
  const { expandedRecordId, onExpand, websiteUrl, onRefresh, onAsk } = props
  const [filters, setFilters] = useState<PeopleFilters>({
    search: '',
    status: initialStatus,
    sort: 'name',
  })
  const changeFilters = (changes: Partial<PeopleFilters>) =>
    setFilters((current) => ({ ...current, ...changes }))
  const records = snapshot?.records ?? []
  const visibleRecords = filterAndSortPeople(records, filters)
  useAnnounceResultCount(visibleRecords.length, filters.search)
  // Render enough rows to include the record that was opened from the overview.
  const minVisibleRows = visibleRecords.findIndex(({ id }) => id === recordIdToReveal) + 1
  const renderedPeople = useIncrementallyRenderedList(
    visibleRecords,
    JSON.stringify(filters),
    Math.max(50, minVisibleRows),
  )
  const columns = useMemo(() => getEmployeeColumns(viewId), [viewId])
  const statuses = getUniqueStatuses([filters.status, ...records.map(({ status }) => status)])
  const label = getPeopleViewLabel(viewId)
  const field = bindFields(filters, changeFilters)
  return (
    <>
      <Toolbar className="qv-workspace-toolbar">
        <SearchField
          label={`Search saved ${label.toLowerCase()}`}
          placeholder="Name, email, department or employee number…"
          {...field('search')}
        />
        <div className="qv-workspace-filters">
          <Select
            aria-label="Status"
            {...field('status')}
            options={[
              { value: '', label: 'All' },
              ...statuses.map((status) => ({ value: status, label: status })),
            ]}
          />
          <Select
            aria-label="Sort"
            {...field('sort')}
            options={[
              { value: 'name', label: 'Name' },
              { value: 'updated', label: viewId === 'people' ? 'Last updated' : 'Date' },
            ]}
          />
          <span className="qv-workspace-count">{visibleRecords.length} shown</span>
        </div>
      </Toolbar>
      {snapshot?.error_code && (
        <Notice tone="warning">
          The last refresh could not finish ({snapshot.error_code}).{' '}
          {snapshot.synced_at
            ? 'Showing the previous saved check.'
            : 'Check your People permissions or retry.'}
        </Notice>
      )}
      {visibleRecords.length === 0 ? (
        <EmptyState
          icon="person"
          title={snapshot?.synced_at ? 'No saved records match this view.' : 'No saved check yet.'}
          action={
            <Button busy={isUpdating} onClick={onRefresh}>
              Refresh {label}
            </Button>
          }
        />
      ) : (
        <>
          <Table
            label={label}
            entries={renderedPeople.items}
            columns={columns}
            getName={getRecordName}
            isExpandable
            openId={expandedRecordId}
            onOpen={({ id }) => onExpand(id === expandedRecordId ? null : id)}
            contentBelowRow={(record) =>
              record.id === expandedRecordId && (
                <EmployeeDetails
                  record={record}
                  viewId={viewId}
                  websiteUrl={websiteUrl}
                  shouldReveal={record.id === recordIdToReveal}
                  onAsk={onAsk}
                />
              )
            }
          />
          <LoadMoreAtListEnd list={renderedPeople} />
        </>
      )}
      <Section title="Coverage & details" className="qv-section-quiet">
        <div className="qv-workspace-coverage">
          <p>{snapshot?.coverage || 'Refresh this view to retrieve permitted records.'}</p>
          {snapshot?.warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
          <p>
            Dates include the year. Attendance times retain the provider’s local-time label. Missing
            fields were not supplied.
          </p>
        </div>
      </Section>
    </>
  )
}

interface EmployeeDetailsProps extends Pick<PeopleListProps, 'viewId' | 'websiteUrl' | 'onAsk'> {
  record: WorkspaceRecord
  /** Whether to scroll to the details when they are mounted. */
  shouldReveal: boolean
}

/** Details below the row of an expanded record. */
function EmployeeDetails(props: EmployeeDetailsProps) {
  const { record, viewId, websiteUrl, shouldReveal, onAsk } = props
  return (
    <div
      className="qv-workspace-details"
      ref={shouldReveal ? revealDetailsAndRestoreFocus : undefined}
    >
      <DetailList details={getEmployeeDetails(record)} />
      <Toolbar>
        {QUESTIONS.filter(({ only }) => !only || only === viewId).map((question) => (
          <Button key={question.label} size="small" onClick={() => onAsk(question.request, record)}>
            {question.label}
          </Button>
        ))}
        <ButtonLink size="small" tone="quiet" icon="external" href={httpsUrlOrNull(websiteUrl)}>
          Open Zoho People
        </ButtonLink>
      </Toolbar>
    </div>
  )
}

/**
 * Scrolls to the record that was opened from the overview. Also focuses it, because the button that
 * opened it no longer exists.
 */
function revealDetailsAndRestoreFocus(details: HTMLElement | null) {
  expandAncestorsAndScroll(details)
  if (isFocusLostOrOnFallback())
    details?.closest('tbody')?.querySelector('button')?.focus({ preventScroll: true })
}

/** Removes empty and repeated statuses. "Pending" and "pending" count as the same status. */
const getUniqueStatuses = (statuses: readonly string[]) =>
  statuses.filter((status, index) => {
    const firstIndex = statuses.findIndex((other) => other.toLowerCase() === status.toLowerCase())
    return status !== '' && index === firstIndex
  })

const QUESTIONS = [
  {
    label: 'Ask Quorvin',
    request: 'Explain this saved record and any information that needs a fresh check.',
  },
  {
    label: 'Reminder with QV',
    request:
      'Help me create a reminder about this employee. Ask me what to remind me about and when.',
  },
  {
    label: 'Plan with QV',
    only: 'people',
    request:
      'Help me draft an onboarding plan for this employee using QV plans. Confirm the appropriate start date and tasks before assigning anything.',
  },
]

function getEmployeeColumns(viewId: string): Column<WorkspaceRecord>[] {
  const { status, person, date } = COLUMNS[viewId] ?? { status: 'Status', date: 'Updated' }
  return [
    {
      name: 'Employee',
      cell: getRecordName,
      note: ({ number, group, email }) => (
        <small className="qv-workspace-note">
          {[number, group || email].filter(Boolean).join(' · ')}
        </small>
      ),
    },
    { name: status, cell: (record) => <OptionalStatus value={record.status} /> },
    ...(person
      ? [
          {
            name: person,
            cell: (record: WorkspaceRecord) => <OptionalValue value={record.assignee} />,
          },
        ]
      : []),
    {
      name: date,
      cell: (record) => (
        <OptionalValue value={formatRecordDate(getRecordDateForView(viewId, record))} />
      ),
    },
  ]
}

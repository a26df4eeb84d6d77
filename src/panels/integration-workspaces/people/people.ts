import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSearchMatcher } from '../../../lib/text.ts'
import { loadZohoPeopleStatus, type ZohoPeopleStatus } from '../../integrations/index.ts'
import { compareTimesNewestFirst } from '../workspace/filterAndSortRecords.ts'
import {
  getRecordName,
  formatValue,
  type Snapshot,
  type WorkspaceRecord,
} from '../workspace/records.ts'
import { buildWorkspaceApiClient } from '../workspace/requests.ts'

const VIEW_LABELS: Record<string, string> = {
  people: 'People',
  leave: 'Time off',
  attendance: 'Attendance',
}

export const getPeopleViewLabel = (viewId: string) => VIEW_LABELS[viewId] ?? viewId

/** The data from Zoho People that the user's own account can access. */
export interface PeopleData {
  isConnected: boolean
  /** IDs of the lists: "people", "leave" or "attendance". */
  viewIds: readonly string[]
  /** Changes when a different account is connected. */
  revision: unknown
  snapshots: Record<string, Snapshot>
  /** Why some of the data couldn't be loaded, or null. */
  problem: string | null
}

const PAGE_SIZE = 100
const MAX_PAGES = 6
const LOST_ACCESS_STATUSES = [401, 403, 409]
const NOT_CONNECTED = 'Connect or reconnect Zoho People in Integration Setup → HR.'

const requests = buildWorkspaceApiClient('zoho_people')

/**
 * Loads all views of Zoho People in parallel. If one of them fails, the others are still returned.
 */
export async function loadZohoPeopleData(
  signal: AbortSignal,
  loadedData: PeopleData | undefined,
): Promise<PeopleData> {
  // Without access, the records that were loaded before must disappear, too.
  const dataWithoutAccess = {
    isConnected: false,
    snapshots: {},
    viewIds: loadedData?.viewIds ?? ['people', 'leave'],
  }
  let status: ZohoPeopleStatus
  try {
    status = await loadZohoPeopleStatus(signal)
  } catch (failure) {
    if (!isLostAccessError(failure)) throw failure
    return { ...dataWithoutAccess, revision: null, problem: getErrorMessage(failure) }
  }
  const { scopes: viewIds, connection_revision: revision } = status
  if (!status.connected) return { ...dataWithoutAccess, viewIds, revision, problem: NOT_CONNECTED }

  // If a view can't be loaded now, its earlier snapshot stays visible, unless it's from another
  // account.
  const loadedSnapshots = loadedData && loadedData.revision === revision ? loadedData.snapshots : {}
  const results = await Promise.allSettled(
    viewIds.map((viewId) => loadPeopleView(viewId, loadedSnapshots[viewId], signal)),
  )
  const failures = results.flatMap((outcome, position) =>
    outcome.status === 'rejected'
      ? [{ reason: outcome.reason as unknown, label: getPeopleViewLabel(viewIds[position] ?? '') }]
      : [],
  )
  const problem =
    failures.map(({ reason, label }) => `${label}: ${getErrorMessage(reason)}`).join(' ') || null
  if (failures.some(({ reason }) => isLostAccessError(reason)))
    return { ...dataWithoutAccess, viewIds, revision, problem }
  const snapshots = { ...loadedSnapshots }
  for (const outcome of results)
    if (outcome.status === 'fulfilled') snapshots[outcome.value.scope] = outcome.value
  return { isConnected: true, viewIds, revision, snapshots, problem }
}

const isLostAccessError = (failure: unknown) =>
  failure instanceof RequestError && LOST_ACCESS_STATUSES.includes(failure.status)

/**
 * Loads all pages of a Zoho People view. If the view hasn't changed since it was last loaded, only
 * loads the first page.
 */
async function loadPeopleView(
  viewId: string,
  loadedSnapshot: Snapshot | undefined,
  signal: AbortSignal,
) {
  const loadSnapshotPage = (pageIndex: number) =>
    requests.loadSnapshot(
      { scope: viewId, offset: pageIndex * PAGE_SIZE, limit: PAGE_SIZE },
      signal,
    )
  const firstPage = { ...(await loadSnapshotPage(0)), scope: viewId }
  const isUnchanged =
    firstPage.synced_at &&
    firstPage.synced_at === loadedSnapshot?.synced_at &&
    firstPage.saved_count === loadedSnapshot.saved_count
  if (isUnchanged) return { ...firstPage, records: loadedSnapshot.records }
  const records = [...firstPage.records]
  let hasNext = firstPage.has_next
  for (let number = 1; hasNext && number < MAX_PAGES; number++) {
    const next = await loadSnapshotPage(number)
    records.push(...next.records)
    hasNext = next.has_next
  }
  return { ...firstPage, records }
}

/**
 * Refreshes the given Zoho People views in parallel. Returns the error messages of those that
 * failed, or null.
 */
export async function refreshPeopleViews(viewIds: readonly string[]): Promise<string | null> {
  const outcomes = await Promise.allSettled(viewIds.map((viewId) => requests.refresh(viewId)))
  const failed = outcomes.flatMap((outcome) =>
    outcome.status === 'rejected' ? [getErrorMessage(outcome.reason)] : [],
  )
  if (failed.length === 0) return null
  const text = [...new Set(failed)].join(' ')
  return failed.length < viewIds.length ? `Some views queued; ${text}` : text
}

export const loadHistory = requests.loadHistory
export const saveSettings = requests.saveSettings

export interface PeopleFilters {
  search: string
  status: string
  sort: 'name' | 'updated'
}

export function filterAndSortPeople(
  records: readonly WorkspaceRecord[],
  { search, status, sort }: PeopleFilters,
): WorkspaceRecord[] {
  const matchesSearch = createSearchMatcher(search)
  const found = records.filter(
    ({ name, email, number, group, assignee, status: recordStatus }) =>
      matchesSearch(name, email, number, group, assignee) &&
      (!status || recordStatus.toLowerCase() === status.toLowerCase()),
  )
  const getUpdateOrStartDate = ({ updated_at, from_date }: WorkspaceRecord) =>
    updated_at || from_date
  return sort === 'name'
    ? found.toSorted((one, other) => getRecordName(one).localeCompare(getRecordName(other)))
    : found.toSorted((one, other) =>
        compareTimesNewestFirst(getUpdateOrStartDate(one), getUpdateOrStartDate(other)),
      )
}

/**
 * Returns the date to display for an employee record. Depending on the view, it's for example the
 * first day of a leave or the last update.
 */
export function getRecordDateForView(viewId: string, record: WorkspaceRecord): unknown {
  if (viewId === 'leave') return record['from_date']
  if (viewId === 'people') return record.updated_at
  return record.fields.find(({ name }) => name === 'Date')?.value
}

export const getEmployeeDetails = ({ email, fields }: WorkspaceRecord) => [
  ['Work email', email] as const,
  ...fields.map(({ name, value }) => [name, formatValue(value)] as const),
]

/** Returns a question to the assistant about saved records, for a private conversation. */
export function getZohoPeoplePrompt(
  viewId: string,
  instruction: string,
  record?: WorkspaceRecord,
): string {
  const about = record ? ` for record ${record.id}` : ''
  return `Read my saved Zoho People ${viewId} view${about} in this personal chat. ${instruction} Use its saved date and coverage. Preserve supported findings if another requested step fails.`
}

import { normalizeForSearch } from '../../../lib/text.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { getRecordName, type WorkspaceRecord } from './records.ts'

export interface Filters {
  query: string
  /** The selected option of the list's filter, such as a status. Empty to show all records. */
  group: string
  due: 'all' | 'due'
  sort: 'updated' | 'name'
}

export const NO_FILTERS: Filters = { query: '', group: '', due: 'all', sort: 'updated' }

const DAY_MS = 86_400_000

type Rules = Pick<WorkspaceConfig, 'search' | 'groupFilter' | 'getUpdatedAt'>

/**
 * Returns the records that match the filters, in the selected sort order. Records with the same
 * name or date stay in the service's order.
 */
export function filterAndSortRecords(
  records: readonly WorkspaceRecord[],
  { query, group, due, sort }: Filters,
  { search, groupFilter, getUpdatedAt = ({ updated_at }) => updated_at }: Rules,
  now = Date.now(),
): WorkspaceRecord[] {
  const searchText = normalizeForSearch(search.ignoresOuterSpaces ? query.trim() : query)
  const found = records.filter(
    (record) =>
      (!searchText || buildSearchText(search.getTexts(record)).includes(searchText)) &&
      (!group || groupFilter?.getValue(record) === group) &&
      (due === 'all' || parseTimeOrDefault(record.due_at, Infinity) <= now + DAY_MS),
  )
  return sort === 'name'
    ? found.toSorted((one, other) => getRecordName(one).localeCompare(getRecordName(other)))
    : found.toSorted((one, other) =>
        compareTimesNewestFirst(getUpdatedAt(one), getUpdatedAt(other)),
      )
}

/**
 * Returns the values that the records have for a filter, such as their statuses, in the order in
 * which they first occur.
 */
export const getFilterOptions = (
  records: readonly WorkspaceRecord[],
  groupFilter: WorkspaceConfig['groupFilter'],
) => [...new Set(records.map((record) => groupFilter?.getValue(record) ?? '').filter(Boolean))]

const buildSearchText = (texts: unknown[]) =>
  normalizeForSearch(
    texts.filter((text) => text !== null && text !== undefined && text !== '').join(' '),
  )

const parseTimeOrDefault = (value: unknown, defaultTime: number) =>
  parseTimeFromService(value, { ifNoZone: 'local' })?.getTime() ?? defaultTime

/** Compares two dates for sorting, newest first. Missing and invalid dates count as the oldest. */
export function compareTimesNewestFirst(one: unknown, other: unknown): number {
  const [first, second] = [parseTimeOrDefault(one, 0), parseTimeOrDefault(other, 0)]
  return second - first
}

import { forSearch } from '../../../lib/text.ts'
import { parseServiceTime } from '../../../lib/time.ts'
import type { Description } from './description.ts'
import { nameOf, type WorkspaceRecord } from './records.ts'

export interface Filters {
  query: string
  /** Empty for all. */
  group: string
  due: 'all' | 'due'
  sort: 'updated' | 'name'
}

export const NO_FILTERS: Filters = { query: '', group: '', due: 'all', sort: 'updated' }

const DAY_MS = 86_400_000

type Rules = Pick<Description, 'search' | 'filter' | 'updatedAt'>

/**
 * Returns the records that match the filters, in the selected order. Equal records stay in the
 * service's order.
 */
export function shownRecords(
  records: readonly WorkspaceRecord[],
  { query, group, due, sort }: Filters,
  { search, filter, updatedAt = ({ updated_at }) => updated_at }: Rules,
  now = Date.now(),
): WorkspaceRecord[] {
  const wanted = forSearch(search.trims ? query.trim() : query)
  const found = records.filter(
    (record) =>
      (!wanted || joined(search.texts(record)).includes(wanted)) &&
      (!group || filter?.valueOf(record) === group) &&
      (due === 'all' || timeOf(record.due_at, Infinity) <= now + DAY_MS),
  )
  return sort === 'name'
    ? found.toSorted((one, other) => nameOf(one).localeCompare(nameOf(other)))
    : found.toSorted((one, other) => newestFirst(updatedAt(one), updatedAt(other)))
}

/** Returns the options of a filter, in the order in which they occur in the records. */
export const groupsOf = (records: readonly WorkspaceRecord[], filter: Description['filter']) => [
  ...new Set(records.map((record) => filter?.valueOf(record) ?? '').filter(Boolean)),
]

const joined = (texts: unknown[]) =>
  forSearch(texts.filter((text) => text !== null && text !== undefined && text !== '').join(' '))

const timeOf = (value: unknown, missing: number) =>
  parseServiceTime(value, { ifNoZone: 'local' })?.getTime() ?? missing

/** Records without a valid date count as the oldest. */
export function newestFirst(one: unknown, other: unknown): number {
  const [first, second] = [timeOf(one, 0), timeOf(other, 0)]
  return second - first
}

/*
 * Runs saved records through the reader and then through the filter and sort function, and
 * compares the ids that come out. The cases share one record list, one set of rules and a fixed
 * current time, and each overrides only the filters it is about. The expected ids are one string,
 * so a case checks the selection and the order together.
 */
import { expect, test } from 'vitest'
import { list } from '../../../lib/read.ts'
import { readRecord } from './records.ts'
import { filterAndSortRecords, NO_FILTERS, type Filters } from './filterAndSortRecords.ts'

const NOW = new Date('2026-12-22T12:00:00').getTime()
const getTimeHoursFromNow = (hours: number) => new Date(NOW + hours * 3_600_000).toISOString()

/**
 * The due times lie on both sides of the one-day limit: 23 hours passes, 25 hours doesn't, and
 * record 4 has no due time, which counts as infinitely late. For sorting, null and "soon" both
 * count as time 0, so records 2 and 4 tie and keep this order.
 */
const RECORDS = [
  { id: '1', name: 'Quay roof', due_at: getTimeHoursFromNow(-24), updated_at: '2026-12-01' },
  {
    id: '2',
    name: 'Alder gutters',
    due_at: getTimeHoursFromNow(23),
    group: 'Sold',
    updated_at: null,
  },
  { id: '3', name: 'Chapel', due_at: getTimeHoursFromNow(25), updated_at: '2026-12-20' },
  { id: '4', name: 'Shed', status: 'Sold', updated_at: 'soon' },
]
const RULES = {
  search: {
    label: '',
    placeholder: '',
    ignoresOuterSpaces: true,
    getTexts: ({ name }: { name?: string }) => [name],
  },
  groupFilter: {
    label: 'Status',
    allLabel: 'All',
    getValue: ({ group, status }: { group?: string | null; status?: string | null }) =>
      group || status,
  },
}

test.each<[string, Partial<Filters>, boolean, string]>([
  ['newest first, with records without a date last', {}, true, '3124'],
  ['sorted by name', { sort: 'name' }, true, '2314'],
  [
    '“Due soon” only shows records that are due within a day or overdue',
    { due: 'due' },
    true,
    '12',
  ],
  [
    'the selected filter is compared with the group of a record, or with its status if it has no group',
    { group: 'Sold' },
    true,
    '24',
  ],
  ['spaces around the search text are ignored', { query: ' ROOF ' }, true, '1'],
  ['spaces are part of the search text if it isn’t trimmed', { query: ' ROOF ' }, false, ''],
])('filtering saved records: %s', (_case, filters, ignoresOuterSpaces, ids) => {
  const rules = { ...RULES, search: { ...RULES.search, ignoresOuterSpaces } }
  const visibleRecords = filterAndSortRecords(
    list(readRecord)(RECORDS),
    { ...NO_FILTERS, ...filters },
    rules,
    NOW,
  )
  expect(visibleRecords.map(({ id }) => id).join('')).toBe(ids)
})

/*
 * Checks a record filter against four records, a fixed current time and one set of rules. Each
 * case merges its own filters over the defaults, reads the records with the reader and compares
 * the remaining ids, joined in order, with a string such as "3124".
 */
import { expect, test } from 'vitest'
import { list } from '../../../lib/read.ts'
import { readRecord } from './records.ts'
import { filterRecords, NO_FILTERS, type Filters } from './filterRecords.ts'

const NOW = new Date('2026-12-22T12:00:00').getTime()
const inHours = (hours: number) => new Date(NOW + hours * 3_600_000).toISOString()

/**
 * Changing a date, a name or the order here changes the expected strings. By name, Alder, Chapel,
 * Quay and Shed give "2314". By date, 3 comes before 1, and then 2 and 4 follow, which have no
 * usable date.
 */
const RECORDS = [
  { id: '1', name: 'Quay roof', due_at: inHours(-24), updated_at: '2026-12-01' },
  { id: '2', name: 'Alder gutters', due_at: inHours(23), group: 'Sold', updated_at: null },
  { id: '3', name: 'Chapel', due_at: inHours(25), updated_at: '2026-12-20' },
  { id: '4', name: 'Shed', status: 'Sold', updated_at: 'soon' },
]
const RULES = {
  search: {
    label: '',
    placeholder: '',
    trims: true,
    texts: ({ name }: { name?: string }) => [name],
  },
  filter: {
    label: 'Status',
    allLabel: 'All',
    getValue: ({ group, status }: { group?: string | null; status?: string | null }) =>
      group || status,
  },
}

test.each<[string, Partial<Filters>, boolean, string]>([
  ['the newest first, those without a date last and in their order', {}, true, '3124'],
  ['by name', { sort: 'name' }, true, '2314'],
  ['due within a day, or overdue', { due: 'due' }, true, '12'],
  ['a group, or else a status', { group: 'Sold' }, true, '24'],
  ['blanks around the words don’t count', { query: ' ROOF ' }, true, '1'],
  ['where they count, nothing is found', { query: ' ROOF ' }, false, ''],
])('filtering saved records: %s', (_case, filters, trims, ids) => {
  // Copies the rules for each case, so that switching `trims` in one case doesn't affect the
  // others. Untrimmed, " ROOF " is expected to find nothing, because "Quay roof" has no space
  // after its last word.
  const rules = { ...RULES, search: { ...RULES.search, trims } }
  const visibleRecords = filterRecords(
    list(readRecord)(RECORDS),
    { ...NO_FILTERS, ...filters },
    rules,
    NOW,
  )
  expect(visibleRecords.map(({ id }) => id).join('')).toBe(ids)
})

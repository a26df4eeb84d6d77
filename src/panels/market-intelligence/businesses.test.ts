/*
 * Checks how businesses get their keys, and that merging, sorting and averaging lists of them work
 * with these keys and with missing values.
 */
import { expect, test } from 'vitest'
import {
  getAverageRating,
  sortBusinesses,
  mergeBusinessPages,
  getBusinessKey,
  assignUniqueBusinessKeys,
} from './businesses.ts'
import type { Business } from './records.ts'

// Each row also sets a field of lower rank or leaves out the higher ones, which pins the order of
// the ids. An `id` of 0 counts as not set, so the website is used, in lower case.
test.each<[Business | null, string]>([
  [{ result_key: 'r', google_place_id: 'g' }, 'r'],
  [{ google_place_id: 'g', id: 4 }, 'google:g'],
  [{ id: 4, website: 'A.example' }, 'saved:4'],
  [{ id: 0, website: 'A.example' }, 'web:a.example'],
  [null, 'result-3'],
])(
  'Market Intelligence: a business with the data %j is identified by the key %s',
  (business, key) => {
    expect(getBusinessKey(business, 3)).toBe(key)
  },
)

test('loading more search results updates businesses that are already listed, without moving them', () => {
  const shown = [{ apollo_org_id: 'a', name: 'Old' }, { apollo_org_id: 'b' }]
  const next = [{ apollo_org_id: 'c' }, { apollo_org_id: 'a', name: 'New' }]
  // A `Map` keeps the position of a key whose value is replaced, so 'New' stays first.
  expect(
    mergeBusinessPages(shown, next).map(({ name, apollo_org_id }) => name ?? apollo_org_id),
  ).toEqual(['New', 'b', 'c'])
})

test('sorting search results keeps their keys, and duplicates of a place get different keys', () => {
  const entries = assignUniqueBusinessKeys([
    { google_place_id: 'a', google_rating: 3.5, name: 'B' },
    { google_place_id: 'a', google_rating: 4.5, name: 'A' },
    { name: 'C' },
  ])
  const getSortedKeys = (sort: 'rating' | 'name') =>
    sortBusinesses(entries, sort).map(({ key }) => key)
  expect(getSortedKeys('rating')).toEqual(['google:a 1', 'google:a', 'result-2'])
  expect(getSortedKeys('name')).toEqual(['google:a 1', 'google:a', 'result-2'])
  // The business without a rating is left out: (3.5 + 4.5) / 2 = 4.0, not 8 / 3.
  expect(getAverageRating(entries.map(({ business }) => business))).toBe('4.0')
})

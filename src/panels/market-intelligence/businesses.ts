import { formatCountWithNoun } from '../../lib/text.ts'
import type { Business } from './records.ts'

/** Converts a number or numeric string. Returns 0 for everything else. */
export const toNumberOrZero = (value: unknown): number => Number(value) || 0

/**
 * Returns a key that identifies a business in a list. Each data provider has its own ids, so the
 * first one that is set is used. A business without any id is identified by its index.
 */
export function getBusinessKey(business: Business | null | undefined, index: number): string {
  const { result_key, google_place_id, apollo_org_id, id, facebook_page_id, website } =
    business ?? {}
  if (result_key) return String(result_key)
  if (google_place_id) return `google:${google_place_id}`
  if (apollo_org_id) return `apollo:${apollo_org_id}`
  if (id) return `saved:${id}`
  if (facebook_page_id) return `facebook:${facebook_page_id}`
  if (website) return `web:${website.toLowerCase()}`
  return `result-${index}`
}

export interface BusinessEntry {
  key: string
  business: Business
}

/**
 * Adds a unique key to each business in a list. The index is added to duplicate keys, because an
 * imported list can contain the same business twice.
 */
export function assignUniqueBusinessKeys(results: readonly Business[]): BusinessEntry[] {
  const usedKeys = new Set<string>()
  return results.map((business, index) => {
    const key = getBusinessKey(business, index)
    const uniqueKey = usedKeys.has(key) ? `${key} ${index}` : key
    usedKeys.add(uniqueKey)
    return { key: uniqueKey, business }
  })
}

/** Adds the next page of results. Businesses that are already in the list are updated in place. */
export function mergeBusinessPages(
  loadedBusinesses: readonly Business[],
  newBusinesses: readonly Business[],
): Business[] {
  const all = [...loadedBusinesses, ...newBusinesses]
  return [
    ...new Map(all.map((business, index) => [getBusinessKey(business, index), business])).values(),
  ]
}

export const SORTS = [
  { value: 'default', label: 'Sort: Default' },
  { value: 'rating', label: 'Rating ↓' },
  { value: 'reviews', label: 'Reviews ↓' },
  { value: 'confidence', label: 'Confidence ↓' },
  { value: 'name', label: 'Name A-Z' },
] as const

export type Sort = (typeof SORTS)[number]['value']

const SORT_FIELDS = {
  rating: 'google_rating',
  reviews: 'google_reviews',
  confidence: 'confidence_score',
} as const

/** Returns the businesses of a list in the selected sort order. */
export function sortBusinesses(
  entries: readonly BusinessEntry[],
  sort: Sort,
): readonly BusinessEntry[] {
  if (sort === 'default') return entries
  if (sort === 'name')
    return entries.toSorted((one, other) =>
      (one.business.name ?? '').localeCompare(other.business.name ?? ''),
    )
  const figure = SORT_FIELDS[sort]
  return entries.toSorted(
    (one, other) => toNumberOrZero(other.business[figure]) - toNumberOrZero(one.business[figure]),
  )
}

/**
 * Returns the key figures of a list of businesses, for example "24 results" and "20 with phone".
 * `sourceTexts` say where they were found, for example "18 Places · 6 Web".
 */
export function summarizeBusinessResults(results: readonly Business[]) {
  const countMatchingResults = (matches: (business: Business) => unknown) =>
    results.filter(matches).length
  const web = countMatchingResults(({ source }) => source === 'web')
  const sourceTexts = [
    countMatchingResults(({ source }) => source === 'apollo') > 0 && 'Apollo B2B',
    web > 0 && `${countMatchingResults(isFromGooglePlaces)} Places · ${web} Web`,
  ].filter((text) => text !== false)
  return {
    countText: formatCountWithNoun(results.length, 'result'),
    phoneCountText: `${countMatchingResults(({ phone }) => phone)} with phone`,
    sourceTexts,
  }
}

/** Returns the average rating, for example "4.5", or null if no business is rated. */
export function getAverageRating(results: readonly Business[]): string | null {
  const rated = results.filter(({ google_rating }) => google_rating)
  const sum = rated.reduce((total, { google_rating }) => total + toNumberOrZero(google_rating), 0)
  return rated.length > 0 ? (sum / rated.length).toFixed(1) : null
}

const isFromGooglePlaces = ({ source }: Business) =>
  !source || ['google_places', 'Google Places', 'both'].includes(source)

/** Formats the town of a business, for example as "Port Alder, WA 98221". */
export const formatCityStateZip = ({ city, state, zip }: Business): string =>
  `${city ?? ''}${state ? `, ${state}` : ''}${zip ? ` ${zip}` : ''}`.replace(/^, /, '').trim()

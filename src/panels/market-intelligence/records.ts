import { plural } from '../../lib/text.ts'

/**
 * What the service tells of businesses and places. It gathers this from many providers, so any part
 * may be missing, and lists may come as JSON text: read them with `listIn` and `objectsIn`.
 */

/** One business, found by a search or kept in a list. What isn't read here is sent back unchanged. */
export interface Business {
  /** Only once it is in a list. */
  id?: number | null
  result_key?: string | null
  google_place_id?: string | null
  apollo_org_id?: string | null
  facebook_page_id?: string | null
  name?: string | null
  address?: string | null
  city?: string | null
  state?: string | null
  zip?: string | null
  google_maps_url?: string | null
  phone?: string | null
  email?: string | null
  phone_source?: string | null
  email_source?: string | null
  all_phones?: unknown
  all_emails?: unknown
  team_members?: unknown
  primary_contact_name?: string | null
  primary_contact_title?: string | null
  website?: string | null
  linkedin_company?: string | null
  facebook?: string | null
  instagram?: string | null
  yelp?: string | null
  twitter?: string | null
  youtube?: string | null
  source?: string | null
  enrichment_stage?: string | null
  confidence_score?: number | string | null
  google_rating?: number | string | null
  google_reviews?: number | string | null
  yelp_rating?: number | string | null
  yelp_reviews?: number | string | null
  business_status?: string | null
  business_hours?: unknown
  business_description?: string | null
  services_offered?: string | null
  notes?: string | null
  year_founded?: number | string | null
  employee_count?: number | string | null
  service_area?: string | null
  pricing_tier?: string | null
  industry?: string | null
  facebook_followers?: number | string | null
  linkedin_employees?: number | string | null
  bbb_rating?: string | null
  bbb_accredited?: boolean | null
  bbb_complaints?: number | null
  certifications?: string | null
  saved_contact_count?: number | null
  saved_lead_id?: number | null
}

/** Somebody who works at a business. */
export interface Person {
  name?: string
  title?: string
  name_aliases?: unknown
  apollo_id?: string
  linkedin?: string
  linkedin_url?: string
  email?: string
  phone?: string
  telephone?: string
  direct_phone?: string
  mobile_phone?: string
  lookup_emails?: unknown
  lookup_phones?: unknown
  phone_numbers?: unknown
  phones?: unknown
  source?: string
  source_url?: string
  source_urls?: unknown
  match_confidence?: number | string
  apollo_review?: ProviderReview | null
  /** A lookup of this person is still under way. */
  apollo_async_pending?: boolean
  apollo_email_checked_at?: string
  apollo_phone_checked_at?: string
  apollo_phone_status?: string
  apollo_lookup_attention?: string
}

/** What a provider answered about a person, for the user to judge. */
export interface ProviderReview {
  status?: string
  candidate?: {
    name?: string
    title?: string
    organization?: { name?: string } | null
    city?: string
    state?: string
    email?: string
    phone_numbers?: unknown
    linkedin_url?: string
    apollo_id?: string
  } | null
  phone_pending?: boolean
  error?: string
  checked_at?: string
}

/** A saved list of businesses. */
export interface SavedList {
  id: number
  title: string
  query_text?: string | null
  /** "competitive" for competitors, anything else for leads. */
  search_mode?: string | null
  rows_found?: number | null
  results_enriched?: number | null
  enrichment_status?: string | null
  company_id?: number | null
  created_at?: string | null
}

export interface OpenedList {
  job: SavedList
  results: Business[]
}

/** How far the research of a list is. */
export interface Progress {
  status: string
  total: number
  enriched: number
  enrichment_note: string | null
}

/** The close look at one business, from the view of one company and its question. */
export interface DeepDive {
  id: number
  result_id: number
  job_id: number
  company_id?: number | null
  research_focus?: string | null
  name?: string | null
  city?: string | null
  state?: string | null
  website?: string | null
  google_rating?: number | string | null
  google_ads_active?: boolean | null
  indexed_pages?: number | null
  top_keywords?: unknown
  ad_keywords?: unknown
  site_technologies?: unknown
  content_analysis?: unknown
  media_mentions?: unknown
  social_activity?: unknown
  raw_report?: string | null
  serpapi_credits_used?: number | null
}

/** Research that the service does by itself. */
export interface ResearchRun {
  id: number | string
  kind: string
  status: string
  note?: string | null
  finished_at?: string | null
  /** The list that it works on, or the comparison of areas. */
  resource_id?: number | string | null
  /** The business that it is about. */
  result_id?: number | string | null
  result?: { report_id?: number | string | null } | null
}

export interface NotificationPreferences {
  email_enabled?: boolean
  push_enabled?: boolean
  /** Lookups may go on to further providers. */
  waterfall_enabled?: boolean
}

export interface Company {
  id: number
  name: string
  industry?: string | null
}

/** The list in a value that may also be its JSON text; empty for anything else. */
export function listIn(value: unknown): unknown[] {
  const found = typeof value === 'string' ? parse(value) : value
  return Array.isArray(found) ? found : []
}

export const objectsIn = <Entry extends object = Record<string, unknown>>(value: unknown) =>
  listIn(value).filter(isObject) as Entry[]

export function objectIn<Value extends object = Record<string, unknown>>(
  value: unknown,
): Partial<Value> {
  const found = typeof value === 'string' ? parse(value) : value
  return isObject(found) ? (found as Partial<Value>) : {}
}

/** What a service that says nothing of a figure means by it. */
export const numberIn = (value: unknown): number => Number(value) || 0

const isObject = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/**
 * Tells a business from the others of its search, whatever provider it came from. Those without any
 * identity go by their place in the service's order.
 */
export function keyOf(business: Business | null | undefined, place: number): string {
  const { result_key, google_place_id, apollo_org_id, id, facebook_page_id, website } =
    business ?? {}
  if (result_key) return String(result_key)
  if (google_place_id) return `google:${google_place_id}`
  if (apollo_org_id) return `apollo:${apollo_org_id}`
  if (id) return `saved:${id}`
  if (facebook_page_id) return `facebook:${facebook_page_id}`
  if (website) return `web:${website.toLowerCase()}`
  return `result-${place}`
}

export interface Entry {
  key: string
  business: Business
}

/** Each with a key of its own, also where an imported list has the same place twice. */
export function withKeys(results: readonly Business[]): Entry[] {
  const taken = new Set<string>()
  return results.map((business, place) => {
    const key = keyOf(business, place)
    const own = taken.has(key) ? `${key} ${place}` : key
    taken.add(own)
    return { key: own, business }
  })
}

/** What comes again on a later page replaces what was there, in its place. */
export function joinPages(shown: readonly Business[], next: readonly Business[]): Business[] {
  const all = [...shown, ...next]
  return [...new Map(all.map((business, place) => [keyOf(business, place), business])).values()]
}

export const SORTS = [
  { value: 'default', label: 'Sort: Default' },
  { value: 'rating', label: 'Rating ↓' },
  { value: 'reviews', label: 'Reviews ↓' },
  { value: 'confidence', label: 'Confidence ↓' },
  { value: 'name', label: 'Name A-Z' },
] as const

export type Sort = (typeof SORTS)[number]['value']

const FIGURES = {
  rating: 'google_rating',
  reviews: 'google_reviews',
  confidence: 'confidence_score',
} as const

/** In the user's order; their keys stay those of the service's. */
export function inOrder(entries: readonly Entry[], sort: Sort): readonly Entry[] {
  if (sort === 'default') return entries
  if (sort === 'name')
    return entries.toSorted((one, other) =>
      (one.business.name ?? '').localeCompare(other.business.name ?? ''),
    )
  const figure = FIGURES[sort]
  return entries.toSorted(
    (one, other) => numberIn(other.business[figure]) - numberIn(one.business[figure]),
  )
}

/** "24 results", "20 with phone", "18 Places · 6 Web": the first two say the most. */
export function figuresOf(results: readonly Business[]): string[] {
  const count = (is: (business: Business) => unknown) => results.filter(is).length
  const web = count(({ source }) => source === 'web')
  return [
    plural(results.length, 'result'),
    `${count(({ phone }) => phone)} with phone`,
    count(({ source }) => source === 'apollo') > 0 && 'Apollo B2B',
    web > 0 && `${count(isOfPlaces)} Places · ${web} Web`,
  ].filter((figure) => figure !== false)
}

/** "4.5": of those that are rated. */
export function averageRating(results: readonly Business[]): string | null {
  const rated = results.filter(({ google_rating }) => google_rating)
  const sum = rated.reduce((total, { google_rating }) => total + numberIn(google_rating), 0)
  return rated.length > 0 ? (sum / rated.length).toFixed(1) : null
}

const isOfPlaces = ({ source }: Business) =>
  !source || ['google_places', 'Google Places', 'both'].includes(source)

/** "Port Alder, WA 98221" */
export const townOf = ({ city, state, zip }: Business): string =>
  `${city ?? ''}${state ? `, ${state}` : ''}${zip ? ` ${zip}` : ''}`.replace(/^, /, '').trim()

/** Ids come as numbers or as texts. */
export const isSameId = (one: unknown, other: unknown): boolean =>
  one !== null && one !== undefined && other !== null && Number(one) === Number(other)

/** Null for research that belongs to no company, which the service also calls 0. */
export const companyOf = (id: number | string | null | undefined): number | null =>
  Number(id) || null

export const isFinished = ({ status }: Pick<Progress, 'status'>): boolean =>
  status === 'complete' || status === 'failed'

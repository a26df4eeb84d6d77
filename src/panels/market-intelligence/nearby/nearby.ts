import { withQuery, type Query } from '../../../lib/http.ts'
import { uuid } from '../../../lib/ids.ts'
import { market, write, type Mode } from '../requests.ts'

export interface NearbyConfig {
  company_address?: string | null
  categories?: Record<string, { label: string }>
  /** Without it there is no map. */
  maps_key?: string | null
}

export interface Point {
  lat: number
  lng: number
}

export interface StartingPoint extends Point {
  label: string
  approximate?: boolean
}

export interface Place {
  google_place_id: string
  name: string
  category?: string | null
  distance_miles?: number | null
  formatted_address?: string | null
  phone?: string | null
  website?: string | null
  google_maps_url?: string | null
  match_reason?: string | null
  lat?: number | null
  lng?: number | null
  attributions?: Attribution[] | null
}

export interface Attribution {
  provider?: string
  providerUri?: string
}

export interface Visit extends Place {
  place_id: string
  business_status?: string | null
  status: VisitStatus
  note: string
}

export interface VisitList {
  id: number
  title: string
  total: number
  /** One page of them. */
  items: Visit[]
}

export const VISITS_A_PAGE = 20

export const VISIT_STATES = [
  { value: 'not_visited', label: 'Not visited' },
  { value: 'dropped_off', label: 'Dropped off' },
  { value: 'follow_up', label: 'Follow up' },
  { value: 'not_interested', label: 'Not interested' },
] as const

export type VisitStatus = (typeof VISIT_STATES)[number]['value']

export const MOST_TYPES = 8

const ask = <Answer>(nearby_action: string, query: Query = {}) =>
  market<Answer>('/api/mi/search', { query: { nearby_action, ...query } })

export const loadConfig = (company_id: number | null) => ask<NearbyConfig>('config', { company_id })

export const loadVisitLists = async () =>
  (await ask<{ lists?: { id: number; title: string }[] }>('lists')).lists ?? []

/** Places on earth with this address. */
export async function locate(address: string): Promise<StartingPoint[]> {
  const { locations = [] } = await ask<{ locations?: StartingPoint[] }>('locate', { address })
  return locations.filter(({ lat, lng }) => isWithin(lat, 90) && isWithin(lng, 180))
}

const isWithin = (degrees: unknown, most: number) =>
  typeof degrees === 'number' && Math.abs(degrees) <= most

export const suggestTypes = async (goal: string) =>
  (await ask<{ categories?: string[] }>('suggest', { goal })).categories ?? []

export interface NearbyAnswer {
  results?: Place[]
  query?: string
  message?: string
}

export function searchNearby(
  { lat, lng, label }: StartingPoint,
  radius_miles: string,
  types: readonly string[],
  mode: Mode,
): Promise<NearbyAnswer> {
  const client_request_id = `nearby-${uuid()}`
  const facts = { client_request_id, lat, lng, radius_miles, label, mode }
  const address = withQuery('/api/mi/search', { nearby_action: 'search', ...facts })
  const chosen = types.map((type) => `&categories%5B%5D=${encodeURIComponent(type)}`)
  return market<NearbyAnswer>(address + chosen.join(''))
}

export const loadVisits = (list_id: number, page: number) =>
  ask<VisitList>('list', { list_id, page })

const saveNearby = <Answer>(body: object) =>
  write<Answer>('/api/mi/save', body, { idIn: 'body', prefix: 'nearby-' })

export const saveVisitList = (title: string, results: readonly Place[]) =>
  saveNearby<{ id: number }>({ nearby_action: 'visit_save', title, results })

export const saveVisit = (list_id: number, { place_id, status, note }: Visit) =>
  saveNearby({ nearby_action: 'visit_update', list_id, place_id, status, note })

export const deleteVisitList = (list_id: number) =>
  saveNearby({ nearby_action: 'visit_delete', list_id })

export const saveToResearch = (body: {
  results: readonly Place[]
  query: string
  title: string
  company_id?: number | undefined
  mode: Mode
}) => saveNearby<{ job_id: number }>(body)

export const DISTANCES = [
  { value: '1', label: '1 mile' },
  { value: '3', label: '3 miles' },
  { value: '5', label: '5 miles' },
  { value: '10', label: '10 miles' },
  { value: 'custom', label: 'Custom distance' },
] as const

export const isPreset = (miles: string): boolean =>
  DISTANCES.some(({ value }) => value === miles && value !== 'custom')

export function isDistance(text: string): boolean {
  const miles = Number(text)
  return text.trim() !== '' && miles >= 0.1 && miles <= 25
}

/** Each source once; one that comes again replaces what was there. */
export const attributionsOf = (places: readonly Pick<Place, 'attributions'>[]): Attribution[] => [
  ...new Map(
    places
      .flatMap(({ attributions }) => attributions ?? [])
      .map((source) => [source.provider || source.providerUri, source]),
  ).values(),
]

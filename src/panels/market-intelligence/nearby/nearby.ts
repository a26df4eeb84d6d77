import { addQueryToPath, type Query } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import {
  readAnyValue,
  dictionary,
  flag,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  withSent,
  type Read,
  type Reader,
} from '../../../lib/read.ts'
import { marketRequest, write } from '../client.ts'
import { readSavedListId, type Mode } from '../requests.ts'

const readConfig = object({
  company_address: text,
  categories: dictionary(object({ label: text })),
  /** Key for the external map library. If it is empty, no map is displayed. */
  maps_key: text,
})

export interface Point {
  lat: number
  lng: number
}

export interface StartingPoint extends Point {
  label: string
  approximate?: boolean
}

/**
 * Returns a reader for a latitude or longitude. The reader only accepts values from `-max` to `max`
 * degrees.
 */
const createCoordinateReader = (max: number) => (value: unknown) => {
  const parsed = optional(number)(value)
  return parsed !== null && Math.abs(parsed) <= max ? parsed : undefined
}

const readStartingPoint = object({
  lat: createCoordinateReader(90),
  lng: createCoordinateReader(180),
  label: text,
  approximate: flag,
})

const readAttribution = object({ provider: text, providerUri: text })
export type Attribution = Read<typeof readAttribution>

const PLACE = {
  name: text,
  category: optional(text),
  distance_miles: optional(number),
  formatted_address: optional(text),
  phone: optional(text),
  website: optional(text),
  google_maps_url: optional(text),
  match_reason: optional(text),
  lat: optional(number),
  lng: optional(number),
  attributions: list(readAttribution),
}

/**
 * Reads a place that a nearby search has found. Keeps the original data in `sent`, because it has
 * to be sent back unchanged when the place is saved.
 */
const readPlace = withSent(object({ google_place_id: textId, ...PLACE }))
export type Place = Read<typeof readPlace>

const readVisit = object({
  ...PLACE,
  place_id: textId,
  business_status: text,
  status: oneOf('not_visited', 'dropped_off', 'follow_up', 'not_interested'),
  note: text,
})
export type Visit = Read<typeof readVisit>
export type VisitStatus = Visit['status']

const readVisits = object({
  id: idAsIs,
  title: text,
  total: number,
  /** The visits on the current page of the list. */
  items: list(readVisit),
})
export type VisitList = Read<typeof readVisits>

export const VISITS_PER_PAGE = 20

export const VISIT_STATES: readonly { value: VisitStatus; label: string }[] = [
  { value: 'not_visited', label: 'Not visited' },
  { value: 'dropped_off', label: 'Dropped off' },
  { value: 'follow_up', label: 'Follow up' },
  { value: 'not_interested', label: 'Not interested' },
]

export const MAX_TYPES = 8

const requestNearby = <Answer>(nearby_action: string, read: Reader<Answer>, query: Query = {}) =>
  marketRequest('/api/mi/search', { query: { nearby_action, ...query }, read })

export const loadNearbySearchConfig = (company_id: number | null) =>
  requestNearby('config', readConfig, { company_id })

export async function loadVisitLists() {
  const { lists } = await requestNearby(
    'lists',
    object({ lists: list(object({ id: idAsIs, title: text })) }),
  )
  return lists
}

/** Finds locations that match an address. */
export async function findLocationsForAddress(address: string) {
  const { locations } = await requestNearby(
    'locate',
    object({ locations: list(readStartingPoint) }),
    { address },
  )
  return locations
}

export async function loadSuggestedCategories(goal: string) {
  const { categories } = await requestNearby('suggest', object({ categories: list(textId) }), {
    goal,
  })
  return categories
}

const readNearby = object({ results: list(readPlace), query: readAnyValue, message: text })
type NearbyAnswer = Read<typeof readNearby>

/** The search criteria and other input of a nearby search, and its results. */
export interface NearbyForm {
  /**
   * The address that the user has typed. Null until the user changes the field, which shows the
   * company's address at first.
   */
  address: string | null
  /** Center of the search area. Null until the user has chosen one, or the address was found. */
  startingPoint: StartingPoint | null
  /** Locations that match the typed address. If there are several, the user has to choose one. */
  matchingLocations: readonly StartingPoint[]
  miles: string
  /** Whether the field for a custom distance is displayed. */
  isCustomDistance: boolean
  types: readonly string[]
  goal: string
  suggested: readonly string[] | null
  searchResponse: NearbyAnswer | null
  /** Whether the search criteria have changed since the last search. */
  haveCriteriaChanged: boolean
}

export const NEW_NEARBY: NearbyForm = {
  address: null,
  startingPoint: null,
  matchingLocations: [],
  miles: '5',
  isCustomDistance: false,
  types: [],
  goal: '',
  suggested: null,
  searchResponse: null,
  haveCriteriaChanged: false,
}

/**
 * Resets the starting point and the results of a nearby search, but keeps the other search
 * criteria. Used when the user selects another company.
 */
export const resetFormExceptCriteria = ({
  miles,
  isCustomDistance,
  types,
  goal,
}: NearbyForm): NearbyForm => ({
  ...NEW_NEARBY,
  miles,
  isCustomDistance,
  types,
  goal,
})

export function searchNearbyBusinesses(
  { lat, lng, label }: StartingPoint,
  radius_miles: string,
  types: readonly string[],
  mode: Mode,
) {
  const client_request_id = `nearby-${createUuid()}`
  const params = { client_request_id, lat, lng, radius_miles, label, mode }
  const address = addQueryToPath('/api/mi/search', { nearby_action: 'search', ...params })
  // Add the parameter `categories[]` once for each type. `addQueryToPath` can't repeat a parameter.
  const categoryParams = types.map((type) => `&categories%5B%5D=${encodeURIComponent(type)}`)
  return marketRequest(address + categoryParams.join(''), { read: readNearby })
}

export const loadVisits = (list_id: VisitList['id'], page: number) =>
  requestNearby('list', readVisits, { list_id, page })

const SAVE_URL = '/api/mi/save'
const REQUEST_OPTIONS = { requestIdIn: 'body', prefix: 'nearby-' } as const

export const saveVisitList = (title: string, results: readonly Place[]) =>
  write.create(
    SAVE_URL,
    { nearby_action: 'visit_save', title, results: results.map(({ sent }) => sent) },
    { ...REQUEST_OPTIONS, read: object({ id: idAsIs }) },
  )

export const saveVisit = (list_id: VisitList['id'], { place_id, status, note }: Visit) =>
  write.update(
    SAVE_URL,
    { nearby_action: 'visit_update', list_id, place_id, status, note },
    { ...REQUEST_OPTIONS, subject: [list_id, place_id] },
  )

export const deleteVisitList = (list_id: VisitList['id']) =>
  write.update(
    SAVE_URL,
    { nearby_action: 'visit_delete', list_id },
    { ...REQUEST_OPTIONS, subject: list_id },
  )

export const saveNearbyResults = ({
  results,
  ...others
}: {
  results: readonly Place[]
  query: NearbyAnswer['query']
  title: string
  company_id?: number | undefined
  mode: Mode
}) =>
  write.create(
    SAVE_URL,
    { results: results.map(({ sent }) => sent), ...others },
    { ...REQUEST_OPTIONS, read: readSavedListId },
  )

export const DISTANCES = [
  { value: '1', label: '1 mile' },
  { value: '3', label: '3 miles' },
  { value: '5', label: '5 miles' },
  { value: '10', label: '10 miles' },
  { value: 'custom', label: 'Custom distance' },
] as const

export const isPresetDistance = (miles: string): boolean =>
  DISTANCES.some(({ value }) => value === miles && value !== 'custom')

export function isValidSearchRadius(milesText: string): boolean {
  const miles = Number(milesText)
  return milesText.trim() !== '' && miles >= 0.1 && miles <= 25
}

/** Returns the providers of the data about these places, without duplicates. */
export const getDataProviders = (places: readonly Pick<Place, 'attributions'>[]): Attribution[] => [
  ...new Map(
    places
      .flatMap(({ attributions }) => attributions)
      .map((source) => [source.provider || source.providerUri, source]),
  ).values(),
]

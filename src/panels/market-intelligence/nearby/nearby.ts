import { addQueryToPath, type Query } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import {
  readAnyValue,
  dictionary,
  flag,
  list,
  optional,
  number,
  object,
  text,
  textId,
  withSent,
  type Read,
  type Reader,
} from '../../../lib/read.ts'
import { marketRequest, idempotentRequest } from '../client.ts'
import { readSavedListId, type Mode } from '../requests.ts'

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
 * degrees. A location without valid coordinates is left out.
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

/** The fields of a place that search results and visits have in common. */
export const placeFields = {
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
const readPlace = withSent(object({ google_place_id: textId, ...placeFields }))
export type Place = Read<typeof readPlace>

/** Returns the providers of the data about these places, without duplicates. */
export const getDataProviders = (places: readonly Pick<Place, 'attributions'>[]): Attribution[] => [
  ...new Map(
    places
      .flatMap(({ attributions }) => attributions)
      .map((source) => [source.provider || source.providerUri, source]),
  ).values(),
]

const readNearbySearchResponse = object({
  results: list(readPlace),
  query: readAnyValue,
  message: text,
})
export type NearbySearchResponse = Read<typeof readNearbySearchResponse>

export const requestNearby = <Answer>(
  nearby_action: string,
  read: Reader<Answer>,
  query: Query = {},
) => marketRequest('/api/mi/search', { query: { nearby_action, ...query }, read })

const readConfig = object({
  company_address: text,
  categories: dictionary(object({ label: text })),
  /** Key for the external map library. If it is empty, no map is displayed. */
  maps_key: text,
})

export const loadNearbySearchConfig = (company_id: number | null) =>
  requestNearby('config', readConfig, { company_id })

/** Finds locations that match an address. */
export async function findLocationsForAddress(address: string) {
  const { locations } = await requestNearby(
    'locate',
    object({ locations: list(readStartingPoint) }),
    { address },
  )
  return locations
}

export async function loadSuggestedTypes(goal: string) {
  const { categories } = await requestNearby('suggest', object({ categories: list(textId) }), {
    goal,
  })
  return categories
}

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
  return marketRequest(address + categoryParams.join(''), { read: readNearbySearchResponse })
}

/** Nearby searches and visit lists are saved with the same address and options. */
export const SAVE_URL = '/api/mi/save'
export const SAVE_OPTIONS = { requestIdIn: 'body', prefix: 'nearby-' } as const

export const saveNearbyResults = ({
  results,
  ...others
}: {
  results: readonly Place[]
  query: NearbySearchResponse['query']
  title: string
  company_id?: number | undefined
  mode: Mode
}) =>
  idempotentRequest.create(
    SAVE_URL,
    { results: results.map(({ sent }) => sent), ...others },
    { ...SAVE_OPTIONS, read: readSavedListId },
  )

/*
 * Runs searches around a point and keeps lists of visits, through read and write actions that are
 * looked up by name. A search measures the distance to each sample business, keeps those inside
 * the radius and sorts them by distance before it filters by kind. The write actions change the
 * table of visit lists, which `lists` and `list` read. The word matching at the end turns free
 * text into kinds of businesses and is shared with the directory search.
 */
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import type { Place, Visit } from './records.ts'
import { BUSINESSES, isInSampleTown, KINDS, TOWN } from './town.ts'

interface VisitList {
  id: number
  title: string
  items: Visit[]
}

/**
 * Combines the fields of all write actions. Each action reads only some of them, so they arrive as
 * a `Partial`, and the actions fill in defaults where they need them.
 */
interface NearbyWrite {
  nearby_action: string
  title: string
  results: Place[]
  list_id: number
  place_id: string
  status: Visit['status']
  note: string
}

/**
 * Endpoints for finding businesses near a place, and for lists of places that the user wants to
 * visit.
 */
export default function marketNearby(world: World) {
  const visitLists = world.table<VisitList>({
    item: 'visit list',
    sample: [
      {
        title: 'Harbor round, December',
        items: findNearbyBusinesses(TOWN, 25).slice(0, 25).map(toUnvisitedPlace),
      },
    ],
    check: { title: (title) => !title?.trim() && 'Give the list a name.' },
  })

  const readActions: Record<string, (query: URLSearchParams) => object> = {
    // The company id only decides whether there is an address; its value isn't looked up.
    config: (query) => ({
      company_address: query.get('company_id')
        ? `12 Harbor Street, ${TOWN.city}, ${TOWN.state}`
        : '',
      categories: KINDS,
      maps_key: 'local',
    }),
    lists: () => ({ lists: visitLists.all().map(({ id, title }) => ({ id, title })) }),
    locate: (query) => ({ locations: geocodeAddress(query.get('address') ?? '') }),
    suggest: (query) => ({ categories: findBusinessKinds(query.get('goal') ?? '') }),
    search(query) {
      // A missing parameter becomes 0 and text that isn't a number becomes NaN. With a NaN
      // distance or radius, no business passes the comparison, so the search returns an empty
      // list.
      const point = { lat: Number(query.get('lat')), lng: Number(query.get('lng')) }
      const miles = Number(query.get('radius_miles'))
      const kinds = query.getAll('categories[]')
      const all = findNearbyBusinesses(point, miles).filter(
        ({ kind }) => kinds.length === 0 || kinds.includes(kind),
      )
      // The businesses are already sorted, so cutting the list at 60 drops the farthest ones. The
      // message depends on the full count: it appears from 61 matches on.
      return {
        results: all.slice(0, 60),
        query: `Businesses within ${miles} miles of ${query.get('label')}`,
        message: all.length > 60 ? 'The area is busy: these are the 60 nearest.' : '',
      }
    },
    list(query) {
      const { id, title, items } = visitLists.get(query.get('list_id'))
      return { id, title, total: items.length, items: paginate(items, query, 20).rows }
    },
  }

  const writeActions: Record<string, (sent: Partial<NearbyWrite>) => object | void> = {
    visit_save: ({ title = '', results = [] }) => ({
      id: visitLists.add({ title, items: results.map(toUnvisitedPlace) }).id,
    }),
    // Callers have to send the status and the note together: a missing one is reset to its
    // default, so sending only a note also marks the place as not visited. An unknown `place_id`
    // leaves all visits as they were.
    visit_update({ list_id, place_id, status = 'not_visited', note = '' }) {
      const { id, items } = visitLists.get(list_id)
      visitLists.change(id, {
        items: items.map((visit) =>
          visit.place_id === place_id ? { ...visit, status, note } : visit,
        ),
      })
    },
    visit_delete({ list_id }) {
      visitLists.remove(list_id)
    },
  }
  const findAction = <Action>(actions: Record<string, Action>, name: string): Action => {
    const action = actions[name]
    if (!action) throw refuse(422, 'This nearby search no longer exists.')
    return action
  }
  return {
    runReadAction: (name: string, query: URLSearchParams) => findAction(readActions, name)(query),
    runWriteAction: (name: string, sent: object) => findAction(writeActions, name)(sent),
  }
}

/**
 * Visits are found by `place_id` when they are updated, so it has to be copied from the Google id
 * here.
 */
const toUnvisitedPlace = (place: Place): Visit => ({
  ...place,
  place_id: place.google_place_id,
  business_status: 'OPERATIONAL',
  status: 'not_visited',
  note: '',
})

interface Point {
  lat: number
  lng: number
}

function findNearbyBusinesses(from: Point, miles: number) {
  // Degrees of longitude get narrower away from the equator. At 60° north the factor is 0.5, so
  // one degree east is about 34.6 miles instead of 69.2. Treating the area as flat is only
  // accurate for short distances.
  const longitudeFactor = Math.cos((from.lat * Math.PI) / 180)
  return BUSINESSES.map((business) => {
    const milesNorth = (business.lat - from.lat) * 69
    const milesEast = (business.lng - from.lng) * 69.172 * longitudeFactor
    const { address, city, state, google_maps_url = null, phone = null, website = null } = business
    return {
      google_place_id: business.google_place_id,
      name: business.name,
      kind: business.kind,
      category: KINDS[business.kind]?.label ?? null,
      distance_miles: Math.hypot(milesNorth, milesEast),
      formatted_address: `${address}, ${city}, ${state}`,
      phone,
      website,
      google_maps_url,
      match_reason: `Listed among ${KINDS[business.kind]?.label.toLowerCase()}, inside your circle.`,
      lat: business.lat,
      lng: business.lng,
      attributions: [
        { provider: 'Port Alder Directory', providerUri: 'https://directory.example' },
      ],
    }
  })
    .filter(({ distance_miles }) => distance_miles <= miles)
    .toSorted((one, other) => one.distance_miles - other.distance_miles)
}

/**
 * Finds the coordinates of a place. Returns several places for an ambiguous name, such as
 * "Springfield".
 */
function geocodeAddress(address: string) {
  if (/springfield/i.test(address))
    return [
      { label: 'Springfield, IL', lat: 39.799, lng: -89.644 },
      { label: 'Springfield, MA', lat: 42.101, lng: -72.59 },
      { label: 'Springfield, OR', lat: 44.046, lng: -123.022, approximate: true },
    ]
  if (!isInSampleTown(address)) return []
  const { lat, lng, city, state } = TOWN
  // Text with a comma counts as a full address and stays as typed, while "Harbor Street" gets the
  // town and state added. The coordinates are those of the town in both cases.
  const label = address.includes(',') ? address : `${address}, ${city}, ${state}`
  return [{ label, lat, lng }]
}

/** Returns the kinds of businesses that a text mentions, such as "roofing". */
export function findBusinessKinds(text: string): string[] {
  const words = getSearchWords(text)
  return Object.entries(KINDS)
    .filter(([, kind]) => getSearchWords(kind.words).some((word) => words.includes(word)))
    .map(([key]) => key)
}

/**
 * The name of the town is ignored, or a search for "Roofers in Port Alder" would also match
 * businesses that have "Port" in their name. Words are tested before their final "s" is removed,
 * so "companies" is listed as a plural. That example leaves only "roofer".
 */
const IGNORED_WORDS = /^(in|near|the|and|of|for|with|around|within|port|alder|companies|local)$/

/**
 * Splits a text into words. Leaves out common words such as "near", and the "s" at the end of a
 * plural.
 */
export const getSearchWords = (text: string): string[] =>
  text
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter((word) => word.length > 1 && !IGNORED_WORDS.test(word))
    .map((word) => word.replace(/s$/, ''))

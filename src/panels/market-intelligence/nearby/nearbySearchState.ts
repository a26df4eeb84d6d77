import type { NearbySearchResponse, StartingPoint } from './nearby.ts'

/** The search criteria and other input of a nearby search, and its results. */
export interface NearbySearchState {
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
  suggestedTypes: readonly string[] | null
  searchResponse: NearbySearchResponse | null
  /** Whether the search criteria have changed since the last search. */
  haveCriteriaChanged: boolean
}

export const NEW_NEARBY_SEARCH: NearbySearchState = {
  address: null,
  startingPoint: null,
  matchingLocations: [],
  miles: '5',
  isCustomDistance: false,
  types: [],
  goal: '',
  suggestedTypes: null,
  searchResponse: null,
  haveCriteriaChanged: false,
}

/**
 * Resets the starting point and the results of a nearby search, but keeps the other search
 * criteria. Used when the user selects another company.
 */
export const resetNearbySearchExceptCriteria = ({
  miles,
  isCustomDistance,
  types,
  goal,
}: NearbySearchState): NearbySearchState => ({
  ...NEW_NEARBY_SEARCH,
  miles,
  isCustomDistance,
  types,
  goal,
})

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

export const MAX_TYPES = 8

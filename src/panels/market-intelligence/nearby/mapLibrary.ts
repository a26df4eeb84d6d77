/*
 * Loads the external map library with a script tag and converts distances for the map.
 * `loadMapLibrary` uses the library on `window` if it is already there; otherwise, callers share
 * one pending load, which ends when the library reports that it is ready, the script fails or the
 * time runs out. The interfaces cover only the parts of the library that the map component needs.
 */
import { getMapScriptUrl } from '../hosts.ts'
import type { Point } from './nearby.ts'

/** The parts of the external map library that are used here. */
export interface MapLibrary {
  Map: new (element: HTMLElement, options: object) => LibraryMap
  Circle: new (options: object) => LibraryCircle
  Marker: new (options: { map: LibraryMap; position: Point; title: string }) => {
    setMap: (map: null) => void
  }
}

interface LibraryMap {
  getCenter: () => LibraryPoint | undefined
  getBounds: () => { getNorthEast: () => LibraryPoint } | undefined
  fitBounds: (bounds: unknown, margin: number) => void
  addListener: (
    event: 'click',
    listener: (event: { latLng: LibraryPoint | null }) => void,
  ) => { remove: () => void }
}

interface LibraryCircle {
  setCenter: (center: Point) => void
  setRadius: (meters: number) => void
  getBounds: () => unknown
  setMap: (map: null) => void
}

interface LibraryPoint {
  lat: () => number
  lng: () => number
}

interface MapWindow {
  google?: { maps?: Partial<MapLibrary> }
  qvNearbyMapsReady?: () => void
}

const TIMEOUT_MS = 20_000

/**
 * Shared by callers that arrive while the script is loading, so that they don't each add a script
 * to the page.
 */
let pendingLibrary: Promise<MapLibrary> | null = null

/** Loads the map library once. If that fails, the next map tries again. */
export function loadMapLibrary(apiKey: string): Promise<MapLibrary> {
  const loadedLibrary = getLoadedMapLibrary()
  if (loadedLibrary) return Promise.resolve(loadedLibrary)
  pendingLibrary ??= loadMapScript(apiKey).catch((failure: unknown) => {
    pendingLibrary = null
    throw failure
  })
  return pendingLibrary
}

function getLoadedMapLibrary(): MapLibrary | null {
  const googleMaps = (window as MapWindow).google?.maps
  // The `maps` object can exist without its classes, so the presence of `Map` decides whether the
  // library counts as loaded.
  return googleMaps?.Map ? (googleMaps as MapLibrary) : null
}

const loadMapScript = (apiKey: string) =>
  new Promise<MapLibrary>((resolve, reject) => {
    const mapWindow = window as MapWindow
    const script = document.createElement('script')
    const failMapLoading = (reason: string) => {
      clearTimeout(timer)
      script.remove()
      reject(new Error(`${reason} You can still search by address.`))
    }
    const timer = setTimeout(() => failMapLoading('The map took too long to load.'), TIMEOUT_MS)
    // Called from outside this module once the library is ready. It removes itself from `window`
    // first, and then checks that the library is really there before resolving.
    mapWindow.qvNearbyMapsReady = () => {
      clearTimeout(timer)
      delete mapWindow.qvNearbyMapsReady
      const library = getLoadedMapLibrary()
      if (library) resolve(library)
      else failMapLoading('The map could not load.')
    }
    script.async = true
    script.src = getMapScriptUrl(apiKey)
    script.addEventListener('error', () => failMapLoading('The map could not load.'))
    document.head.append(script)
  })

const METERS_PER_MILE = 1609.344
const MILES_PER_DEGREE_LATITUDE = 69
const MILES_PER_DEGREE_LONGITUDE = 69.172

export const milesToMeters = (miles: number): number => miles * METERS_PER_MILE

/**
 * Returns the radius in miles of the largest circle that is completely visible on the map. `corner`
 * is a corner of the map.
 */
export function getVisibleRadiusInMiles(center: Point, corner: Point): number {
  const height = Math.abs(corner.lat - center.lat) * MILES_PER_DEGREE_LATITUDE
  // Degrees of longitude get shorter towards the poles: the factor is 1 at the equator and 0.5 at
  // latitude 60. There, a corner 0.1 degrees north and east of the center gives a height of 6.9
  // miles and a width of about 3.46, so the result is 3.5.
  const narrowing = Math.cos((center.lat * Math.PI) / 180)
  const width = Math.abs(corner.lng - center.lng) * MILES_PER_DEGREE_LONGITUDE * narrowing
  // The smaller side is limited to the range from 0.1 to 25 that the distance field accepts, then
  // rounded to one decimal. A map of a whole country therefore gives 25.
  return Math.round(Math.min(25, Math.max(0.1, Math.min(height, width))) * 10) / 10
}

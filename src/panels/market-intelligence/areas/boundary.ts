import { list, number, object, text } from '../../../lib/read.ts'

type Point = [longitude: number, latitude: number]

const readPoint = (value: unknown): Point | undefined => {
  const [longitude, latitude] = list(number)(value)
  return longitude === undefined || latitude === undefined ? undefined : [longitude, latitude]
}

const readMapBounds = (value: unknown): Boundary['bounds'] | undefined => {
  const [west, south, east, north] = list(number)(value)
  return west === undefined || south === undefined || east === undefined || north === undefined
    ? undefined
    : [west, south, east, north]
}

/** Reads the outline of a ZIP area. */
export const readBoundary = object({
  bounds: readMapBounds,
  rings: list(list(readPoint)),
  source: text,
  limits: text,
})

export interface Boundary {
  bounds: [west: number, south: number, east: number, north: number]
  rings: Point[][]
  source?: string
  limits?: string
}

export const MAP_WIDTH = 600
export const MAP_HEIGHT = 320
/** Minimum space around the area, left and right together. */
const HORIZONTAL_MARGIN = 60
/** Minimum space around the area, above and below together. */
const VERTICAL_MARGIN = 55
export const TILE_SIZE = 256
export const MIN_ZOOM = 1
export const MAX_ZOOM = 18
/** Small areas aren't enlarged further at first, so that the map also shows their surroundings. */
const MAX_INITIAL_ZOOM = 15

/** Converts coordinates to pixels on a square map of the whole world. */
export function toWorldPixel(longitude: number, latitude: number, zoom: number): [number, number] {
  const size = TILE_SIZE * 2 ** zoom
  const sine = Math.sin((latitude * Math.PI) / 180)
  return [
    ((longitude + 180) / 360) * size,
    (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * size,
  ]
}

/** Returns the highest zoom level at which the map shows the whole area with a margin. */
export function getZoomToFitBoundary({ bounds: [west, south, east, north] }: Boundary): number {
  for (let zoom = MAX_INITIAL_ZOOM; zoom > MIN_ZOOM; zoom--) {
    const [left, top] = toWorldPixel(west, north, zoom)
    const [right, bottom] = toWorldPixel(east, south, zoom)
    const isWidthFitting = right - left < MAP_WIDTH - HORIZONTAL_MARGIN
    const isHeightFitting = bottom - top < MAP_HEIGHT - VERTICAL_MARGIN
    if (isWidthFitting && isHeightFitting) return zoom
  }
  return MIN_ZOOM
}

export interface MapView {
  tiles: { column: number; row: number; x: number; y: number }[]
  path: string
}

/**
 * Returns the map tiles around an area and the area's outline as an SVG path. The area is in the
 * center.
 */
export function getMapView({ bounds, rings }: Boundary, zoom: number): MapView {
  const [west, south, east, north] = bounds
  const [x1, y1] = toWorldPixel(west, north, zoom)
  const [x2, y2] = toWorldPixel(east, south, zoom)
  const mapLeft = (x1 + x2) / 2 - MAP_WIDTH / 2
  const mapTop = (y1 + y2) / 2 - MAP_HEIGHT / 2
  const lastTile = 2 ** zoom - 1
  const columns = getTileIndexesInRange(mapLeft, MAP_WIDTH, lastTile)
  const tiles = getTileIndexesInRange(mapTop, MAP_HEIGHT, lastTile).flatMap((row) =>
    columns.map((column) => ({
      column,
      row,
      x: column * TILE_SIZE - mapLeft,
      y: row * TILE_SIZE - mapTop,
    })),
  )
  const path = rings
    .map((ring) => {
      const points = ring.map(([longitude, latitude]) => {
        const [x, y] = toWorldPixel(longitude, latitude, zoom)
        return `${(x - mapLeft).toFixed(2)} ${(y - mapTop).toFixed(2)}`
      })
      return `M${points.join(' L')} Z`
    })
    .join(' ')
  return { tiles, path }
}

/**
 * Returns the indexes of the tiles that cover a range of pixels, except those beyond the edge of
 * the world.
 */
function getTileIndexesInRange(from: number, length: number, lastTileIndex: number): number[] {
  const first = Math.max(0, Math.floor(from / TILE_SIZE))
  const end = Math.min(lastTileIndex, Math.floor((from + length) / TILE_SIZE))
  return Array.from({ length: Math.max(0, end - first + 1) }, (_, index) => first + index)
}

/*
 * Checks the map arithmetic of ZIP areas and the splitting of typed locations, with areas centered
 * on 0, 0 so that the expected pixels can be worked out by hand.
 */
import { expect, test } from 'vitest'
import { splitPlaces } from './areas.ts'
import { getZoomToFitBoundary, getMapView, toWorldPixel } from './boundary.ts'

const createBoundary = (size: number) => ({
  bounds: [-size, -size / 2, size, size / 2] as [number, number, number, number],
  rings: [[[0, 0] as [number, number], [size, 0] as [number, number]]],
})

test('boundary map: the coordinates 0, 0 are in the center of the world map', () => {
  expect(toWorldPixel(0, 0, 1).map(Math.round)).toEqual([256, 256])
})

// 0.001 stops at the initial limit of 15. For 10, the 20 degrees of width take 455 pixels at level
// 5, below the 540 available, but 910 at level 6.
test.each([
  [0.001, 15],
  [10, 5],
  [170, 1],
])(
  'a ZIP area that extends %d degrees to each side is displayed at zoom level %d',
  (size, zoom) => {
    expect(getZoomToFitBoundary(createBoundary(size))).toBe(zoom)
  },
)

test('boundary map: the ZIP area is centered, and no tiles beyond the edge of the world are requested', () => {
  const { tiles, path } = getMapView(createBoundary(10), 1)
  // At zoom 1 the world is 512 pixels wide, so 10 degrees are 14.22 pixels.
  expect(path).toBe('M300.00 160.00 L314.22 160.00 Z')
  expect(tiles.map(({ column, row }) => `${column}/${row}`)).toEqual(['0/0', '1/0', '0/1', '1/1'])
})

test('residential search: target locations are separated by semicolons, and empty ones are ignored', () => {
  expect(splitPlaces(' Salem, OR ;; Bend, OR;97138 ; ')).toEqual(['Salem, OR', 'Bend, OR', '97138'])
})

import { expect, test } from 'vitest'
import { placesIn } from './areas.ts'
import { clampZoom, fittingZoom, viewOf, worldPixel } from './boundary.ts'

const around = (size: number) => ({
  bounds: [-size, -size / 2, size, size / 2] as [number, number, number, number],
  rings: [[[0, 0] as [number, number], [size, 0] as [number, number]]],
})

test('the middle of the world lies in the middle of its map', () => {
  expect(worldPixel(0, 0, 1).map(Math.round)).toEqual([256, 256])
})

test.each([
  [0.001, 15],
  [10, 5],
  [170, 1],
])('an area of %d degrees to either side is seen at zoom %d', (size, zoom) => {
  expect(clampZoom(fittingZoom(around(size)))).toBe(zoom)
})

test('the area lies in the middle, and no tile beyond the edge of the world is asked for', () => {
  const { tiles, path } = viewOf(around(10), 1)
  expect(path).toBe('M300.00 160.00 L314.22 160.00 Z')
  expect(tiles.map(({ column, row }) => `${column}/${row}`)).toEqual(['0/0', '1/0', '0/1', '1/1'])
})

test('places are parted by semicolons, and empty ones are none', () => {
  expect(placesIn(' Salem, OR ;; Bend, OR;97138 ; ')).toEqual(['Salem, OR', 'Bend, OR', '97138'])
})

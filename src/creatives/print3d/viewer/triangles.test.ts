/*
 * Checks the conversion of STL files and face lists into render buffers, using small binary files
 * built in memory. The tests cover the exact scaled numbers, a model without any extent, and input
 * that must be rejected.
 */
import { expect, test } from 'vitest'
import { getTriangleEdges, createTrianglesFromFaces, parseStl } from './triangles.ts'

/** Creates a binary STL file, with one triangle for every nine numbers. */
function createStl(corners: readonly number[], { count = corners.length / 9, extra = 0 } = {}) {
  // One triangle gives 84 + 50 = 134 bytes. `count` and `extra` can make the header or the length
  // disagree with the content.
  const view = new DataView(new ArrayBuffer(84 + (50 * corners.length) / 9 + extra))
  view.setUint32(80, count, true)
  corners.forEach((value, place) => {
    // Number 13 belongs to triangle 1, place 4, and is written at byte 84 + 50 + 12 + 16 = 162.
    // The 12 skipped bytes are the stored normal, which stays zero.
    const [triangle, at] = [Math.floor(place / 9), place % 9]
    view.setFloat32(84 + 50 * triangle + 12 + 4 * at, value, true)
  })
  return view.buffer
}

/**
 * The bounds are 10–40, 10–25 and 5–5, so the centre is (25, 17.5, 5) and the scale is 1.5 / 30 =
 * 0.05. The first corner becomes (-0.75, -0.375, 0).
 */
const TRIANGLE = [10, 10, 5, 40, 10, 5, 10, 25, 5]

test('a 3D model is centered and scaled for the viewer, and its normals are calculated from its corners', () => {
  const drawn = parseStl(createStl(TRIANGLE))
  expect([...drawn.slice(0, 6)]).toEqual([-0.75, -0.375, 0, 0, 0, 1])
  expect([...drawn.slice(6, 12)]).toEqual([0.75, -0.375, 0, 0, 0, 1])
  const same = createTrianglesFromFaces({
    vertices: [
      [10, 10, 5],
      [40, 10, 5],
      [10, 25, 5],
    ],
    faces: [[0, 1, 2]],
  })
  expect(same).toEqual(drawn)
  // The last line runs from the third corner back to the first, so the buffer ends with the first
  // corner.
  expect([...getTriangleEdges(drawn).slice(-6)]).toEqual([...drawn.slice(0, 6)])
})

test('a 3D model whose corners are all at the same point doesn’t cause an error', () => {
  expect(parseStl(createStl(Array<number>(9).fill(3))).every((value) => value === 0)).toBe(true)
})

test.each([
  ['one byte too many', () => parseStl(createStl(TRIANGLE, { extra: 1 }))],
  ['no triangle', () => parseStl(createStl([]))],
  ['a wrong number of triangles', () => parseStl(createStl(TRIANGLE, { count: 4_000_000_000 }))],
  ['a text file', () => parseStl(new TextEncoder().encode('solid part').buffer)],
  ['a corner without a valid position', () => parseStl(createStl([NaN, ...TRIANGLE.slice(1)]))],
  [
    'a face with a missing corner',
    () => createTrianglesFromFaces({ vertices: [[0, 0, 0]], faces: [[0, 1, 2]] }),
  ],
])('an invalid 3D model is rejected: %s', (_what, read) => {
  expect(read).toThrow()
})

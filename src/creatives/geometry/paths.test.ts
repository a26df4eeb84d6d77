/*
 * Checks how drawn points become paths whose coordinates are relative to their box, and how those
 * paths are edited afterwards. Expected coordinates are therefore mostly between 0 and 1, while
 * the points passed to the creating functions are in page pixels.
 */
import { expect, test } from 'vitest'
import type { PathPoint, VectorPath } from '../document/records.ts'
import {
  createFreehandPath,
  createPenPath,
  insertPathPoint,
  movePathPoint,
  toRelativeBoxPoint,
  snapLineEndToAngle,
} from './paths.ts'

const LINE = { closed: false, stroke: '#000000', stroke_width: 2 }

// Each row breaks one rule. The points around 1, 1 are at most 0.005 apart, which is below the
// 0.01 that counts as the same position.
test.each<[string, PathPoint[], boolean]>([
  ['one point', [[1, 1]], false],
  [
    'two points for a closed shape',
    [
      [0, 0],
      [9, 9],
    ],
    true,
  ],
  [
    'points at the same position',
    [
      [1, 1],
      [1.005, 1],
      [1, 1],
    ],
    false,
  ],
  ['more than 256 points', Array.from({ length: 257 }, (_none, x): PathPoint => [x, x % 2]), false],
])('creating a path from %s returns null', (_name, points, closed) => {
  expect(createPenPath(points, [], closed)).toBeNull()
})

test('the box of a path includes its curve handles and is at least one pixel high', () => {
  const bend = { in: [-20, 0] as PathPoint, out: [20, 40] as PathPoint }
  const curve = createPenPath(
    [
      [0, 0],
      [100, 0],
    ],
    [bend, null],
    false,
  )!
  expect([curve.x, curve.y, curve.width, curve.height]).toEqual([-20, 0, 120, 40])
  // The box starts at -20 and is 120 wide, so the outgoing handle at 20, 40 becomes 40 / 120 and
  // 40 / 40.
  expect(curve.path.handles).toEqual([{ in: [0, 0], out: [1 / 3, 1] }, null])
  // The middle point lies exactly on the line between the ends, so it is dropped.
  const level = createFreehandPath(
    [
      [0, 5],
      [50, 5],
      [100, 5],
    ],
    false,
  )!
  expect([level.height, level.path.points]).toEqual([
    1,
    [
      [0, 0],
      [1, 0],
    ],
  ])
})

test('a long freehand line is simplified to at most 256 points', () => {
  const longPath = Array.from({ length: 4096 }, (_none, index): PathPoint => [
    index,
    100 * Math.sin(index / 7) + (index % 5),
  ])
  // A tolerance of 0 keeps too many points at first, so the function has to raise it step by step.
  // The lower bound below makes sure that it doesn't remove far more than necessary.
  const { points } = createFreehandPath(longPath, false, undefined, 0)!.path
  expect(points.length).toBeLessThanOrEqual(256)
  expect(points.length).toBeGreaterThan(100)
})

test('inserting a point keeps the shape of the path', () => {
  // The second point has no entry in `handles`, which counts as a corner.
  const bent: VectorPath = {
    ...LINE,
    points: [
      [0, 0],
      [1, 0],
    ],
    handles: [{ in: [0, 0], out: [0, 1] }],
  }
  expect(insertPathPoint(bent, 0)).toMatchObject({
    points: [
      [0, 0],
      [0.5, 0.375],
      [1, 0],
    ],
    handles: [{ out: [0, 0.5] }, { in: [0.25, 0.5], out: [0.75, 0.25] }, { in: [1, 0] }],
  })
  // The last point of an open path has no next one, so the same path is returned.
  expect(insertPathPoint(bent, 1)).toBe(bent)
  const corners: VectorPath = {
    ...LINE,
    closed: true,
    points: [
      [0, 0],
      [1, 0],
      [1, 1],
    ],
  }
  // In a closed path, the last point is followed by the first, so the new one lies between 1, 1
  // and 0, 0.
  expect(insertPathPoint(corners, 2).points.at(-1)).toEqual([0.5, 0.5])
})

test('moving a point also moves its curve handles, and all of them stay in the box', () => {
  const path: VectorPath = {
    ...LINE,
    points: [
      [0.5, 0.5],
      [1, 1],
    ],
    handles: [{ in: [0.25, 0.5], out: [0.75, 0.5] }],
  }
  // The point stops at the edge, so it moves by 0.5, 0.25 and not by 1, 0.25. The handles move by
  // the same distance, and the outgoing one is then limited from 1.25 to 1.
  const moved = movePathPoint(path, 0, [1.5, 0.75])
  expect(moved.points[0]).toEqual([1, 0.75])
  expect(moved.handles).toEqual([{ in: [0.75, 0.75], out: [1, 0.75] }, null])
})

test('toRelativeBoxPoint converts a point to the coordinates of a rotated box, and snapLineEndToAngle makes a slightly sloping line horizontal', () => {
  const box = { x: 0, y: 0, width: 100, height: 100, rotation: 90 }
  // After a clockwise quarter turn, the box's own top left corner appears at the top right of the
  // page area.
  const [across, down] = toRelativeBoxPoint(box, { x: 100, y: 0 })
  expect([across.toFixed(1), Math.abs(down).toFixed(1)]).toEqual(['0.0', '0.0'])
  const end = snapLineEndToAngle({ x: 0, y: 0 }, { x: 100, y: 30 })
  // The slope of about 17 degrees is rounded to 0, but the length of the line, about 104.4, is
  // kept.
  expect([end.x.toFixed(1), end.y]).toEqual(['104.4', 0])
})

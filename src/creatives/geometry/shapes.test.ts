import { expect, test } from 'vitest'
import type { ShapeElement } from '../document/records.ts'
import { convertShape, shapeKind, type ShapeKind } from './shapes.ts'

const createShape = (
  width: number,
  height: number,
  more: Partial<ShapeElement> = {},
): ShapeElement => ({
  ...{ id: 'a', name: '', fill: '#000000', type: 'rect', x: 100, y: 100, width, height },
  ...more,
})

test.each<[ShapeElement, ShapeKind, ShapeKind, object]>([
  [createShape(300, 300), 'square', 'rectangle', { y: 150, width: 300, height: 200, radius: 0 }],
  [
    createShape(300, 200),
    'rectangle',
    'circle',
    { type: 'ellipse', x: 150, width: 200, height: 200 },
  ],
  [
    createShape(300, 200),
    'rectangle',
    'rounded',
    { type: 'rect', width: 300, height: 200, radius: 24 },
  ],
  [createShape(300, 200, { radius: 9 }), 'rounded', 'rounded', { radius: 9 }],
  [
    createShape(200, 200, { type: 'ellipse' }),
    'circle',
    'ellipse',
    { type: 'ellipse', height: 400 / 3 },
  ],
  [
    createShape(300, 200, { type: 'ellipse' }),
    'ellipse',
    'square',
    { type: 'rect', x: 150, width: 200 },
  ],
])('converting a shape keeps its center (case %#)', (object, before, kind, changed) => {
  expect(shapeKind(object)).toBe(before)
  const patch = convertShape(object, kind)
  expect(patch).toMatchObject(changed)
  expect(shapeKind({ ...object, ...patch })).toBe(kind)
  expect(patch.x + patch.width / 2).toBeCloseTo(object.x + object.width / 2)
  expect(patch.y + patch.height / 2).toBeCloseTo(object.y + object.height / 2)
})

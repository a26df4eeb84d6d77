/*
 * Checks dragging, scaling, arranging, rulers and guides with small rectangles whose results can
 * be calculated by hand. The helpers build an object, a page of 1000 by 1000 pixels and the start
 * of a drag, and the tests override only the values that matter to them. Positions are mostly
 * compared as rounded lists of x, y, width and height, while a check with `toBe` demands that an
 * unchanged page or list is returned as the same object.
 */
import { expect, test } from 'vitest'
import { newCreativeDocument } from '../document/pages.ts'
import type { DesignElement, PathElement, TextElement } from '../document/records.ts'
import { distributeElements } from './arrangement.ts'
import { scaleElements } from './scaleElements.ts'
import { elementsBounds, getCenter } from './boxes.ts'
import { applyDragToObjects, type DragKeys, type SelectionDrag } from './applyDragToObjects.ts'
import { rulerTicks, snapToGuides, type RulerUnit } from './guides.ts'

type Facts = Partial<Omit<DesignElement, 'type'>>

/**
 * The facts are spread last, so they replace the defaults. Without them, the rectangle covers 0 to
 * 100 across and 0 to 50 down.
 */
const createRect = (id: string, facts: Facts = {}): DesignElement => ({
  ...{ id, type: 'rect', name: id, x: 0, y: 0, width: 100, height: 50, fill: '#000000' },
  ...facts,
})

const createPage = (
  elements: DesignElement[],
  guides: [axis: 'x' | 'y', position: number][] = [],
) => ({
  ...newCreativeDocument(),
  width: 1000,
  height: 1000,
  elements,
  editor: {
    guides: guides.map(([axis, position]) => ({ id: `${axis}${position}`, axis, position })),
  },
})

/**
 * The drag starts at 0, 0, so the pointer's target is also the distance that it moved. A page
 * given in `facts` replaces the one built from `elements`, but the dragged objects stay the same.
 */
const createDrag = (
  elements: DesignElement[],
  facts: Partial<SelectionDrag> = {},
): SelectionDrag => ({
  ...{ page: createPage(elements), objects: elements, mode: 'move', from: { x: 0, y: 0 } },
  ...{ scale: 1, snapsToObjects: false, ...facts },
})

const getPositions = (objects: readonly DesignElement[]) =>
  objects.map(({ x, y, width, height }) => [x, y, width, height].map((side) => Math.round(side)))

/**
 * Its right edge is at 400, four pixels before the guide at 404 and so within the snapping
 * distance of six.
 */
const firstRect = createRect('a', { x: 300, y: 300 })
const createGuidedDrag = (mode: SelectionDrag['mode']) => ({
  mode,
  page: createPage([firstRect], [['x', 404]]),
})

test.each<[string, Partial<SelectionDrag>, [number, number], DragKeys, number[]]>([
  ['moves', {}, [10, 20], {}, [310, 320, 100, 50]],
  ['stays within the allowed positions', {}, [9999, -9999], {}, [8192, -4096, 100, 50]],
  [
    'snaps its center to the center of the page',
    { snapsToObjects: true },
    [145, 100],
    {},
    [450, 400, 100, 50],
  ],
  [
    'doesn’t snap with Alt',
    { snapsToObjects: true },
    [145, 100],
    { alt: true },
    [445, 400, 100, 50],
  ],
  [
    'only snaps within six screen pixels',
    { snapsToObjects: true, scale: 2 },
    [145, 0],
    {},
    [445, 300, 100, 50],
  ],
  ['snaps an edge to a guide', createGuidedDrag('move'), [0, 0], {}, [304, 300, 100, 50]],
  ['snaps a corner to a guide', createGuidedDrag('se'), [0, 10], {}, [300, 300, 104, 60]],
  [
    'doesn’t snap a corner while Shift keeps the proportions',
    createGuidedDrag('se'),
    [0, 0],
    { shift: true },
    [300, 300, 100, 50],
  ],
  ['grows from a corner', { mode: 'nw' }, [-10, -20], {}, [290, 280, 110, 70]],
  ['can’t be resized below one pixel', { mode: 'se' }, [-500, -500], {}, [300, 300, 1, 1]],
  ['keeps its proportions', { mode: 'se' }, [50, 10], { shift: true }, [300, 300, 150, 75]],
])('a dragged object %s', (_name, facts, [x, y], keys, expected) => {
  expect(getPositions(applyDragToObjects(createDrag([firstRect], facts), { x, y }, keys))).toEqual([
    expected,
  ])
})

test('resizing a rotated object keeps the opposite corner in place', () => {
  const turned = createRect('a', { x: 300, y: 300, rotation: 90 })
  const [grown] = applyDragToObjects(createDrag([turned], { mode: 'se' }), { x: -30, y: 40 })
  // The object is rotated by 90 degrees, so its top left corner appears at the top right.
  const before = elementsBounds([turned])
  const after = elementsBounds([grown!])
  // Along the sides of the turned object, the movement of -30, 40 on the page becomes 40, 30, so
  // 100 by 50 grows to 140 by 80.
  expect(getPositions([grown!])[0]!.slice(2)).toEqual([140, 80])
  expect([after.x + after.width, after.y]).toEqual([before.x + before.width, before.y])
})

// With Shift, 20 degrees are rounded to the nearest multiple of 15. Without it, 170 + 30 = 200
// degrees is stored as -160, because angles are kept between -180 and 180.
test.each([
  ['in steps with Shift', 0, 20, true, 15],
  ['by more than 180 degrees', 170, 30, false, -160],
])('an object rotates %s', (_name, rotation, degrees, shift, expected) => {
  const object = createRect('a', { x: 300, y: 300, rotation })
  const middle = getCenter(object)
  const angle = (degrees * Math.PI) / 180
  // Both pointer positions are 100 pixels from the center, and the first is directly to its right,
  // so the angle between them is exactly `degrees`.
  const to = { x: middle.x + 100 * Math.cos(angle), y: middle.y + 100 * Math.sin(angle) }
  const from = { x: middle.x + 100, y: middle.y }
  const [turned] = applyDragToObjects(createDrag([object], { mode: 'rotate', from }), to, { shift })
  expect(turned!.rotation).toBeCloseTo(expected)
  // A single object turns around its own center, so its unrotated box must not move.
  expect(getPositions([turned!])).toEqual(getPositions([object]))
})

test('resizing several objects scales their text and borders, up to the limits of a design', () => {
  const text: TextElement = { ...createRect('t'), type: 'text', text: 'Dry', font_size: 300 }
  const other = createRect('b', {
    x: 100,
    y: 50,
    border: { color: '#000000', width: 2, dash: 0, gap: 0 },
  })
  // Both objects together cover 200 by 100 pixels. Moving the corner by 20, 10 gives the factor 1
  // + (20 × 200 + 10 × 100) / (200² + 100²) = 1.1.
  const scaleBy = (x: number, y: number) =>
    applyDragToObjects(createDrag([text, other], { mode: 'se' }), { x, y }) as [
      TextElement,
      DesignElement,
    ]
  expect(getPositions(scaleBy(20, 10))).toEqual([
    [0, 0, 110, 55],
    [110, 55, 110, 55],
  ])
  expect(scaleBy(20, 10)[1].border?.width).toBeCloseTo(2.2)
  // This movement asks for a factor of 2, which would make the font size 600, but it ends at 400.
  expect(scaleBy(200, 100)[0].font_size).toBeCloseTo(400)
  // One locked object is enough to keep the whole group unscaled.
  const locked = [text, { ...other, locked: true }]
  expect(scaleElements(locked, { x: 0, y: 0 }, 2)).toBe(locked)
})

test('a thin line keeps its shape when it is scaled down, and its box never gets smaller than one pixel', () => {
  const path = { closed: false, stroke: '#000000', stroke_width: 10 }
  const line: PathElement = {
    ...createRect('l', { height: 2 }),
    type: 'path',
    path: {
      ...path,
      points: [
        [0, 0],
        [1, 1],
      ],
    },
  }
  const [small] = scaleElements([line], { x: 0, y: 0 }, 0.1) as [PathElement]
  expect([small.width, small.height, small.path.stroke_width]).toEqual([10, 1, 1])
  // The height would be 0.2, but the box is kept at 1. The end of the line must still be at 0.2 on
  // the page, so its relative position has to make up for the taller box.
  expect(small.path.points[1]![1] * small.height + small.y).toBeCloseTo(0.2)
})

// The three objects span 0 to 400 and take up 300 of it, so distributing them leaves two gaps of
// 50 and puts them at 0, 150 and 300.
test.each([
  ['left', [0, 0, 0]],
  ['right', [300, 300, 300]],
  ['horizontal', [0, 150, 300]],
] as const)(
  'arranging three objects with the mode “%s” doesn’t move a protected object',
  (mode, expected) => {
    const row = [
      createRect('a'),
      createRect('b', { x: 300 }),
      createRect('c', { x: 120, width: 100 }),
    ]
    // The locked object is among the ids on purpose. If it counted, the selection would reach to
    // 1000 and all expected positions except those for “left” would change.
    const ids = ['a', 'b', 'c', 'x']
    const free = createPage([...row, createRect('x', { x: 900, locked: true })])
    const arranged = distributeElements(free, ids, mode).elements.map(({ x }) => x)
    // Sorted because `c` comes after `b` on the page but lies to the left of it.
    expect(arranged.slice(0, 3).toSorted((x, y) => x - y)).toEqual(expected)
    expect(arranged[3]).toBe(900)
  },
)

test('distributing two objects or aligning a single one changes nothing', () => {
  const pair = createPage([createRect('a'), createRect('b', { x: 300 })])
  expect(distributeElements(pair, ['a', 'b'], 'horizontal')).toBe(pair)
  expect(distributeElements(pair, ['a'], 'left')).toBe(pair)
})

// Labels need at least 70 screen pixels, and steps are 1, 2 or 5 times a power of ten. At a scale
// of 0.25, that is 280 page pixels, so the step becomes 500.
test.each<[number, RulerUnit, string[]]>([
  [1, 'px', ['0', '100', '200']],
  [0.25, 'px', ['0', '500', '1000']],
  [1, 'in', ['0', '1', '2']],
  [1, 'cm', ['0', '2', '4']],
  [0.25, 'mm', ['0', '100', '200']],
])('at a scale of %d, a ruler in %s has round numbers', (scale, unit, labels) => {
  expect(
    rulerTicks(4000, scale, unit)
      .slice(0, 3)
      .map(({ label }) => label),
  ).toEqual(labels)
})

test('a point snaps to a guide that is less than six pixels away, if snapping is on', () => {
  const guided = createPage([], [['x', 100]])
  // The distance must be below the threshold: 5.9 snaps, but exactly 6 in the next check doesn't.
  // There is no guide for y, so it stays 7.
  expect(snapToGuides({ x: 94.1, y: 7 }, guided, 6)).toEqual({ x: 100, y: 7 })
  expect(snapToGuides({ x: 94, y: 7 }, guided, 6)).toEqual({ x: 94, y: 7 })
  const free = { ...guided, editor: { ...guided.editor, snap: false } }
  expect(snapToGuides({ x: 99, y: 7 }, free, 6)).toEqual({ x: 99, y: 7 })
})

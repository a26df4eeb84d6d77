import { expect, test } from 'vitest'
import { componentLabel, componentLabelForPlanType } from './componentLabels.ts'
import { formatPlanDate } from './dates.ts'
import { getIdOrderAfterDrop } from './entryOrder.ts'
import { planTypeLabel } from './kinds.ts'
import { nearestLogAncestorId, sumLogValuesByUnit } from './logs.ts'
import {
  changeNodeInTree,
  countNodeContents,
  planLevelChildren,
  getPlanEntryText,
} from './nodes.ts'
import { readPlanEntries } from './entryRecords.ts'
import type { PlanNode } from './treeRecords.ts'
import { nextPlannerPosition } from './positionKeys.ts'

const createTree = (tree: object[]): PlanNode[] =>
  readPlanEntries({ items: [], product_view: { tree } }).view?.tree ?? []

test.each([
  ['the first position on an empty level', [], undefined, 'a000001', []],
  ['after the highest position', ['a000001', 'a000007', 'a000042'], undefined, 'a000043', []],
  ['ignores the entry that is being moved', ['a000001', 'a000009'], 'n2', 'a000002', []],
  [
    'renumbers the others if one has a different format',
    ['a000001', 'a2'],
    undefined,
    'a000003',
    ['a000001', 'a000002'],
  ],
  [
    'renumbers the others if no higher position is left',
    ['a999999'],
    undefined,
    'a000002',
    ['a000001'],
  ],
])(
  'the position of an entry that is appended to a level of a plan: %s',
  (_, keys, excluded, position, renumbered) => {
    const level = createTree(keys.map((key, index) => ({ id: `n${index + 1}`, position: key })))
    const next = nextPlannerPosition(level, excluded)
    expect(next.position).toBe(position)
    expect(next.renumbered.map((node) => node.position)).toEqual(renumbered)
  },
)

const createReading = (mode: string, value: unknown, unit = 'kg') => ({
  id: `${mode} ${String(value)}`,
  fields: { log: { mode, value, unit } },
})

test.each([
  [[createReading('add', '5'), createReading('subtract', '2')], { kg: 3 }],
  [[createReading('add', 0.1), createReading('add', '0.2')], { kg: 0.3 }],
  [
    [
      createReading('add', '-4'),
      createReading('add', 'abc'),
      createReading('add', ''),
      createReading('measurement', 9),
    ],
    {},
  ],
  [[createReading('add', '1', ' kg '), createReading('add', '2', '')], { kg: 1, '': 2 }],
])('the amounts of a log are added up by unit: %j', (entries, totals) => {
  expect(Object.fromEntries(sumLogValuesByUnit(createTree(entries)))).toEqual(totals)
})

const TREE = createTree([
  {
    id: 'yard',
    kind: 'section',
    children: [
      { id: 'racks', parent_id: 'yard', components: [{}, {}, {}] },
      {
        id: 'hours',
        parent_id: 'yard',
        entry_type: 'log',
        children: [
          {
            id: 'week',
            parent_id: 'hours',
            kind: 'section',
            children: [{ id: 'monday', parent_id: 'week', entry_type: 'log_entry' }],
          },
        ],
      },
    ],
  },
])
const findNode = (id: string) => {
  const found = [TREE, 'yard', 'hours', 'week']
    .flatMap((parent) => planLevelChildren(TREE, typeof parent === 'string' ? parent : null))
    .find((node) => node.id === id)
  if (!found) throw new Error(`There is no ${id}.`)
  return found
}

test('entries of a plan are found and counted at any depth', () => {
  expect(countNodeContents(findNode('yard'))).toEqual({
    descendants: 4,
    components: 3,
    supplies: 0,
  })
  expect(planLevelChildren(TREE, 'gone')).toEqual([])
  expect(nearestLogAncestorId(TREE, findNode('monday'))).toBe('hours')
  expect(nearestLogAncestorId(TREE, findNode('racks'))).toBe('yard')
})

test.each([
  [{ kind: 'note' }, 'Body'],
  [{ entry_type: 'log' }, 'Body'],
  [{ entry_type: 'task' }, 'Notes'],
  [{ entry_type: 'log', body: '' }, 'Notes'],
])('the card of an entry with %j shows the same text as its editor', (node, words) => {
  const [entry] = createTree([{ id: 'n', body: 'Body', fields: { notes: 'Notes' }, ...node }])
  expect(entry && getPlanEntryText(entry)).toBe(words)
})

test('changing an entry of a plan keeps the objects of all unaffected entries, so that their cards don’t re-render', () => {
  const [yard] = changeNodeInTree(TREE, 'monday', { status: 'completed' })
  expect(yard?.children[0]).toBe(findNode('racks'))
  expect(yard?.children[1]).not.toBe(findNode('hours'))
  expect(changeNodeInTree(TREE, 'gone', {})[0]).toBe(TREE[0])
})

test.each([
  ['a', 'c', ['b', 'c', 'a']],
  ['c', 'a', ['c', 'a', 'b']],
  ['a', 'a', null],
  ['a', 'gone', null],
])('dragging the plan entry %s onto %s results in the order %j', (id, over, ids) => {
  expect(getIdOrderAfterDrop(['a', 'b', 'c'], id, over)).toEqual(ids)
})

test.each([
  ['2026-03-08', 'Mar 8, 2026'],
  ['soon', 'soon'],
  ['', ''],
])('the plan date %j is displayed as %j', (date, words) => {
  expect(formatPlanDate(date)).toBe(words)
})

test('plan types and components have readable names', () => {
  expect(['', 'meal_log', 'home_repair'].map(planTypeLabel)).toEqual([
    'Generic',
    'Meal Log / Tracking',
    'Home Repair',
  ])
  expect(componentLabelForPlanType('MEAL_PLAN', true)).toBe('Recipes')
  const booked = { role: 'meal', components: [{ type: '' }, { type: 'Booking' }] }
  const meals = { plan_type: 'meal_plan', structure_mode: 'canonical_v2' }
  expect(componentLabel(meals, booked)).toBe('Booking')
  expect(componentLabel({ ...meals, structure_mode: 'legacy' }, booked)).toBe('Recipe')
})

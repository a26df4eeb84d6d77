import { expect, test } from 'vitest'
import { canBeParent, menuDepth, menuOrder, menuPath, type MenuLink } from './menu.ts'

const link = (id: number, parent_id: number | null, sort_order: number): MenuLink => ({
  id,
  label: `Link ${id}`,
  title: '',
  parent_id,
  sort_order,
})

/**
 * 1 and 2 are at the top level, 3 and 4 below 1, 5 below 3. The parent of 6 is missing. 7 and 8 are
 * each other's parent.
 */
const links = [
  link(6, 99, 0),
  link(7, 8, 0),
  link(8, 7, 0),
  link(2, 0, 1),
  link(5, 3, 0),
  link(4, 1, 2),
  link(1, null, 1),
  link(3, 1, 1),
]
const find = (id: number) => links.find((each) => each.id === id)!

test('menu links are listed as visitors see them, each exactly once', () => {
  expect(menuOrder(links).map(({ id }) => id)).toEqual([1, 3, 5, 4, 2, 6, 7, 8])
})

test.each([
  [1, 0, 'Link 1'],
  [5, 2, 'Link 1 / Link 3 / Link 5'],
  [6, 1, 'Link 6'],
  [7, 1, 'Link 8 / Link 7'],
])('menu link %i is %i levels deep, and its path is %s', (id, depth, path) => {
  expect(menuDepth(links, find(id))).toBe(depth)
  expect(menuPath(links, find(id))).toBe(path)
})

test('a menu link can’t be moved below itself', () => {
  const parentsOf = (id: number) =>
    links.filter((other) => canBeParent(links, find(id), other)).map((other) => other.id)
  expect(parentsOf(1)).toEqual([6, 7, 8, 2])
  expect(parentsOf(4)).toEqual([6, 7, 8, 2, 5, 1, 3])
})

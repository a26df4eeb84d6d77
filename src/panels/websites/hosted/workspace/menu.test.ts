/*
 * Checks the menu helpers against one small menu that includes a missing parent and a loop, so
 * they must cope with both and still finish.
 */
import { expect, test } from 'vitest'
import { canBeParent, menuDepth, menuOrder, menuPath, type MenuLink } from './menu.ts'

const buildLink = (id: number, parent_id: number | null, sort_order: number): MenuLink => ({
  id,
  label: `Link ${id}`,
  title: '',
  parent_id,
  sort_order,
})

/**
 * Links 1 and 2 are at the top level, 3 and 4 below 1, and 5 below 3. The parent of 6 is missing. 7
 * and 8 are each other's parent.
 */
const links = [
  buildLink(6, 99, 0),
  buildLink(7, 8, 0),
  buildLink(8, 7, 0),
  buildLink(2, 0, 1),
  buildLink(5, 3, 0),
  buildLink(4, 1, 2),
  buildLink(1, null, 1),
  buildLink(3, 1, 1),
]
const findLink = (id: number) => links.find((each) => each.id === id)!

test('the links of a website’s menu are listed in the order that visitors see, each exactly once', () => {
  // Links 1 and 2 share position 1, and 1 comes first although 2 is earlier in the array. Links
  // that can't be reached from the top level follow at the end.
  expect(menuOrder(links).map(({ id }) => id)).toEqual([1, 3, 5, 4, 2, 6, 7, 8])
})

// The missing parent of 6 counts as a level but adds nothing to the path. For 7, the walk stops
// before it meets 7 again.
test.each([
  [1, 0, 'Link 1'],
  [5, 2, 'Link 1 / Link 3 / Link 5'],
  [6, 1, 'Link 6'],
  [7, 1, 'Link 8 / Link 7'],
])('in a website’s menu, link %i is %i levels deep, and its path is %s', (id, depth, path) => {
  expect(menuDepth(links, findLink(id))).toBe(depth)
  expect(menuPath(links, findLink(id))).toBe(path)
})

test('a link in a website’s menu can’t be moved below itself or its own sublinks', () => {
  const getPossibleParentIds = (id: number) =>
    links.filter((other) => canBeParent(links, findLink(id), other)).map((other) => other.id)
  expect(getPossibleParentIds(1)).toEqual([6, 7, 8, 2])
  // Just 4 itself is left out, so its current parent 1 remains a choice.
  expect(getPossibleParentIds(4)).toEqual([6, 7, 8, 2, 5, 1, 3])
})

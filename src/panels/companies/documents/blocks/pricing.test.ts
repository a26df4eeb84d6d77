import { expect, test } from 'vitest'
import type { LineItem } from '../records.ts'
import { replaceItem } from './pricing.ts'

const createItems = (...names: string[]) =>
  names.map((name, qty): LineItem => ({ name, qty, unit: '', price: 1 }))

test.each([
  [
    'the item at its old position if nothing has changed',
    ['Slate', 'Nails'],
    1,
    ['Slate', 'Nails'],
    1,
  ],
  [
    'the same item, one line higher, if the line above was removed',
    ['Slate', 'Nails'],
    1,
    ['Nails'],
    0,
  ],
  [
    'the second of two items with the same name',
    ['Slate', 'Nails', 'Nails'],
    2,
    ['Nails', 'Nails'],
    1,
  ],
  ['nothing if the colleague has already removed the item', ['Slate', 'Nails'], 0, ['Nails'], null],
])(
  'removing a line item after a colleague has edited the list removes %s',
  (_where, seen, place, latestNames, removedIndex) => {
    const items = createItems(...latestNames)
    const removed = replaceItem(items, createItems(...seen), place, () => [])
    expect(removed).toEqual(items.filter((_, index) => index !== removedIndex))
  },
)

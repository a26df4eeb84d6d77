import { expect, test } from 'vitest'
import type { LineItem } from '../records.ts'
import { changeLine } from './pricing.ts'

const createItems = (...names: string[]) =>
  names.map((name, qty): LineItem => ({ name, qty, unit: '', price: 1 }))

test.each([
  ['it is still at its index', ['Slate', 'Nails'], 1, ['Slate', 'Nails'], 1],
  ['the line above was removed', ['Slate', 'Nails'], 1, ['Nails'], 0],
  [
    'it is the second of two with the same name',
    ['Slate', 'Nails', 'Nails'],
    2,
    ['Nails', 'Nails'],
    1,
  ],
  ['it was removed, so nothing changes', ['Slate', 'Nails'], 0, ['Nails'], null],
])(
  'changing a line item after a colleague has edited the list: %s',
  (_where, seen, place, latestNames, removedIndex) => {
    const items = createItems(...latestNames)
    const removed = changeLine(createItems(...seen), place, () => [])(items)
    expect(removed).toEqual(items.filter((_, index) => index !== removedIndex))
  },
)

import { expect, test } from 'vitest'
import type { LineItem } from '../records.ts'
import { changeLine } from './pricing.ts'

const createItems = (...names: string[]) =>
  names.map((name, qty): LineItem => ({ name, qty, unit: '', price: 1 }))

test.each([
  ['where it was', ['Slate', 'Nails'], 1, ['Slate', 'Nails'], 1],
  ['one higher, once the line above is gone', ['Slate', 'Nails'], 1, ['Nails'], 0],
  ['the second of two of one name', ['Slate', 'Nails', 'Nails'], 2, ['Nails', 'Nails'], 1],
  ['nowhere, once it is gone', ['Slate', 'Nails'], 0, ['Nails'], null],
])(
  'changing a line item after a colleague has edited the list: %s',
  (_where, seen, place, latestNames, removedIndex) => {
    const items = createItems(...latestNames)
    const removed = changeLine(createItems(...seen), place, () => [])(items)
    expect(removed).toEqual(items.filter((_, index) => index !== removedIndex))
  },
)

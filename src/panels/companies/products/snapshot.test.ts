import { expect, test } from 'vitest'
import { readProduct, type CompanyProduct } from '../company.ts'
import { readPage, loadAllProductPages, type SnapshotPage } from './snapshot.ts'
import { findIdenticalCopyIds } from './duplicates.ts'

const buildProduct = (id: number, facts: Partial<CompanyProduct> = {}) =>
  readProduct({ id, name: 'Ridge vent', price: 5, unit: 'piece', ...facts })!

const stats = { total: 3, active: 3, csv_imported: 0 }
const buildPage = (id: number, revision: string, next_cursor = 0) =>
  readPage({
    revision,
    stats,
    products: [buildProduct(id)],
    next_cursor,
  })!

test('refreshing products loads all pages of the price book', async () => {
  const pages: Record<number, SnapshotPage> = {
    0: buildPage(1, 'a', 1),
    1: buildPage(2, 'a', 2),
    2: buildPage(3, 'a'),
  }
  const snapshot = await loadAllProductPages(async (after) => pages[after] as SnapshotPage)
  expect(snapshot?.products.map(({ id }) => id)).toEqual([1, 2, 3])
})

test('refreshing products loads nothing if the price book hasn’t changed', async () => {
  expect(await loadAllProductPages(async () => readPage({ unchanged: true }))).toBeNull()
})

test('refreshing products fails if the price book changes between two pages', async () => {
  const pages: Record<number, SnapshotPage> = { 0: buildPage(1, 'a', 1), 1: buildPage(2, 'b') }
  await expect(loadAllProductPages(async (after) => pages[after] as SnapshotPage)).rejects.toThrow(
    'Products changed while loading.',
  )
})

test.each([
  [
    'is found even if spacing, capitals and fractions of a cent differ',
    { name: ' ridge  VENT', price: '5.001' },
    [2],
  ],
  ['isn’t identical if its price differs', { price: 6 }, []],
  ['isn’t identical if it has no price', { price: null }, []],
  ['isn’t identical if its unit differs', { unit: 'box' }, []],
])('finding identical products: a copy %s', (_, facts, copies) => {
  expect(
    findIdenticalCopyIds([{ key: 'vent', items: [buildProduct(1), buildProduct(2, facts)] }]),
  ).toEqual(copies)
})

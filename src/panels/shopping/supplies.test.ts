import { expect, test, vi } from 'vitest'
import { parcelTrackingLink, shopLink, storeSearchLink } from './storeLinks.ts'
import {
  amountOf,
  changesOf,
  groupItems,
  listChoices,
  loadShoppingLists,
  searchItems,
  statusOf,
  readShoppingList,
  readSupplyItem,
} from './supplies.ts'

const item = (title: string, more: object = {}) => readSupplyItem({ id: title, title, ...more })!
const list = (name: string) => readShoppingList({ id: name, name })!

test('items stand under their lists, General last, and empty lists of one’s own after it', () => {
  const items = [
    item('Tape'),
    item('Nails', { category: 'Van stock' }),
    item('Milk', { scope: 'personal', category: ' ' }),
    item('Glue', { scope: 'personal', category: 'hobby' }),
    item('Ghost', { scope: 'elsewhere' }),
  ]
  const groups = groupItems(items, { team: [list('VAN STOCK')], personal: [list('Costco')] })
  const names = (scope: 'team' | 'personal') =>
    groups[scope].map(({ name, items: own }) => `${name} ${own.length}`)
  expect(names('team')).toEqual(['Van stock 1', 'General 1'])
  expect(names('personal')).toEqual(['hobby 1', 'General 1', 'Costco 0'])
  expect(groups.team[0]?.list?.name).toBe('VAN STOCK')
})

test('a list takes its place among the empty ones while its last item is on the way out', () => {
  const items = ['Glue', 'Milk'].map((title) => item(title, { scope: 'personal', category: title }))
  const lists = { team: [], personal: ['Costco', 'Glue', 'Milk'].map(list) }
  const { personal } = groupItems(items, lists, ({ title }) => title === 'Glue')
  expect(personal.map(({ name }) => name)).toEqual(['Milk', 'Costco', 'Glue'])
})

test.each([
  [{ has_team_scope: true }, false],
  [{ is_solo: null }, false],
  [{ is_solo: true }, true],
  [undefined, true],
])('with %j the account is one person’s: %s', async (meta, isSolo) => {
  vi.stubGlobal('fetch', async () => Response.json({ categories: [], meta }))
  expect((await loadShoppingLists(new AbortController().signal)).isSolo).toBe(isSolo)
})

test('a search looks at names, vendors, projects and plans, but not at notes', () => {
  const items = [
    item('Toner 206A'),
    item('Paper', { vendor_preference: 'Toner World' }),
    item('Ink', { notes: 'no toner' }),
  ]
  expect(searchItems(items, 'toner').map(({ title }) => title)).toEqual(['Toner 206A', 'Paper'])
})

test.each([
  [1, '', ''],
  [1, 'each', '1 each'],
  [2.5, 'lb', '×2.5 lb'],
  [12, '', '×12'],
])('%s of unit %s reads "%s"', (quantity, unit, text) => {
  expect(amountOf({ quantity, unit })).toBe(text)
})

test('only what was changed is written, and emptied fields become nothing', () => {
  expect(changesOf({ vendor_preference: '', quantity: 1.23456, is_recurring: false })).toEqual({
    vendor_preference: null,
    quantity: 1.235,
    is_recurring: 0,
  })
  expect(changesOf({ title: '' })).toEqual({ title: '' })
})

test('an unknown status reads like a needed item and leads nowhere', () => {
  expect(statusOf('lost')).toEqual({ value: 'needed', label: 'Needed', tone: 'warning' })
  expect(statusOf('approved').next).toBe('ordered')
})

test('General is offered first and once', () => {
  const lists = [list('Costco'), list('General'), { ...list('Van'), default_vendor: 'Northyard' }]
  expect(listChoices(lists, true).map(({ label }) => label)).toEqual([
    'General',
    'Costco',
    'Van (Northyard)',
  ])
})

test.each([
  ['Staples Business Advantage', 'www.staples.com/search?query='],
  ['BESTBUY', 'www.bestbuy.com/site/searchpage.jsp?st='],
  ['walmart.com', 'www.walmart.com/search?q='],
  ['staples or walmart', 'www.staples.com/search?query='],
  ['Costco', 'www.amazon.com/s?k='],
  ['', 'www.amazon.com/s?k='],
])('the vendor %s leads to %s', (vendor, address) => {
  expect(storeSearchLink('Paper & Ink 8.5/11', vendor)).toBe(
    `https://${address}Paper%20%26%20Ink%208.5%2F11`,
  )
})

test('an item’s own address is taken if it is one of the web', () => {
  const bad = { title: 'Ink', search_url: 'javascript:alert(1)', url: 'https://ink.example/206' }
  expect(shopLink(bad)).toBe('https://ink.example/206')
  expect(shopLink({ title: 'Ink', search_url: '' })).toContain('k=Ink')
  expect(parcelTrackingLink('1Z 99')).toMatch(/\/en#nums=1Z%2099$/)
})

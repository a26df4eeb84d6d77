import { expect, test, vi } from 'vitest'
import { toSupplyItemFields } from './itemForms.ts'
import { groupItemsByScopeAndList } from './listGroups.ts'
import { getShoppingListOptions, getSupplyStatusDisplay } from './options.ts'
import { parcelTrackingLink, getProductOrSearchUrl, storeSearchLink } from './storeLinks.ts'
import {
  formatQuantity,
  loadShoppingLists,
  searchItems,
  readShoppingList,
  readSupplyItem,
} from './supplies.ts'

const createItem = (title: string, more: object = {}) =>
  readSupplyItem({ id: title, title, ...more })!
const createList = (name: string) => readShoppingList({ id: name, name })!

test('shopping items are grouped by list, with General after the others and empty personal lists last', () => {
  const items = [
    createItem('Tape'),
    createItem('Nails', { category: 'Van stock' }),
    createItem('Milk', { scope: 'personal', category: ' ' }),
    createItem('Glue', { scope: 'personal', category: 'hobby' }),
    createItem('Ghost', { scope: 'elsewhere' }),
  ]
  const groups = groupItemsByScopeAndList(items, {
    team: [createList('VAN STOCK')],
    personal: [createList('Costco')],
  })
  const names = (scope: 'team' | 'personal') =>
    groups[scope].map(({ name, items: own }) => `${name} ${own.length}`)
  expect(names('team')).toEqual(['Van stock 1', 'General 1'])
  expect(names('personal')).toEqual(['hobby 1', 'General 1', 'Costco 0'])
  expect(groups.team[0]?.list?.name).toBe('VAN STOCK')
})

test('a shopping list moves below the lists with items as soon as its last item is being removed', () => {
  const items = ['Glue', 'Milk'].map((title) =>
    createItem(title, { scope: 'personal', category: title }),
  )
  const lists = { team: [], personal: ['Costco', 'Glue', 'Milk'].map(createList) }
  const { personal } = groupItemsByScopeAndList(items, lists, ({ title }) => title === 'Glue')
  expect(personal.map(({ name }) => name)).toEqual(['Milk', 'Costco', 'Glue'])
})

test.each([
  [{ has_team_scope: true }, false],
  [{ is_solo: null }, false],
  [{ is_solo: true }, true],
  [undefined, true],
])(
  'shopping lists with the metadata %j belong to an account with a single user: %s',
  async (meta, isSolo) => {
    vi.stubGlobal('fetch', async () => Response.json({ categories: [], meta }))
    expect((await loadShoppingLists(new AbortController().signal)).isSolo).toBe(isSolo)
  },
)

test('searching shopping items matches names, vendors, projects and plans, but not notes', () => {
  const items = [
    createItem('Toner 206A'),
    createItem('Paper', { vendor_preference: 'Toner World' }),
    createItem('Ink', { notes: 'no toner' }),
  ]
  expect(searchItems(items, 'toner').map(({ title }) => title)).toEqual(['Toner 206A', 'Paper'])
})

test.each([
  [1, '', ''],
  [1, 'each', '1 each'],
  [2.5, 'lb', '×2.5 lb'],
  [12, '', '×12'],
])('the quantity %s with the unit "%s" is formatted as "%s"', (quantity, unit, text) => {
  expect(formatQuantity({ quantity, unit })).toBe(text)
})

test('saving a shopping item sends only the changed fields, and null for empty ones except the title', () => {
  expect(
    toSupplyItemFields({ vendor_preference: '', quantity: 1.23456, is_recurring: false }),
  ).toEqual({
    vendor_preference: null,
    quantity: 1.235,
    is_recurring: 0,
  })
  expect(toSupplyItemFields({ title: '' })).toEqual({ title: '' })
})

test('an unknown status of a shopping item is displayed as Needed and has no next status', () => {
  expect(getSupplyStatusDisplay('lost')).toEqual({
    value: 'needed',
    label: 'Needed',
    tone: 'warning',
  })
  expect(getSupplyStatusDisplay('approved').next).toBe('ordered')
})

test('in the list selection of a shopping item, “General” comes first and appears only once', () => {
  const lists = [
    createList('Costco'),
    createList('General'),
    { ...createList('Van'), default_vendor: 'Northyard' },
  ]
  expect(getShoppingListOptions(lists, { withVendor: true }).map(({ label }) => label)).toEqual([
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
])('items from the vendor "%s" are searched at %s', (vendor, address) => {
  expect(storeSearchLink('Paper & Ink 8.5/11', vendor)).toBe(
    `https://${address}Paper%20%26%20Ink%208.5%2F11`,
  )
})

test('a shopping item’s own link is only used if it is a web address', () => {
  const bad = { title: 'Ink', search_url: 'javascript:alert(1)', url: 'https://ink.example/206' }
  expect(getProductOrSearchUrl(bad)).toBe('https://ink.example/206')
  expect(getProductOrSearchUrl({ title: 'Ink', search_url: '' })).toContain('k=Ink')
  expect(parcelTrackingLink('1Z 99')).toMatch(/\/en#nums=1Z%2099$/)
})

/*
 * Checks the functions that turn Commerce data into texts, store choices, request bodies and
 * prompts, without rendering components or sending requests. Several tests pass incomplete objects
 * through readDashboard or readAttentionItem first, so they also depend on those readers accepting
 * input with absent fields.
 */
import { expect, test } from 'vitest'
import {
  commerceRecordLine,
  getStoreConnectionRequestBody,
  getStoreConnectionStatusText,
  NO_CONNECTION,
  getAvailableStores,
  readAttentionItem,
  readDashboard,
} from './commerce.ts'
import { getAttentionItemPrompts } from './prompts.ts'

// The rows cover the difference between zero and absent. A stock of 0 and the text "0.00" are
// displayed, but the number 0 and an empty text are passed over as amounts. In the third row,
// quantity is null, so the search goes on to stock_quantity and finds 3.
test.each([
  [{ title: 'Clips', available: 0 }, 'Clips', 'Qty 0'],
  [
    { name: '#31', total_price: '0.00', currency: 'USD', financial_status: 'paid' },
    '#31',
    'paid · 0.00 USD',
  ],
  [{ quantity: null, stock_quantity: 3, amount: 0, total: '' }, 'Order', 'Qty 3'],
  [{ order_number: 1187, gross_amount: 12 }, '1187', '12'],
])('store record %o is displayed as %s with the details %s', (record, title, detail) => {
  expect(commerceRecordLine(record, 'Order')).toEqual({ title, detail })
})

test('Commerce Desk only offers Shopify and WooCommerce, and only if they are enabled for the account', () => {
  // Square is enabled but not offered, and Shopify is offered but not enabled, so each of the two
  // is dropped for a different reason.
  const vendors = [
    { vendor: 'square_commerce', enabled: true },
    { vendor: 'woocommerce', enabled: true },
    { vendor: 'shopify', enabled: false },
  ]
  expect(getAvailableStores(readDashboard({ vendors })).map(({ vendor }) => vendor)).toEqual([
    'woocommerce',
  ])
})

test('connecting a store only sends the fields for its platform, and a server URL only if the user is an operator', () => {
  // The form holds values that don't belong in the first request: client_id is for Shopify, and
  // server_url needs an operator.
  const form = { ...NO_CONNECTION, client_id: 'a', consumer_key: 'b', server_url: 'https://…' }
  expect(Object.keys(getStoreConnectionRequestBody('woocommerce', form, false))).toEqual([
    'store_url',
    'consumer_key',
    'consumer_secret',
  ])
  // Unlike the comparison of keys above, toMatchObject ignores further fields, so this checks just
  // the two values named here.
  expect(getStoreConnectionRequestBody('shopify', form, true)).toMatchObject({
    client_id: 'a',
    server_url: 'https://…',
  })
})

test('items that need attention only suggest preparing a refund or stock change, not executing it', () => {
  const labels = (kind: string) =>
    getAttentionItemPrompts(readAttentionItem({ kind, resource_id: 7 }), 'Shopify').map(
      ({ label }) => label,
    )
  // Comparing the whole list makes the test fail if another button is added.
  expect(labels('refund_or_return')).toEqual(['Ask Quorvin', 'Prepare refund review'])
  expect(labels('out_of_stock')).toEqual(['Ask Quorvin', 'Prepare stock review'])
  expect(labels('other')).toEqual(['Ask Quorvin'])
  const [own] = getAttentionItemPrompts(readAttentionItem({ prompt: 'Why is it late?' }), 'Shopify')
  expect(own?.prompt).toBe('Why is it late?')
})

test('the connection status says whether a store is connected, even if its address is unknown', () => {
  expect(getStoreConnectionStatusText('Shopify', undefined)).toBe('No Shopify store connected')
  // The store has neither an address nor a status, so both fallback texts appear in the result.
  const [vendor] = readDashboard({ vendors: [{ vendor: 'shopify', connected: true }] }).vendors
  expect(getStoreConnectionStatusText('Shopify', vendor)).toBe(
    'Connected Shopify store · Status: connected',
  )
})

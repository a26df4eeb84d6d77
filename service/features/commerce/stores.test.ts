/*
 * Talks to the assistant and the endpoints of a new world and checks the effect on the dashboards.
 * In the first test the replies build on each other, so their order matters. The second test
 * compares two endpoints that count the same items.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { PEOPLE } from '../../company/company.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session, { applySignInToSession } from '../app/session.ts'
import supplies from '../shopping/supplies.ts'
import commerce from './stores.ts'

test('refunds and stock changes take effect once they are approved', async () => {
  const world = createWorld([commerce])
  const desk = async () => (await sendRequest(world, 'GET /api/commerce/dashboard')).body
  const before = await desk()
  expect(askAssistant(world, 'Review Shopify order 1187 and stage a refund proposal')).toContain(
    '$74.00',
  )
  // Declining drops the proposal, so the "yes" after it has nothing to act on. The comparison with
  // `before` then shows that a proposal alone changes nothing.
  expect(askAssistant(world, 'no')).toContain('leave it')
  expect(askAssistant(world, 'yes')).toMatch(/^There’s nothing to confirm/)
  expect(await desk()).toEqual(before)

  askAssistant(world, 'Refund Shopify order 1187')
  expect(askAssistant(world, 'yes')).toContain('refunded')
  askAssistant(world, 'Adjust Shopify item GG-5')
  expect(askAssistant(world, '24')).toContain('from 4 to **24**')
  askAssistant(world, 'approved')
  const after = await desk()
  expect(after['attention_items']).toEqual([])
  expect(after['recent_orders']).toContainEqual(
    expect.objectContaining({ id: 1187, financial_status: 'refunded' }),
  )
  // With 24 pieces, GG-5 is above the limit of 10 and leaves the list. CL-2 wasn't touched and
  // stays.
  expect(after['low_stock']).toMatchObject([{ id: 'CL-2' }])
})

test('the home screen counts the items to buy in the same way as the shopping list', async () => {
  const world = createWorld([commerce, supplies])
  for (const { id } of PEOPLE.slice(0, 2)) {
    // Signs in another person in the same world, so both endpoints have to count again for that
    // person.
    applySignInToSession(world.use(session), { user: { id } })
    const { pending_count, pending_estimate } = (
      await sendRequest(world, 'GET /api/supplies/summary')
    ).body
    expect(
      (await sendRequest(world, 'GET /api/dashboard/workspace')).body['commerce'],
    ).toMatchObject({
      purchasing: { pending: pending_count, estimated_total: pending_estimate },
    })
  }
})

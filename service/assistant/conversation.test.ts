import { expect, test } from 'vitest'
import finance from '../features/finance/attention.ts'
import { createWorld } from '../world/world.ts'
import { think } from './assistant.ts'

/** One conversation: each message with what its answer has to say. */
function talk(...messages: [text: string, says: RegExp][]) {
  const world = createWorld([finance])
  const rest = { threadId: 1, navigationToken: '', quickAction: '', files: [], missingFiles: [] }
  for (const [text, says] of messages)
    expect(think({ world, text, ...rest }).text, text).toMatch(says)
  return world
}

test('a list is followed by “the second one”, and that record by what can be done with it', () => {
  const world = talk(
    ['Which invoices are overdue?', /chapel.*\n.*bakery/i],
    ['The second one, please', /^\*\*Milton Bakery gutters: inspection/],
    ['Draft a reminder', /\$180\.00[^]+Shall I send it/],
    ['make it shorter', /:::writing\nDear Milton Bakery,(?![^]*when we can expect)/],
    ['Write it in Spanish', /more than a local assistant/],
    ['yes', /on its way to Milton Bakery/],
    ['yes', /^Nothing waits/],
  )
  const reasons = world
    .use(finance)
    .all()
    .filter(({ reason }) => reason === 'A reminder went out today.')
  expect(reasons).toHaveLength(1)
})

test('what isn’t approved isn’t done', () => {
  const world = talk(
    ['Draft a reminder for an overdue invoice', /^Which one do you mean/],
    ['the first one', /Shall I send it/],
    ['No, thanks', /leave it as it is/],
    ['yes', /^Nothing waits/],
    ['Pay invoice 2032', /^I can’t do that from here/],
  )
  expect(world.use(finance).all()[0]?.reason).toContain('no reminder was sent')
})

test.each([
  ['Show the Stripe payments', /^There are no Stripe/],
  ['Which invoices are due yesterday?', /^There are no invoices and payments in that time/],
  ['Which invoices has Quarry Farm?', /^I find nothing about “Quarry Farm” there/],
  ['What do we know about Milton Bakery?', /inspection/],
  ['constructor', /more than a local assistant/],
])('“%s” is answered by what is there', (text, says) => {
  talk([text, says])
})

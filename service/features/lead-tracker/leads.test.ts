/*
 * Tests the lead tracker through the same routes that its users take: HTTP requests, the
 * assistant's chat and the feature's own tables. Each test builds its own world, so leads and
 * preferences changed in one don't reach another.
 */
import { expect, test } from 'vitest'
import { PEOPLE } from '../../company/company.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { createWorld } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import leadTracker, { type Lead } from './leads.ts'

/**
 * Maya has to be the signed-in user, because the "mine" summary is expected to find her target.
 */
const [maya, tom] = PEOPLE
/**
 * A won lead needs a close date, and this date puts the sale in March 2024.
 */
const won: Partial<Lead> = { title: 'Roof', stage: 'won', closed_at: '2024-03-05' }

test('sales are counted by closing month, in one currency, for the requested user', async () => {
  const world = createWorld([leadTracker])
  const { leads, targets } = world.use(leadTracker)
  // Without the sample leads, the totals below depend only on the rows added here.
  for (const { id } of leads.all()) leads.remove(id)
  leads.add({ ...won, deal_value: 100 })
  // A win without a value: it raises the number of wins and missing_value, but no sum.
  leads.add({ ...won })
  leads.add({ ...won, deal_value: 40, assigned_user_id: tom.id })
  leads.add({ ...won, deal_value: 7, currency: 'EUR' })
  leads.add({ title: 'Barn', stage: 'lost', closed_at: '2024-04-01' })
  // Still open, with a follow-up date in the past, so it counts as needing attention.
  leads.add({ title: 'Shed', deal_value: 50, follow_up_at: '2024-01-01T09:00:00Z' })
  targets.add({ month: '2024-03', amount: 80, user_id: maya.id })

  const summary = async (scope: string) =>
    (
      await sendRequest(
        world,
        `GET /api/lead-tracker/summary?scope=${scope}&year=2024&currency=USD`,
      )
    ).body
  const mine = await summary('mine')
  // Months are listed from January, so index 2 is March. The EUR sale and Tom's sale are left out.
  expect((mine['months'] as object[])[2]).toEqual({
    month: '2024-03',
    actual: 100,
    target: 80,
    target_revision: 1,
    won: 2,
    lost: 0,
    missing_value: 1,
  })
  // Two USD wins and one loss give 200 / 3, rounded to 67.
  expect(mine).toMatchObject({ won_value: 100, pipeline_value: 50, win_rate: 67 })
  expect(mine).toMatchObject({ open: 1, needs_attention: 1, other_currency_count: 1 })
  // Tom's 40 joins the 100. The average divides by the two wins that have a value, not by all
  // three.
  expect(await summary('company')).toMatchObject({ won_value: 140, average_deal: 70 })
})

test('a lead is sent to an external CRM after a confirmation, and only once', () => {
  const world = createWorld([leadTracker])
  const { leads } = world.use(leadTracker)
  const [shed, barn] = [
    leads.add({ title: 'Shed', contact_name: 'Ada Fenwick', email: 'ada@fenwick.example' }),
    leads.add({ title: 'Barn', contact_name: 'Otto' }),
  ]
  const handoff = `Help me review and send these saved Lead Tracker records to my connected CRM: lead ${shed.id}, revision 1; lead ${barn.id}, revision 1.`
  expect(askAssistant(world, handoff)).toMatch(
    /^I can send 1 of 2 to JobNimbus.*Barn\*\*: doesn’t have an email/s,
  )
  // Asking only produces a proposal. Nothing may be saved with the lead until the "yes".
  expect(leads.get(shed.id).sources).toEqual([])
  askAssistant(world, 'yes')
  expect(leads.get(shed.id).sources).toMatchObject([
    { connection_key: 'jobnimbus:main', available: true, verified_at: expect.any(String) },
  ])
  expect(leads.get(barn.id).sources).toEqual([])
  expect(askAssistant(world, `Send lead ${shed.id} to JobNimbus`)).toContain(
    'is already in JobNimbus',
  )
})

test('adding a CRM as a source imports its leads only once', async () => {
  const world = createWorld([leadTracker])
  const { leads } = world.use(leadTracker)
  const key = 'hubspot:main'
  // Leads are only imported from a CRM that is connected.
  world.use(integrations).changeService('hubspot', { connection_status: 'connected' })
  const from = () => leads.all().filter(({ source }) => source === 'crm')
  const count = from().length
  const choose = async (pull_connections: string[]) => {
    const { preferences } = (await sendRequest(world, 'GET /api/lead-tracker')).body as {
      preferences: { revision: number; settings: object }
    }
    const settings = { ...preferences.settings, pull_connections }
    // Each save raises the revision, so it's read again before each save. An old one would be
    // refused.
    const expected_revision = preferences.revision
    await sendRequest(world, 'POST /api/lead-tracker/mutate', {
      ...{ action: 'settings', settings, expected_revision },
    })
  }
  // Removing the key and choosing it again makes it count as newly chosen, so the second import
  // has to be stopped by the comparison of emails.
  for (const keys of [[key], [], [key]]) await choose(keys)
  expect(from()).toHaveLength(count + 1)
  expect(from()[0]?.sources).toMatchObject([{ connection_key: key }])
})

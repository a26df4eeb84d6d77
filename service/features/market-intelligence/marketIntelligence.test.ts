/*
 * Sends requests to the market intelligence endpoints and checks the answers together with the
 * stored records. Each test creates its own world, often with `createMarket`, whose `save` helper
 * stores a list and reads it back. Tests that need the result of background work call
 * `world.jobs.finishAll()` before they look at it.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import exchange from '../contacts/exchange.ts'
import marketIntelligence from './businesses.ts'
import marketPeople from './people.ts'
import marketReports from './reports.ts'
import marketRuns from './runs.ts'

const createMarket = () => {
  const world = createWorld([exchange, marketPeople])
  const { lists } = world.use(marketIntelligence)
  // Returns the stored list instead of the response, because the tests need the ids of the list
  // and of its results for their next requests.
  const save = async (...results: object[]) => {
    const { body } = await sendRequest(world, 'POST /api/mi/save', { title: 'Mine', results })
    return lists.get(body['job_id'])
  }
  return { world, lists, save }
}

test('researching a business adds missing data and keeps existing values', async () => {
  const { world, lists, save } = createMarket()
  // These fields are part of the request and of the expectation, so the test fails if the research
  // replaces one of them, including the nested phone number.
  const savedFields = {
    name: 'Corner Cafe',
    email: 'sam@corner.example',
    industry: 'Restaurants',
    team_members: [{ name: 'Sam Corner', phone: '(555) 010-0001' }],
  }
  const list = await save(savedFields)
  await sendRequest(world, `POST /api/mi/results/${list.results[0]!.id}/apollo-enhance`)
  world.jobs.finishAll()
  // Reads the list again, since `list` was fetched before the request and the jobs changed the
  // business.
  const [business] = lists.get(list.id).results
  expect(business).toMatchObject({
    ...savedFields,
    enrichment_stage: 'complete',
    pricing_tier: '$$',
  })
  expect(business?.business_description).toContain('Corner Cafe')
  const { messages } = (await sendRequest(world, 'GET /api/messages/unread')).body
  expect(messages).toContainEqual(
    expect.objectContaining({ message: 'The research of “Mine” is finished.' }),
  )
})

test('saving a business from the map keeps its address', async () => {
  const { save } = createMarket()
  const { results } = await save({
    name: 'Wick & Wool',
    formatted_address: '3 Quay Road, Port Alder, OR',
  })
  expect(results[0]).toMatchObject({ address: '3 Quay Road', city: 'Port Alder', state: 'OR' })
})

test('exporting the people in a saved list to the Lead Tracker twice creates only one lead for each of them', async () => {
  const { world, save } = createMarket()
  const { id } = await save({ name: 'Corner Cafe', team_members: [{ name: 'Sam Corner' }] })
  // Goes through both steps of an export: the preview lists the people, then the handoff sends the
  // preview back with the keys of all its rows. Returns the ids of the leads.
  const exportPeople = async () => {
    const { body } = await sendRequest(world, 'POST /api/contact-exchange/export-preview', {
      source: 'research',
      job_id: String(id),
    })
    const keys = (body['rows'] as { key: string }[]).map(({ key }) => key)
    const answer = await sendRequest(world, 'POST /api/contact-exchange/handoff', { ...body, keys })
    return (answer.body['results'] as { lead_id: number }[]).map(({ lead_id }) => lead_id)
  }
  const first = await exportPeople()
  expect(first).toHaveLength(1)
  // Equal ids show that the second export found the existing lead. A newly created one would have
  // a different id.
  expect(await exportPeople()).toEqual(first)
})

test('linking a second person to a lead keeps the first one linked', async () => {
  const { world, save } = createMarket()
  // Neither person has an Apollo id or a LinkedIn address, so their names serve as their keys, and
  // the loop below can use `name` as `person_key`.
  const team_members = [{ name: 'Sam Corner' }, { name: 'Ada Corner' }]
  const { results } = await save({ name: 'Corner Cafe', team_members })
  const address = `/api/mi/results/${results[0]!.id}/handoff`
  const getHandoff = async () => (await sendRequest(world, `GET ${address}`)).body
  for (const { name: person_key } of team_members) {
    // Reads the proposals again for each person, because the handoff answers with 409 if the
    // fingerprint differs from the current one.
    const proposals = (await getHandoff())['contacts'] as { key: string; fingerprint: string }[]
    const { fingerprint } = proposals.find(({ key }) => key === person_key)!
    await sendRequest(world, `POST ${address}`, { target: 'lead_contact', person_key, fingerprint })
  }
  const linked = (await getHandoff())['linked_contact_ids'] as number[]
  expect(linked).toHaveLength(2)
  expect(new Set(linked).size).toBe(2)
})

test('deleting a saved list of businesses cancels the research on it', async () => {
  const { world, save } = createMarket()
  const { id } = await save({ name: 'Corner Cafe' })
  // No call to `finishAll()` comes before this, so the list is deleted while its research is still
  // waiting.
  await sendRequest(world, `DELETE /api/mi/jobs/${id}`)
  // The progress disappears with the list, but the run itself stays in the history as cancelled.
  expect(world.use(marketRuns).getProgress(id)).toBeUndefined()
  const { runs } = (await sendRequest(world, 'GET /api/mi/runs')).body as { runs: object[] }
  expect(runs).toContainEqual(expect.objectContaining({ resource_id: id, status: 'cancelled' }))
})

// Revenue is estimated as 120,000 per employee, so "1M-10M" needs a company with 9 to 83
// employees, and 500M would take at least 4,167. The empty query checks that a search without
// filters returns companies.
test.each([
  ['', true],
  ['locations=Paris', false],
  ['locations=Port Alder, Oregon&keywords=roofers', true],
  ['employee_ranges=11-50', true],
  ['employee_ranges=501-1000', false],
  ['revenue_ranges=1M-10M', true],
  ['revenue_ranges=500M%2B', false],
  ['technologies=Shopify', true],
  ['technologies=Fortran', false],
])('searching companies with "%s" finds results: %s', async (filters, isFound) => {
  const { world } = createMarket()
  const { total } = (await sendRequest(world, `GET /api/mi/search-b2b?${encodeURI(filters)}`)).body
  expect(Number(total) > 0).toBe(isFound)
})

test.each([
  ['1 Main Street, Austin, TX', 0],
  ['49503', 0],
  ['14 Harbor Street, Port Alder, OR 97138', 10],
])('the location report for %s lists %i restaurants', async (address, count) => {
  const world = createWorld([marketReports])
  const place = new URLSearchParams({ address, business_type: 'restaurant' })
  await sendRequest(world, `GET /api/mi/location-analysis?${place}`)
  world.jobs.finishAll()
  const [report] = world.use(marketReports).reports.all()
  const { body } = await sendRequest(world, `GET /api/mi/location-reports/${report?.id}`)
  expect(body['competitors']).toHaveLength(count)
  const search = new URLSearchParams({ q: `restaurants in ${address}`, limit: '50' })
  const { results } = (await sendRequest(world, `GET /api/mi/search?${search}`)).body
  // Compares only whether there are results, so the search and the report have to agree on which
  // addresses have restaurants, but not on the number.
  expect((results as object[]).length > 0).toBe(count > 0)
})

/*
 * Creates a weekly program through the workspace endpoints, reads the planned occurrences back and
 * checks that none is planned for a time that has passed.
 */
import { expect, test } from 'vitest'
import { dateFromNow } from '../../company/dates.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import hostedPublishing from './hostedPublishing.ts'
import hostedSites from './hostedSites.ts'

test('an automation that starts today doesn’t plan publications for times that have already passed', async () => {
  const world = createWorld([hostedPublishing])
  const PATH = `/api/website-manager/qv-sites/${world.use(hostedSites).all()[0]!.id}/workspace`
  // `getUTCDay` gives 0 for Sunday, which becomes 7 here, so the week runs from 1 to 7.
  const weekday = new Date(`${dateFromNow(0)}T12:00:00Z`).getUTCDay() || 7
  await sendRequest(world, `POST ${PATH}/program-create`, {
    request_id: 'a'.repeat(32),
    objective: 'Roof care',
    // In this time zone, each day begins earlier than anywhere else.
    timezone: 'Pacific/Kiritimati',
    start_at: dateFromNow(0),
    end_at: dateFromNow(20),
    cadence: { weekday, time: '00:00' },
    topic_plan: [{ topic: 'Gutters' }],
    content_policy: { kind: 'blog' },
  })
  const { body } = await sendRequest(world, `GET ${PATH}/programs`)
  const { occurrences } = body['data'] as {
    occurrences: { topic: string; scheduled_for: string }[]
  }
  const times = occurrences.filter(({ topic }) => topic === 'Gutters').map((it) => it.scheduled_for)
  // Today's weekday falls on days 0, 7 and 14 of the 20. Midnight of day 0 is already over in this
  // time zone, which leaves two.
  expect(times).toHaveLength(2)
  // Both sides are UTC text with the date first, so comparing the strings compares the times.
  expect(times[0]! > new Date().toISOString().slice(0, 16).replace('T', ' ')).toBe(true)
})

/*
 * Tests publishing plans from the proposal to the approved article, in a new world for each test.
 * Writing takes place in jobs, which `world.jobs.finishAll()` completes without waiting. The last
 * test moves the clock instead, because whether a scheduled post is still upcoming depends on the
 * current time.
 */
import { expect, test, vi } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import blogPosts from '../blog/posts.ts'
import blogSites from '../blog/sites.ts'
import blogWriting from '../blog/writing.ts'
import publishingPlans, { type Occurrence } from './plans.ts'

// The refused values are text instead of a schedule, a weekday after 7 and an ordinal after 5.
// Ordinal 5 is valid, as it stands for the last such weekday of a month.
test.each([
  [{ frequency: 'weekly', weekday: 5, time: '09:00' }, 200],
  [{ frequency: 'monthly', weekday: 5, ordinal: 5, time: '09:00' }, 200],
  ['weekly', 422],
  [{ frequency: 'weekly', weekday: 8, time: '09:00' }, 422],
  [{ frequency: 'monthly', weekday: 5, ordinal: 6, time: '09:00' }, 422],
])('proposing a publishing plan with %o responds with status %i', async (cadence, status) => {
  const world = createWorld([publishingPlans])
  const wishes = { channel: 'wordpress', brief: 'Roofs before the frost', cadence, timezone: 'UTC' }
  const proposed = await sendRequest(world, 'POST /api/marketing/editorial-plans/propose', wishes)
  expect(proposed.status).toBe(status)
  // Refused proposals have no token, so there is nothing to start.
  if (status !== 200) return
  const { token, topics } = proposed.body
  const started = await sendRequest(world, 'POST /api/marketing/editorial-plans/start', {
    token,
    topics,
  })
  expect(started.status).toBe(200)
})

test('a publishing schedule writes a post for each topic, and none while it is paused', async () => {
  const world = createWorld([publishingPlans, blogWriting])
  const plans = world.use(publishingPlans)
  // The hour matters: 08:00 in Tokyo is 23:00 UTC on the previous day. From 09:00, both dates
  // would be the same, and the test couldn't notice a mix-up.
  const { id } = plans.createProgram(
    {
      ...{
        channel: 'wordpress',
        list_id: '',
        brief: 'Roofs before the frost',
        timezone: 'Asia/Tokyo',
      },
      ...{ approval_mode: 'approve_each', ends: '2099-01-01T00:00:00Z' },
      cadence: { frequency: 'weekly', weekday: 5, time: '08:00' },
      site_id: world.use(blogSites).all()[0]!.id,
    },
    ['Gutters', 'Moss', 'Slate'],
  )
  // Reads the plan again each time, because changes replace the occurrences with new objects.
  const getStatuses = () => plans.get(id).occurrences.map(({ status }) => status)
  // Creating the plan has already started the job for the first topic. That job finds the plan
  // paused and sets the topic back to planned.
  plans.setStatus(id, 'paused')
  world.jobs.finishAll()
  expect(getStatuses()).toEqual(['planned', 'planned', 'planned'])
  plans.setStatus(id, 'active')
  // Each finished job starts the one for the next topic, so this has to run the whole chain to
  // write all three.
  world.jobs.finishAll()
  expect(getStatuses()).toEqual(Array(3).fill('awaiting_approval'))
  const [, moss] = plans.get(id).occurrences
  plans.approveIssue(id, moss!.id)
  const post = world.use(blogPosts).get(moss!.post_id)
  expect(post).toMatchObject({ topic: 'Moss', status: 'approved' })
  // The post is due on Friday morning in Tokyo, when it is still Thursday in UTC. `scheduled_date`
  // has to be the day in Tokyo.
  expect(new Date(post.scheduled_date).getUTCDay()).toBe(5)
  // Deleting the article cancels only the occurrence that it belongs to.
  await sendRequest(world, `DELETE /admin/blog-manager/posts/${post.id}`)
  expect(getStatuses()).toEqual(['awaiting_approval', 'cancelled', 'awaiting_approval'])
})

test('once the date of a planned post has passed, its publishing schedule shows the following post as the next one', async () => {
  const world = createWorld([publishingPlans])
  const getNextPublication = async () => {
    const { body } = await sendRequest(world, 'GET /api/marketing/wordpress/programs')
    const [first] = body['programs'] as { next_occurrence: Occurrence }[]
    return first?.next_occurrence
  }
  const approved = await getNextPublication()
  expect(approved).toMatchObject({ status: 'scheduled' })
  // Only `Date` is replaced, so real timers keep working for the request. One second after the
  // planned time, the post no longer counts as upcoming.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(approved!.scheduled_for) + 1000 })
  const after = await getNextPublication()
  // The clock is restored before the assertion, so that a failure doesn't leave the wrong time for
  // other tests.
  vi.useRealTimers()
  expect(after).toMatchObject({ status: 'planned' })
})

import { expect, test } from 'vitest'
import { ask } from '../../world/ask.ts'
import { createWorld } from '../../world/world.ts'
import publishingPlans from './plans.ts'

test.each([
  [{ frequency: 'weekly', weekday: 5, time: '09:00' }, 200],
  [{ frequency: 'monthly', weekday: 5, ordinal: 5, time: '09:00' }, 200],
  ['weekly', 422],
  [{ frequency: 'weekly', weekday: 8, time: '09:00' }, 422],
  [{ frequency: 'monthly', weekday: 5, ordinal: 6, time: '09:00' }, 422],
])('a plan for %o is answered with %i', async (cadence, status) => {
  const world = createWorld([publishingPlans])
  const wishes = { channel: 'wordpress', brief: 'Roofs before the frost', cadence, timezone: 'UTC' }
  const proposed = await ask(world, 'POST /api/marketing/editorial-plans/propose', wishes)
  expect(proposed.status).toBe(status)
  if (status !== 200) return
  const { token, topics } = proposed.body
  const started = await ask(world, 'POST /api/marketing/editorial-plans/start', { token, topics })
  expect(started.status).toBe(200)
})

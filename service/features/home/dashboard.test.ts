/*
 * Checks through real requests that the dashboard raises a section's version only when its data
 * changes.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import dashboard from './dashboard.ts'

test('a dashboard section gets a new version when it changes, and the others keep theirs', async () => {
  const world = createWorld([dashboard])
  const plans = [{ name: 'Storm season' }]
  world.use(dashboard).registerSection('plans', () => plans)
  const versions = async () =>
    (await sendRequest(world, 'GET /api/dashboard/changes')).body['versions'] as Record<
      string,
      number
    >

  const before = await versions()
  expect(await versions()).toEqual(before)
  // The section returns this same array, so the push changes what its next read gives without
  // registering it again.
  plans.push({ name: 'Winter' })
  expect(await versions()).toEqual({ ...before, plans: before['plans']! + 1 })
  // Asking for one section still returns the versions of all of them.
  expect(
    (await sendRequest(world, 'GET /api/dashboard/workspace?sections[]=plans')).body,
  ).toMatchObject({
    plans,
    _refresh: { versions: await versions() },
  })
})

/*
 * Runs the calendar import through its endpoints in a simulated world and checks two results:
 * repeated imports add one event, and a failed item ends up published after a retry. Delayed work
 * is completed with finishAll.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import calendarAutomation from './automation.ts'

interface Found {
  items: { id: number; state: string; review_token: string; event: { title: string } }[]
  sources: { id: number }[]
}

test('a calendar event is imported to the website once, and a failed import can be retried', async () => {
  const world = createWorld([calendarAutomation])
  const [site] = world.use(blogSites).all()
  const address = `/api/website-manager/wordpress/sites/${site!.id}/calendar-automation`
  const read = async () => (await sendRequest(world, `GET ${address}`)).body as unknown as Found
  const { items, sources } = await read()
  const failed = items.find(({ state }) => state === 'failed')!
  // The retry must send back the token that came with the item, or the endpoint refuses it.
  const { review_token } = failed
  const workflow = `POST ${address}/${sources[0]!.id}`
  await sendRequest(world, `${workflow}/items/${failed.id}`, { action: 'retry', review_token })
  // The first round also completes the job of the retry above. The second round finds the imported
  // title already there and adds nothing, hence one extra item below.
  for (let press = 0; press < 2; press++) {
    await sendRequest(world, `${workflow}/action`, { action: 'populate' })
    world.jobs.finishAll()
  }
  const after = (await read()).items
  expect(after).toHaveLength(items.length + 1)
  expect(after.find(({ id }) => id === failed.id)).toMatchObject({ state: 'published' })
})

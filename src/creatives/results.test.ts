import { expect, test } from 'vitest'
import { createAssistantResultsStore } from './results.ts'

const createdEvent = {
  type: 'resource_changed',
  domain: 'creatives',
  resource_type: 'creative_design',
  action: 'created',
  origin: 'chat',
  resource_id: 5,
  account_id: 7,
  user_id: 42,
  revision: 1,
  title: 'Yard sign',
}

function receiveEvents(...events: object[]) {
  const results = createAssistantResultsStore()
  for (const event of events) results.receive(event)
  const newest = (kind: 'creative_design' | 'creative_video' = 'creative_design', scope = '7:42') =>
    results.getNewest(results.store.getState(), kind, scope)
  return { results, newest }
}

test.each([
  ['a changed resource', { action: 'updated' }],
  ['a resource created in the panel', { origin: 'panel' }],
  ['a resource of another feature', { domain: 'projects' }],
  ['an event without a user', { user_id: null }],
  ['a video without a revision', { resource_type: 'creative_video', revision: 0 }],
])('an event that isn’t about a new result from the chat is ignored: %s', (_what, part) => {
  const { results } = receiveEvents({ ...createdEvent, ...part })
  expect(results.store.getState()).toEqual({})
})

test('the newest design from the chat is kept for each user, and repeated events about dismissed designs are ignored', () => {
  const { results, newest } = receiveEvents(createdEvent, {
    ...createdEvent,
    resource_id: 6,
    title: 'x'.repeat(200),
  })
  expect(newest()).toEqual({ id: 6, revision: 1, title: 'x'.repeat(190) })
  expect(newest('creative_design', '7:43')).toBeNull()
  results.dismiss('creative_design', '7:42', 5)
  expect(newest()?.id).toBe(6)
  results.dismiss('creative_design', '7:42', 6)
  results.receive(createdEvent)
  expect(newest()).toBeNull()
  results.receive({ ...createdEvent, revision: 2, title: null })
  expect(newest()).toEqual({ id: 5, revision: 2, title: 'Your new item' })
})

test('isFirstUse returns true only once for each use of a result', () => {
  const { results, newest } = receiveEvents(createdEvent)
  const result = newest()!
  const uses = ['open panel', 'open design', 'open panel'].map((use) =>
    results.isFirstUse(result, use),
  )
  expect(uses).toEqual([true, true, false])
})

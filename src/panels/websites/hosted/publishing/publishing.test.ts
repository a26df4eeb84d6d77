import { expect, test } from 'vitest'
import { getAutomationRequestBody, NEW_AUTOMATION } from './automation.ts'
import { NEW_DRAFT, getDraftRequestBody } from './generatedDrafts.ts'

const automation = {
  ...NEW_AUTOMATION,
  kind: 'blog' as const,
  instructions: 'Tips for dry roofs',
  starts: '2025-03-01',
  ends: '2025-03-31',
}

test('a publishing automation without topics uses its instructions as the topic', () => {
  const body = getAutomationRequestBody(automation)
  expect(body).toMatchObject({
    start_at: '2025-03-01 00:00:00',
    end_at: '2025-03-31 23:59:59',
    topic_plan: [{ topic: 'Tips for dry roofs', mode: 'company_input' }],
    auto_publish: false,
  })
  expect(body.content_policy).not.toHaveProperty('event')
})

test('a publishing automation with trusted domains researches its topics, and its events get a date and time', () => {
  const body = getAutomationRequestBody({
    ...automation,
    kind: 'event',
    topics: 'Slate\n\n Tiles ',
    domains: 'roofs.example, , trade.example',
  })
  expect(body.topic_plan).toEqual([
    { topic: 'Slate', mode: 'research' },
    { topic: 'Tiles', mode: 'research' },
  ])
  expect(body.source_policy.approved_domains).toEqual(['roofs.example', 'trade.example'])
  expect(body.content_policy).toMatchObject({
    event: { offset_days: 7, time: '15:00', duration_minutes: 60, venue: '' },
  })
})

test('generating a website draft of the type “Image” always requests an image, even if images are turned off', () => {
  const draftRequest = {
    ...NEW_DRAFT,
    kind: 'blog' as const,
    include_image: false,
    sources: ' https://a.example \n',
  }
  expect(getDraftRequestBody(draftRequest)).toMatchObject({
    include_image: false,
    source_urls: ['https://a.example'],
  })
  expect(getDraftRequestBody({ ...draftRequest, kind: 'media' }).include_image).toBe(true)
})

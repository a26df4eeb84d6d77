import { beforeEach, expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { dateFromNow } from '../../company/dates.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import integrations from '../integrations/integrations.ts'
import emailPreferences from './preferences.ts'
import emailTriage, { type ReviewItem } from './reviews.ts'

const PATH = '/api/email-triage'
let world: World
beforeEach(() => {
  world = createWorld([emailTriage, emailPreferences])
})

const startCheck = async (asked: object) => {
  const [box] = world.use(integrations).mailboxes.all()
  const { body } = await sendRequest(world, `POST ${PATH}/check`, {
    connection_uuid: box?.uuid,
    ...asked,
  })
  return String(body['uuid'])
}
const getReview = (uuid: string) => world.use(emailTriage).getReview(uuid)

test('a new decision about an email sender replaces the previous rule, and never creates a second priority watch', async () => {
  const uuid = await startCheck({})
  const [item] = getReview(uuid).items as [ReviewItem]
  const decide = (action: string) =>
    sendRequest(world, `POST ${PATH}/runs/${uuid}/items/${item.id}/sender-action`, { action })
  for (const action of ['always_show', 'always_skip', 'priority_watch', 'priority_watch'])
    expect((await decide(action)).status).toBe(200)
  const { body } = await sendRequest(world, 'GET /api/email-preferences')
  const rules = body['sender_rules'] as { sender_pattern: string; action: string }[]
  expect(rules.filter(({ sender_pattern: it }) => it === item.from_email)).toMatchObject([
    { action: 'always_skip' },
  ])
  const watches = body['priority_watches'] as { targets: { target_value: string }[] }[]
  const isSender = ({ target_value }: { target_value: string }) => target_value === item.from_email
  expect(watches.filter(({ targets }) => targets.some(isSender))).toHaveLength(1)
})

test.each([
  ['always_skip', 'useful', { category: 'skipped', is_priority_watch: false }],
  ['always_show', 'skipped', { category: 'useful', is_priority_watch: false }],
  ['priority_watch', 'skipped', { category: 'priority', is_priority_watch: true }],
])(
  'after the decision “%s”, the next email review sorts the sender accordingly',
  async (action, category, expected) => {
    const uuid = await startCheck({})
    const item = getReview(uuid).items.find((it) => it.category === category && it.from_email)!
    await sendRequest(world, `POST ${PATH}/runs/${uuid}/items/${item.id}/sender-action`, { action })
    const next = getReview(await startCheck({ count: 99 })).items
    const fromSender = next.filter(({ from_email: it }) => it === item.from_email)
    expect(fromSender.length).toBeGreaterThan(0)
    for (const letter of fromSender) expect(letter).toMatchObject(expected)
  },
)

test('a priority watch for one inbox doesn’t affect other inboxes', async () => {
  const [first, second] = world.use(integrations).mailboxes.all()
  const isOther = (it: ReviewItem) => it.from_email && !it.is_priority_watch
  const { from_email } = getReview(await startCheck({})).items.find(isOther)!
  await sendRequest(world, 'POST /api/email-preferences/priority-watches', {
    display_name: 'Only here',
    email_enabled: true,
    targets: [{ target_type: 'exact_email', target_value: from_email }],
    watch_options: { topic: '', account_reference: second?.email_address, all_accounts: false },
  })
  const isWatched = async (uuid: string | undefined) =>
    getReview(await startCheck({ connection_uuid: uuid, count: 99 }))
      .items.filter((it) => it.from_email === from_email)
      .some((it) => it.is_priority_watch)
  expect([await isWatched(first?.uuid), await isWatched(second?.uuid)]).toEqual([false, true])
})

test('correcting the category of an email can be undone', async () => {
  const uuid = await startCheck({})
  const [item] = getReview(uuid).items as [ReviewItem]
  const before = item.category
  const correct = (value: string) =>
    sendRequest(world, `POST ${PATH}/runs/${uuid}/items/${item.id}/correction`, {
      kind: 'feedback',
      value,
    })
  await correct(before === 'skipped' ? 'useful' : 'skipped')
  expect((await correct('undo')).body).toMatchObject({ category: before })
  expect((await correct('undo')).status).toBe(409)
})

test.each([
  [{ topic: 'gutters', count: 2, read_state: 'all' }, 'Messages with topic “gutters”'],
  [{ description: 'somebody who writes about gutters', read_state: 'all' }, /^Messages with desc/],
  [{ count: 3, folder_mode: 'inbox' }, 'Newest unread, Inbox'],
])('a stopped email review of %o can be repeated with the same settings', async (asked, label) => {
  const uuid = await startCheck(asked)
  const { items, count } = getReview(uuid)
  expect(items.length).toBeGreaterThan(0)
  if ('description' in asked || 'topic' in asked)
    expect(items.every((item) => /gutter/i.test(item.subject + item.summary + item.body))).toBe(
      true,
    )
  await sendRequest(world, `POST ${PATH}/runs/${uuid}/cancel`, {})
  const { body } = await sendRequest(world, `POST ${PATH}/runs/${uuid}/retry`, {})
  const repeatedReview = getReview(String(body['uuid']))
  expect(repeatedReview).toMatchObject({ scope_label: expect.stringMatching(label), count })
  expect(repeatedReview.items.map(({ subject }) => subject)).toEqual(
    items.map(({ subject }) => subject),
  )
})

test('a running email check is reused only if the new request is for the same emails and folders', async () => {
  const asked = { folder_mode: 'selected', folders: ['Forms'], read_state: 'unread' }
  const first = await startCheck(asked)
  expect(await startCheck(asked)).toBe(first)
  expect(await startCheck({ ...asked, folders: ['Archive'] })).not.toBe(first)
  expect(await startCheck({ ...asked, read_state: 'all' })).not.toBe(first)
})

test('“Watch for Apple’s email … today” creates a priority watch that ends tonight', async () => {
  askAssistant(world, 'Watch for Apple’s email about our app review today.')
  const { body } = await sendRequest(world, 'GET /api/email-preferences')
  const [watch] = (body['priority_watches'] as { display_name: string }[]).filter(
    ({ display_name }) => display_name === 'Apple',
  )
  const watch_options = {
    topic: 'Apple: our app review',
    expires_at: new Date(`${dateFromNow(0)}T23:59`).toISOString(),
  }
  expect(watch).toMatchObject({ email_enabled: true, targets: [{ metadata: { watch_options } }] })
})

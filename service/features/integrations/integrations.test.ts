/*
 * Checks how services and mailboxes are connected, disconnected and configured. The tests send
 * requests to the world's endpoints, then read either the reply or the status that `getService`
 * gives for a key. Gmail, Google Calendar and the Outlook services derive that status from the
 * mailbox table, so the expectations also depend on the sample accounts and their order. A sign-in
 * is played through by visiting a connect page with `answer=allow` or `answer=refuse`.
 */
import { beforeEach, expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import connections from './connections.ts'
import integrationsFinance from './finance.ts'
import integrations from './integrations.ts'
import mailboxes from './mailboxes.ts'
import signups from '../workflows/signups.ts'
import people from '../users/people.ts'
import users from '../users/users.ts'
import zohoPeople from './zohoPeople.ts'

/**
 * The requests below change mailboxes, services and automation choices, so each test starts with a
 * new world.
 */
let world: World
beforeEach(() => {
  world = createWorld([connections, mailboxes, integrationsFinance, zohoPeople, signups, users])
})

const getStatus = (key: string) => world.use(integrations).getService(key).connection_status
/**
 * Asks the world directly and keeps the redirect target. `Request` needs an absolute URL here,
 * hence the host `local`.
 */
const visit = async (path: string) => {
  const answer = await world.answer(new Request(`http://local${path}`))
  return { status: answer.status, location: answer.headers.get('location') }
}

test.each([
  ['trello', 'POST /integrations/trello/connect', 'POST /integrations/trello/disconnect'],
  ['paymo', 'POST /api/paymo/connect', 'POST /api/paymo/disconnect'],
  [
    'microsoft_teams',
    'GET /integrations/microsoft-teams/connect',
    'POST /integrations/microsoft-teams/disconnect',
  ],
  ['upwork', 'GET /auth/upwork', 'POST /auth/upwork/disconnect'],
  [
    'google_drive',
    'GET /settings/integrations/google-drive/connect',
    'GET /settings/integrations/google-drive/disconnect',
  ],
])('the integration %s can be disconnected and reconnected', async (key, connect, disconnect) => {
  // Paymo starts with the status `error`, and Microsoft Teams and Upwork start as `disconnected`,
  // so disconnecting must also succeed for a service that isn't connected.
  expect(await sendRequest(world, disconnect)).toMatchObject({ body: { success: true } })
  expect(getStatus(key)).toBe('disconnected')
  // A `GET` address is a sign-in page: `slice(4)` cuts off "GET ", so `/auth/upwork` is visited
  // with `?answer=allow`.
  if (connect.startsWith('POST')) await sendRequest(world, connect, {})
  else await visit(`${connect.slice(4)}?answer=allow`)
  expect(getStatus(key)).toBe('connected')
})

test('the sign-in page of an integration only redirects to addresses within the app', async () => {
  const signIn = (query: string) => visit(`/integrations/quickbooks/connect?${query}`)
  const back = '/v2/chat?openIntegrations=1'
  // The return path already has a query, so the message must be added with `&`, not with a second
  // `?`.
  expect(await signIn(`answer=allow&return_path=${encodeURIComponent(back)}`)).toEqual({
    status: 302,
    location: `${back}&integration_message=QuickBooks+is+connected.`,
  })
  expect((await signIn('answer=refuse')).location).toContain('integration_error=')
  // An address starting with `//` looks like a path, but browsers take what follows as another
  // host. Checking for a leading slash would not be enough.
  expect((await signIn('answer=allow&return_path=//elsewhere.example')).status).toBe(422)
  expect((await signIn('answer=allow&return_path=https://elsewhere.example')).status).toBe(422)
})

test.each(['google', 'microsoft'])(
  'a user’s %s account can’t be disconnected without a valid CSRF token',
  async (name) => {
    const [user] = world.use(people).logins.all()
    const address = `GET /admin/user/${user?.id}/disconnect-${name}`
    // The empty header must lead to a refusal before anything changes, so the login is compared
    // with its earlier state. The same address then succeeds with the headers that `sendRequest`
    // sends by default.
    expect((await sendRequest(world, address, undefined, { 'X-CSRF-TOKEN': '' })).status).toBe(419)
    expect(world.use(people).logins.all()[0]).toEqual(user)
    expect((await sendRequest(world, address)).status).toBe(200)
  },
)

test('disconnecting Google Calendar also disconnects Gmail and Google Drive, and makes other accounts the default for email and calendar', async () => {
  const address = 'GET /settings/integrations/google-calendar/disconnect'
  expect((await sendRequest(world, address, undefined, { 'X-CSRF-TOKEN': 'old' })).status).toBe(419)
  await sendRequest(world, address)
  expect(['gmail', 'google_calendar', 'google_drive'].map(getStatus)).toEqual(
    Array(3).fill('disconnected'),
  )
  const { body } = await sendRequest(world, 'GET /api/profile/provider-connections')
  // Both Gmail accounts must be gone, including the expired one, as `toMatchObject` also compares
  // the length of arrays. “Office” was the default for both purposes. “Estimates” is the next
  // active account with email, but an IMAP account has no calendars, so that default goes to
  // “Maya’s Outlook”. The briefing still refers to “Office” and therefore has no source.
  expect(body).toMatchObject({
    connections: [
      { label: 'Estimates', is_default_email: true },
      { label: 'Maya’s Outlook', is_default_calendar: true },
    ],
    automation_preferences: { briefing_source_available: false },
  })
})

test('Gmail and Google Drive are disconnected separately', async () => {
  const disconnect = (name: string) =>
    sendRequest(world, `GET /settings/integrations/${name}/disconnect`)
  const google = ['gmail', 'google_calendar', 'google_drive']
  await disconnect('gmail')
  // Gmail counts as `disconnected` only if no Gmail account keeps the email capability. If the
  // expired account kept it, the status would be `error`. The calendar stays connected because the
  // accounts themselves remain.
  expect(google.map(getStatus)).toEqual(['disconnected', 'connected', 'connected'])
  const { body: accounts } = await sendRequest(world, 'GET /api/profile/provider-connections')
  expect(accounts).toMatchObject({ automation_preferences: { briefing_source_available: false } })
  const { body: forms } = await sendRequest(world, 'GET /api/email-forms/setup')
  expect(forms['connections']).not.toContainEqual(expect.objectContaining({ provider: 'gmail' }))
  // Gmail is connected again first, so that the next check shows that disconnecting Drive leaves
  // it alone.
  await visit('/settings/integrations/gmail/connect?answer=allow')
  await disconnect('google-drive')
  expect(google.map(getStatus)).toEqual(['connected', 'connected', 'disconnected'])
  const { body } = await sendRequest(world, 'GET /api/profile/provider-connections')
  // These are the four sample accounts: connecting Gmail again has restored an account instead of
  // adding a fifth.
  expect(body['connections']).toHaveLength(4)
})

test('connecting Gmail again restores the disconnected accounts before it adds a new one', async () => {
  const { mailboxes } = world.use(integrations)
  const count = mailboxes.all().length
  const own = mailboxes.all().filter(({ provider }) => provider === 'gmail')
  const setUp = () => visit('/settings/integrations/gmail/imap?add_account=1&answer=allow')
  await sendRequest(world, 'GET /settings/integrations/gmail/disconnect')
  // The sample has two Gmail accounts, so two sign-ins restore them and the total stays at four.
  // The third sign-in below finds nothing to restore and makes it five.
  for (let at = 0; at < own.length; at++) await setUp()
  expect([getStatus('gmail'), mailboxes.all().length]).toEqual(['connected', count])
  await setUp()
  expect(mailboxes.all()).toHaveLength(count + 1)
})

test('disconnecting JobNimbus needs a confirmation, which can’t be used twice', async () => {
  const disconnect = (body: object) =>
    sendRequest(world, 'POST /integrations/jobnimbus/disconnect', body)
  const { body } = await disconnect({ confirmed: false, thread_id: null })
  expect(body).toMatchObject({ requires_confirmation: true, thread_id: expect.any(Number) })
  // The unconfirmed request only prepares the operation, so the service must still be `active`,
  // which counts as connected.
  expect(getStatus('jobnimbus')).toBe('active')
  const answer = { confirmed: true, operation_uuid: body['pending_operation_uuid'] }
  expect((await disconnect(answer)).status).toBe(200)
  expect(getStatus('jobnimbus')).toBe('disconnected')
  expect((await disconnect(answer)).status).toBe(409)
})

test('the settings of a finance service can only be changed while it is connected, and only its own locations can be selected', async () => {
  const selectLocation = (id: string) =>
    sendRequest(world, 'POST /integrations/square/location', { location_id: id })
  // Square's sample has the locations `yard` and `shop`, so `moon` is refused.
  expect((await selectLocation('moon')).status).toBe(422)
  expect((await selectLocation('shop')).status).toBe(200)
  expect(world.use(integrations).getService('square')).toMatchObject({
    selected_location_id: 'shop',
    location_selection_required: false,
  })
  const settings = { draft_creation_enabled: true }
  const saveWriteSettings = (key: string) =>
    sendRequest(world, `POST /integrations/finance/${key}/write-settings`, settings)
  // Both requests send the same settings. Stripe is refused because it starts as `disconnected`,
  // while QuickBooks starts as `connected`.
  expect((await saveWriteSettings('stripe')).status).toBe(409)
  expect((await saveWriteSettings('quickbooks')).status).toBe(200)
})

test('connecting another Zoho People account changes the connection’s revision', async () => {
  const getZohoStatus = async () => (await sendRequest(world, 'GET /api/zoho-people/status')).body
  const before = await getZohoStatus()
  await sendRequest(world, 'POST /api/zoho-people/disconnect', {})
  expect(await getZohoStatus()).toMatchObject({ connected: false })
  const wishes = { region: 'eu', label: 'Yard', attendance: true }
  const { body } = await sendRequest(world, 'POST /api/zoho-people/connect', wishes)
  // The reply holds a full URL, but `visit` adds its own host, so only the path is passed on.
  await visit(`${new URL(String(body['url'])).pathname}?answer=allow`)
  const after = await getZohoStatus()
  expect(after).toMatchObject({ connected: true, label: 'Yard', region: 'eu' })
  expect(after['connection_revision']).not.toBe(before['connection_revision'])
})

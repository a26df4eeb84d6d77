/*
 * Checks the path of a priority watch from the service's answer through the form draft to the body
 * of the saving request, and that string ids survive a load and a save. The watch cases call the
 * pure functions directly: they spread changes over a draft and compare the result of
 * getWatchRequestBody. Only the id test replaces the global fetch.
 */
import { expect, test, vi } from 'vitest'
import { loadEmailPreferences, readIdentity, saveSenderRule } from './preferences.ts'
import { getWatchRequestBody } from './watchRequestBody.ts'
import {
  canSaveWatch,
  toWatchDraft,
  NEW_WATCH,
  readWatch,
  getDraftChangesToWatchPerson,
  type WatchDraft,
} from './watches.ts'

/**
 * The options sit in a target's metadata because getWatchOptions looks for them there.
 * toWatchDraft then drops targets of type "topic", so drafts made from this watch have no targets.
 */
const createWatch = (inboxes: string[]) =>
  readWatch({
    id: 'w4',
    version: 2,
    display_name: 'Roof',
    email_enabled: true,
    targets: [
      {
        target_type: 'topic',
        target_value: 'roof',
        metadata: { watch_options: { topic: 'roof', inboxes } },
      },
    ],
  })!

test('sender rules and priority watches: string ids are accepted and sent back unchanged', async () => {
  // The leading zero matters: reading "07" as a number would turn it into 7 in both the address
  // and the body.
  const answer = { preferences: {}, sender_rules: [{ id: '07' }], priority_watches: [{ id: 'w4' }] }
  const fetch = vi.fn(async (..._request: unknown[]) => Response.json(answer))
  vi.stubGlobal('fetch', fetch)
  const { signal } = new AbortController()
  const { sender_rules, priority_watches } = await loadEmailPreferences('active', '', signal)
  expect(priority_watches).toMatchObject([{ id: 'w4' }])
  await saveSenderRule(sender_rules[0]!)
  expect(fetch.mock.lastCall).toMatchObject([
    '/api/email-preferences/sender-rules/07',
    { body: expect.stringContaining('"id":"07"') as string },
  ])
})

const ONE = toWatchDraft(createWatch(['office@b.example']))
const TWO = toWatchDraft(createWatch(['office@b.example', 'maya@b.example']))

// The last column is the inbox selection expected in the body, or null if the body must leave it
// out so that the service keeps the current one.
test.each<[what: string, WatchDraft, Partial<WatchDraft>, choice: object | null]>([
  ['a new watch', NEW_WATCH, {}, { account_reference: null, all_accounts: false }],
  ['a new watch that only covers calls', NEW_WATCH, { email_enabled: false }, null],
  ['the same inbox', ONE, { topic: 'slate' }, null],
  ['an emptied inbox field', ONE, { account_reference: '' }, null],
  ['several inboxes that stay the same', TWO, { topic: 'slate' }, null],
  [
    'another inbox',
    ONE,
    { account_reference: 'x@b.example' },
    { account_reference: 'x@b.example', all_accounts: false },
  ],
  ['all inboxes', TWO, { all_accounts: true }, { account_reference: null, all_accounts: true }],
])(
  'saving a priority watch only sends its inbox selection if the selection is new or has changed: %s',
  (_what, saved, changes, choice) => {
    const body = getWatchRequestBody({ ...saved, ...changes }, saved)
    expect(body).toMatchObject(body.watch_options)
    expect('all_accounts' in body).toBe(choice !== null)
    // What remains is the inbox selection, so comparing it with an empty object catches an inbox
    // value that was sent needlessly.
    const { topic, expires_at, ...sent } = body.watch_options
    expect([topic, expires_at]).toEqual([changes.topic ?? saved.topic, null])
    expect(sent).toEqual(choice ?? {})
  },
)

test('priority watch: selecting a person twice adds them once, and a full name is also watched in signatures', () => {
  const createPerson = (display_name: string) =>
    readIdentity({ display_name, source_type: 'contact', source_reference_id: 7 })!
  const person = createPerson('Dana Whitfield')
  const once = { ...NEW_WATCH, ...getDraftChangesToWatchPerson(NEW_WATCH, person) }
  // This appends the contact and the name again, which makes four targets, of which only the first
  // of each equal pair is kept.
  const twice = getDraftChangesToWatchPerson(once, person)
  expect(twice.targets).toEqual([
    { target_type: 'contact', target_value: '7' },
    { target_type: 'signature_name', target_value: 'Dana Whitfield' },
  ])
  // A single word isn't a full name, so only the contact itself becomes a target.
  expect(getDraftChangesToWatchPerson(NEW_WATCH, createPerson('Dana')).targets).toHaveLength(1)
})

const COPIED = 'Dana Whitfield <dana@whitfield.example>'
const BOTH = `${COPIED}, "Tom Whitfield" <tom@whitfield.example>`

test.each([
  ['exact_email', COPIED, ['dana@whitfield.example']],
  ['exact_email', 'ann@b.example, tom@b.example', ['ann@b.example', 'tom@b.example']],
  ['exact_email', 'Dana', ['Dana']],
  ['domain', COPIED, ['whitfield.example']],
  ['domain', BOTH, ['whitfield.example']],
  ['domain', ' b.example ', ['b.example']],
  ['signature_name', BOTH, ['Dana Whitfield', 'Tom Whitfield']],
  ['signature_name', 'Dana "Dee" Whitfield <dana@b.example>', ['Dana "Dee" Whitfield']],
  ['signature_name', 'Dana Whitfield', ['Dana Whitfield']],
  ['phone', '+1 555 010 0100', ['+1 555 010 0100']],
  ['phone', ' ', []],
])(
  'priority watch, target of type %s: the input %j is saved as %j',
  (next_type, next_value, values) => {
    // With a name, no topic and email enabled, only the input decides whether this draft can be
    // saved.
    const draft = { ...NEW_WATCH, display_name: 'Roof', next_type, next_value }
    expect(canSaveWatch(draft)).toBe(values.length > 0)
    const { targets, ...body } = getWatchRequestBody(draft, NEW_WATCH)
    expect(targets).toEqual(
      values.map((target_value) => ({ target_type: next_type, target_value })),
    )
    expect(body).not.toHaveProperty('next_value')
  },
)

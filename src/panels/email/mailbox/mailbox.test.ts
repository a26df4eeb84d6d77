/*
 * Checks how the mailbox loaders read IDs and group keys, with `fetch` stubbed to return minimal
 * JSON.
 */
import { expect, test, vi } from 'vitest'
import { loadEmailCleanup } from './cleanup/cleanup.ts'
import { loadInboxControls } from './mailbox.ts'

const { signal } = new AbortController()

test('loading an inbox accepts strings as IDs of actions, rules and follow-ups', async () => {
  // `settings` has to be present, because `loadInboxControls` treats a response without it as an
  // error.
  vi.stubGlobal('fetch', async () =>
    Response.json({
      settings: { provider: 'imap' },
      pending: [{ id: 'a1' }],
      rules: [{ id: '07' }],
      followups: [{ id: 'f1' }],
    }),
  )
  // If IDs were read as numbers, '07' would lose its leading zero.
  expect(await loadInboxControls('inbox', signal)).toMatchObject({
    pending: [{ id: 'a1' }],
    rules: [{ id: '07' }],
    followups: [{ id: 'f1' }],
  })
})

test('an email cleanup lists emails without a sender as a separate group', async () => {
  const groups = [{ key: '', count: 3 }]
  vi.stubGlobal('fetch', async () => Response.json({ run: { id: 1 }, groups }))
  expect((await loadEmailCleanup(1, 0, signal)).groups).toMatchObject(groups)
})

import { expect, test, vi } from 'vitest'
import { loadCleanup } from './cleanup/cleanup.ts'
import { loadInboxControls } from './mailbox.ts'

const { signal } = new AbortController()

test('loading an inbox keeps the text ids of its actions, rules and follow-ups', async () => {
  vi.stubGlobal('fetch', async () =>
    Response.json({
      settings: { provider: 'imap' },
      pending: [{ id: 'a1' }],
      rules: [{ id: '07' }],
      followups: [{ id: 'f1' }],
    }),
  )
  expect(await loadInboxControls('inbox', signal)).toMatchObject({
    pending: [{ id: 'a1' }],
    rules: [{ id: '07' }],
    followups: [{ id: 'f1' }],
  })
})

test('loading a cleanup: emails without a sender are listed as a group', async () => {
  const groups = [{ key: '', count: 3 }]
  vi.stubGlobal('fetch', async () => Response.json({ run: { id: 1 }, groups }))
  expect((await loadCleanup(1, 0, signal)).groups).toMatchObject(groups)
})

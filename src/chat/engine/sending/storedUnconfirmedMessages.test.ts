import { expect, test } from 'vitest'
import { sessionStore } from '../../../lib/storage.ts'
import { loadUnconfirmedMessages, storeUnconfirmedMessages } from './storedUnconfirmedMessages.ts'

test('unconfirmed messages stored by an earlier version of the app are restored, and stored with the same field names', () => {
  const message = { requestId: 'r1', threadId: 7, text: 'Hello', files: [], sentAt: '2027-01-03' }
  const stored = { ...message, above: [31], apology: 'Failed.', isSpent: true, isBack: false }
  sessionStore.write('quorvin_unsent', JSON.stringify({ user: 5, entries: [stored] }))
  const messages = loadUnconfirmedMessages(5)
  expect(messages).toEqual([
    {
      ...message,
      idsAbove: [31],
      failureText: 'Failed.',
      willNeverBeAnswered: true,
      isReturnedToComposer: false,
    },
  ])
  storeUnconfirmedMessages(5, messages)
  expect(JSON.parse(sessionStore.read('quorvin_unsent') ?? '')).toEqual({
    user: 5,
    entries: [stored],
  })
  expect(loadUnconfirmedMessages(6)).toEqual([])
})

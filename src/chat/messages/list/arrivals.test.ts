import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { NO_ARRIVALS, detectNewMessages } from './arrivals.ts'

const createMessage = (id: string, facts: Partial<ChatMessage> = {}): ChatMessage => ({
  ...{ id, storedId: null, role: 'assistant', content: id, created_at: '' },
  ...facts,
})
const own = { locallySubmittedAt: 1 }
const question = createMessage('question', { role: 'user', ...own })
const answer = createMessage('answer', own)
const title = createMessage('title', { role: 'system' })
const reminder = createMessage('reminder')
const failure = createMessage('failure', { hasFailed: true })

const idle = { isSending: false, historyLoading: false }
const loading = { isSending: false, historyLoading: true, messages: [] }
const sending = { isSending: true, historyLoading: false, messages: [question] }

test.each([
  [
    'an answer, but not the title that loads after it',
    [
      sending,
      { ...idle, messages: [question, answer] },
      { ...idle, messages: [title, question, answer] },
    ],
    ['answer'],
  ],
  [
    'an answer that arrives together with the first question',
    [{ ...idle, messages: [question, answer] }],
    ['answer'],
  ],
  ['no messages from the history', [loading, { ...idle, messages: [reminder] }], []],
  [
    'no answer again after the history was reloaded',
    [{ ...idle, messages: [question, answer] }, loading, { ...idle, messages: [question, answer] }],
    [],
  ],
  ['that the history couldn’t be loaded', [loading, { ...idle, messages: [failure] }], ['failure']],
  [
    'messages from the assistant that arrive without a question',
    [
      loading,
      { ...idle, messages: [createMessage('old')] },
      { ...idle, messages: [createMessage('old'), reminder, createMessage('second')] },
    ],
    ['reminder', 'second'],
  ],
])('screen readers announce %s', (_what, states, latest) => {
  expect(states.reduce(detectNewMessages, NO_ARRIVALS).latest).toEqual(latest)
})

import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { readQuestion, getTextToResend } from './readQuestion.ts'

const file = { name: 'a.pdf', type: 'application/pdf', size: 9 }

const question = { id: '1', storedId: 1, role: 'user', content: '', created_at: '' } as const

const read = (message: Partial<ChatMessage>, isShared = false) => {
  const { sender, text } = readQuestion(
    { ...question, ...message },
    { isShared, user: { id: 3, name: 'Maya Lindqvist' } },
  )
  return sender === null ? text : `${sender} says ${text}`
}

test.each<[string, Partial<ChatMessage>, string]>([
  ['an author is shown', { content: 'Hello', authorName: 'Tom' }, 'Tom says Hello'],
  ['with the name left out', { content: 'TOM: Hi', authorName: 'Tom Reyes' }, 'Tom Reyes says Hi'],
  ['other words stay', { content: 'URGENT: call', authorName: 'Tom' }, 'Tom says URGENT: call'],
  ['a private one has no sender', { content: 'ANN: Hello' }, 'ANN: Hello'],
  ['marks of files are left out', { content: 'See #FILE_ID:12#' }, 'See'],
  ['so is what stands for them', { content: 'Uploaded file: a.pdf', attachments: [file] }, ''],
])('sender and text of a message: %s', (_, message, shown) => {
  expect(read(message)).toBe(shown)
})

test.each<[string, Partial<ChatMessage>, string]>([
  ['the text may name its sender', { content: 'ANN LEE: Hello' }, 'ANN LEE says Hello'],
  ['else it is the user', { content: 'Hello' }, 'Maya Lindqvist says Hello'],
  [
    'who has just sent it',
    { content: 'URGENT: call', locallySubmittedAt: 1 },
    'Maya Lindqvist says URGENT: call',
  ],
  [
    'or wrote it earlier',
    { content: 'URGENT: call', authorId: 3 },
    'Maya Lindqvist says URGENT: call',
  ],
])('in a shared conversation, %s', (_, message, shown) => {
  expect(read(message, true)).toBe(shown)
})

test.each<[string, string, Partial<ChatMessage>]>([
  ['a stored file', 'Look:\n[Attached: a.pdf]', { attachments: [{ ...file, id: 3 }] }],
  ['one that was sent just now', 'Look:', { attachments: [{ ...file, id: 3 }] }],
  [
    'one that is named already',
    'Look:\n[Attached: a.pdf] #FILE_ID:3#',
    { attachments: [{ ...file, id: 3 }] },
  ],
  ['one whose name isn’t known', 'Look:\n[Attached: a.pdf] #FILE_ID:3#', {}],
])('sending a question again includes %s', (_, content, facts) => {
  expect(getTextToResend({ ...question, content, ...facts })).toBe(
    'Look:\n[Attached: a.pdf] #FILE_ID:3#',
  )
})

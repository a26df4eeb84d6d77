/*
 * Checks how the text of a user's message is split into sender and text, and how it is rebuilt for
 * sending again. Each table row overrides a few fields of one base question, so a row lists only
 * what matters to its case. The first table runs as a private conversation, the second as a shared
 * one, and the third covers file references.
 */
import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { getSenderAndText, getTextToResend } from './readQuestion.ts'

const file = { name: 'a.pdf', type: 'application/pdf', size: 9 }

/**
 * `as const` keeps the role as the literal `user` instead of a string, so that the object fits
 * `ChatMessage` when fields are spread over it.
 */
const question = { id: '1', storedId: 1, role: 'user', content: '', created_at: '' } as const

/**
 * Joins both results into one string, so that a row can check them together. Without a sender,
 * only the text is returned, which distinguishes null from a name.
 */
const formatQuestion = (message: Partial<ChatMessage>, isShared = false) => {
  const { sender, text } = getSenderAndText(
    { ...question, ...message },
    { isShared, user: { id: 3, name: 'Maya Lindqvist' } },
  )
  return sender === null ? text : `${sender} says ${text}`
}

// An author name is enough to display a sender, even in a private conversation. A prefix is
// removed only if each of its words occurs in that name: "TOM" does in "Tom Reyes", but "URGENT"
// doesn't in "Tom".
test.each<[string, Partial<ChatMessage>, string]>([
  ['the author is displayed', { content: 'Hello', authorName: 'Tom' }, 'Tom says Hello'],
  [
    'the name of the author is removed from the text',
    { content: 'TOM: Hi', authorName: 'Tom Reyes' },
    'Tom Reyes says Hi',
  ],
  [
    'other words in capitals stay in the text',
    { content: 'URGENT: call', authorName: 'Tom' },
    'Tom says URGENT: call',
  ],
  ['a private message has no sender', { content: 'ANN: Hello' }, 'ANN: Hello'],
  ['file references are removed', { content: 'See #FILE_ID:12#' }, 'See'],
  [
    'the text that the service writes for files is removed',
    { content: 'Uploaded file: a.pdf', attachments: [file] },
    '',
  ],
])('the sender and text of a message are displayed correctly: %s', (_, message, shown) => {
  expect(formatQuestion(message)).toBe(shown)
})

// Without a known author, capitals before the colon are taken as the sender. A local submission
// time, or an author ID equal to the user's ID 3, makes the user the author, so "URGENT" stays in
// the text.
test.each<[string, Partial<ChatMessage>, string]>([
  [
    'the text can contain the name of the sender',
    { content: 'ANN LEE: Hello' },
    'ANN LEE says Hello',
  ],
  ['the user is the default sender', { content: 'Hello' }, 'Maya Lindqvist says Hello'],
  [
    'the user is the sender of a message that was just sent',
    { content: 'URGENT: call', locallySubmittedAt: 1 },
    'Maya Lindqvist says URGENT: call',
  ],
  [
    'the user is the sender of an earlier message',
    { content: 'URGENT: call', authorId: 3 },
    'Maya Lindqvist says URGENT: call',
  ],
])('in a shared conversation, %s', (_, message, shown) => {
  expect(formatQuestion(message, true)).toBe(shown)
})

// All rows must lead to the same text. In the first, the file name without an ID is removed before
// the reference is added, so the name doesn't appear twice. In the last, there are no attachments,
// so the content is returned unchanged.
test.each<[string, string, Partial<ChatMessage>]>([
  ['a stored file', 'Look:\n[Attached: a.pdf]', { attachments: [{ ...file, id: 3 }] }],
  ['a file that was just sent', 'Look:', { attachments: [{ ...file, id: 3 }] }],
  [
    'a file that the text already references',
    'Look:\n[Attached: a.pdf] #FILE_ID:3#',
    { attachments: [{ ...file, id: 3 }] },
  ],
  ['a file whose name is unknown', 'Look:\n[Attached: a.pdf] #FILE_ID:3#', {}],
])('sending a question again includes %s', (_, content, facts) => {
  expect(getTextToResend({ ...question, content, ...facts })).toBe(
    'Look:\n[Attached: a.pdf] #FILE_ID:3#',
  )
})

import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { getScreenReaderAnnouncement } from './announcementOf.ts'

const createAnswer = (content: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  ...{ id: 'a', storedId: null, role: 'assistant', content, created_at: '' },
  clientRequestId: 'r',
  ...more,
})

const LONG = 'Slate lasts longest, e.g. 80 years. '

test.each([
  [
    createAnswer('I’ve added **Call Dana** to your tasks.'),
    'Quorvin replied: I’ve added Call Dana to your tasks.',
  ],
  [createAnswer('[[REVIEW_CARD:7]]'), 'Quorvin replied'],
  [
    createAnswer('⏰ Reminder: Call Milton Bakery back.', { clientRequestId: undefined }),
    'Quorvin wrote: Reminder: Call Milton Bakery back.',
  ],
  [createAnswer(':::writing\n> Hello Dana :qv-icon:calendar:\n:::'), 'Quorvin replied: Hello Dana'],
  [
    createAnswer(`# Roofs\n\n${LONG.repeat(20)}`),
    'Quorvin replied: Roofs Slate lasts longest, e.g. 80 years.',
  ],
  [createAnswer('word '.repeat(100)), expect.stringMatching(/^.{315,318}…$/)],
  [createAnswer('Half of an', { isStopped: true }), ''],
  [
    createAnswer('Half\n\nThe connection was lost.', { hasFailed: true }),
    'The connection was lost.',
  ],
  [createAnswer('A question', { role: 'user' }), ''],
])('for %j, screen readers announce %s', (message, news) => {
  expect(getScreenReaderAnnouncement(message, 'Quorvin')).toEqual(news)
})

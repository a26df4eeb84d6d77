import { expect, test } from 'vitest'
import type { ChatMessage } from '../../engine/records.ts'
import { getAnnouncement } from './announcementOf.ts'

const answer = (content: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  ...{ id: 'a', storedId: null, role: 'assistant', content, created_at: '' },
  clientRequestId: 'r',
  ...more,
})

const LONG = 'Slate lasts longest, e.g. 80 years. '

test.each([
  [
    answer('I’ve added **Call Dana** to your tasks.'),
    'Quorvin replied: I’ve added Call Dana to your tasks.',
  ],
  [answer('[[REVIEW_CARD:7]]'), 'Quorvin replied'],
  [
    answer('⏰ Reminder: Call Milton Bakery back.', { clientRequestId: undefined }),
    'Quorvin wrote: Reminder: Call Milton Bakery back.',
  ],
  [answer(':::writing\n> Hello Dana :qv-icon:calendar:\n:::'), 'Quorvin replied: Hello Dana'],
  [
    answer(`# Roofs\n\n${LONG.repeat(20)}`),
    'Quorvin replied: Roofs Slate lasts longest, e.g. 80 years.',
  ],
  [answer('word '.repeat(100)), expect.stringMatching(/^.{315,318}…$/)],
  [answer('Half of an', { isStopped: true }), ''],
  [answer('Half\n\nThe connection was lost.', { hasFailed: true }), 'The connection was lost.'],
  [answer('A question', { role: 'user' }), ''],
])('for %j, screen readers announce %s', (message, news) => {
  expect(getAnnouncement(message, 'Quorvin')).toEqual(news)
})

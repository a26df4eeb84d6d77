import type { Topic } from '../../assistant/topics.ts'
import { LETTERS } from './letters.ts'

const WEIGHTS = ['priority', 'useful', 'skipped']

export const topics: readonly Topic[] = [
  {
    called: 'emails',
    hears:
      /\b(?:e-?mails?(?! (?:address|campaigns?))|mail|inbox|unread|attachment|needs? an answer|mailbox(?:es)?)\b/i,
    states: ['unread'],
    panel: 'email_inbox',
    example: 'Which emails need an answer?',
    entries: () =>
      LETTERS.map((letter, place) => {
        const { from_name, from_email, subject, summary, body, category, received_at } = letter
        return {
          id: `email-${place + 1}`,
          title: subject || `Email from ${from_name || 'an unknown sender'}`,
          is: [letter.is_unread && 'unread'],
          on: received_at,
          about: [from_email],
          needs: category === 'priority' ? summary : null,
          facts: { From: from_name, Says: category === 'useful' ? summary : null },
          text: body,
          weight: WEIGHTS.indexOf(category),
        }
      }).toSorted((a, b) => a.weight - b.weight),
  },
]

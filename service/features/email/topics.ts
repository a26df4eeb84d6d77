import type { Entry, Topic } from '../../assistant/topics.ts'
import { SAMPLE_EMAILS, type Email } from './emails.ts'

const WEIGHTS = ['priority', 'useful', 'skipped']

export const EMAILS: Topic = {
  called: 'emails',
  pattern:
    /\b(?:e-?mails?(?! (?:address|campaigns?))|mail|inbox|unread|attachment|needs? an answer|mailbox(?:es)?)\b/i,
  states: ['unread'],
  panel: 'email_inbox',
  example: 'Which emails need an answer?',
  entries: () =>
    SAMPLE_EMAILS.toSorted((a, b) => WEIGHTS.indexOf(a.category) - WEIGHTS.indexOf(b.category)).map(
      toEmailEntry,
    ),
}

export const topics: readonly Topic[] = [EMAILS]

export const toEmailEntry = (email: Email): Entry => {
  const { from_name, from_email, subject, summary, body, category, received_at } = email
  return {
    id: `email-${SAMPLE_EMAILS.indexOf(email) + 1}`,
    title: subject || `Email from ${from_name || 'an unknown sender'}`,
    is: [email.is_unread && 'unread'],
    on: received_at,
    about: [from_email],
    needs: category === 'priority' ? summary : null,
    facts: { From: from_name, Says: category === 'useful' ? summary : null },
    text: body,
  }
}

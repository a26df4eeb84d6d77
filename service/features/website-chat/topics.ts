/*
 * Describes website chats to the assistant: the wording that refers to them, the states to ask
 * for, and the entries built from the chat table. Entries are read from the world on each call, so
 * they follow changes to the conversations.
 */
import { titleCaseKey } from '../../../src/lib/text.ts'
import type { Topic } from '../../assistant/topics.ts'
import teamAccess from '../publishing/access.ts'
import websiteChats from './chats.ts'

export const topics: readonly Topic[] = [
  {
    called: 'website chats',
    pattern: /\b(?:the )?(?:web ?site|visitor) (?:chats?|conversations?)\b|\bvisitors?\b/i,
    states: ['active', 'closed', 'spam', 'quote request', 'tech support'],
    panel: 'website_chats',
    example: 'Which website chats ask for a quote?',
    // Without access the result is an empty list, not a refusal. A nameless visitor is titled by
    // id, and a chat without a summary falls back to its first message, if it has one.
    entries: (world) =>
      (world.use(teamAccess).getPermission('website_chats')
        ? world.use(websiteChats).all()
        : []
      ).map(({ id, status, category, summary, messages, created_at, ...visitor }) => ({
        id,
        title: visitor.visitor_name || `Visitor ${id}`,
        is: [status, titleCaseKey(category).toLowerCase()],
        on: created_at,
        needs: summary || messages[0]?.content,
        facts: { Email: visitor.visitor_email, Phone: visitor.visitor_phone },
        text: [...messages.map(({ role, content }) => `${titleCaseKey(role)}: ${content}`)].join(
          '\n\n',
        ),
      })),
  },
]

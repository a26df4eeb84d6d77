/*
 * Defines the shape of a website chat and builds the sample conversations that fill the table in
 * chats.ts. Times are given as an age in minutes and turned into timestamps when this module
 * loads, so the samples are recent whenever the service starts. A few handwritten chats cover the
 * different statuses and summary states, and a generated series of older ones makes the list long
 * enough for several pages.
 */
import { getIsoTimeMinutesAgo } from '../../company/dates.ts'

export interface Message {
  /**
   * Counts from 1 within one conversation, so the same id occurs in many conversations.
   */
  id: number
  role: 'visitor' | 'assistant' | 'system'
  content: string
  created_at: string
}

export interface Conversation {
  id: number
  visitor_name: string
  visitor_email: string
  visitor_phone: string
  visitor_ip: string
  category: 'tech_support' | 'quote_request' | 'inquiry' | 'general'
  status: 'active' | 'closed' | 'relayed' | 'spam' | 'archived'
  summary: string
  /**
   * A sample that is 'pending' becomes 'ready' through the job in chats.ts.
   */
  summary_state: 'ready' | 'pending' | 'waiting' | 'unavailable'
  summary_stale: boolean
  summary_excerpt: string
  created_at: string
  /**
   * Null until the conversation is passed on. The relay statistics in chats.ts read this time, not
   * the status 'relayed'.
   */
  relayed_at: string | null
  closed_at: string | null
  admin_notes: string | null
  /**
   * Oldest first. The list can be empty, as in the sample that is 'waiting', so code that reads
   * the first message must allow for none.
   */
  messages: Message[]
}

const HOUR_MINUTES = 60

/**
 * Creates the messages of a sample website chat, alternately from the visitor and from the
 * assistant.
 */
const createSampleMessages = (ageInMinutes: number, ...texts: string[]): Message[] =>
  texts.map((content, index) => ({
    id: index + 1,
    role: index % 2 === 0 ? 'visitor' : 'assistant',
    content,
    created_at: getIsoTimeMinutesAgo(ageInMinutes - index),
  }))

/**
 * Fills in the defaults and lets extraFields, spread last, replace any of them. The age dates both
 * the conversation and its first message, and each later message is one minute younger: an age of
 * 20 with four texts gives messages from 20, 19, 18 and 17 minutes ago. The id is left out, which
 * is why CONVERSATIONS holds partial conversations.
 */
const createSampleChat = (
  ageInMinutes: number,
  extraFields: Partial<Conversation>,
  ...texts: string[]
) => ({
  visitor_name: '',
  visitor_email: '',
  visitor_phone: '',
  visitor_ip: '203.0.113.24',
  category: 'general' as const,
  status: 'closed' as const,
  summary: '',
  summary_state: 'ready' as const,
  summary_stale: false,
  summary_excerpt: '',
  created_at: getIsoTimeMinutesAgo(ageInMinutes),
  relayed_at: null,
  closed_at: null,
  admin_notes: null,
  messages: createSampleMessages(ageInMinutes, ...texts),
  ...extraFields,
})

const OLDER_QUESTIONS = [
  'Do you also clean gutters?',
  'What does a roof check cost?',
  'Do you work in Dunmore?',
  'How long does a new roof last?',
]

export const CONVERSATIONS: Partial<Conversation>[] = [
  createSampleChat(
    20,
    {
      visitor_name: 'Joan Milton',
      visitor_email: 'joan@miltonbakery.example',
      visitor_phone: '(555) 010-0135',
      category: 'tech_support',
      status: 'active',
      summary:
        'The gutter above the bakery’s door has been leaking since the storm. She’d like someone to come by.',
    },
    'The gutter above our shop door has been leaking since the storm.',
    'I’m sorry to hear that, Joan. Is water coming into the building?',
    'No, but customers are getting wet. Could someone come this week?',
    'I’ve passed this on. Someone from Brightwater will call you today.',
  ),
  createSampleChat(
    8 * HOUR_MINUTES,
    {
      visitor_name: 'Edwin Hale',
      visitor_email: 'hale@mail.example',
      category: 'quote_request',
      status: 'relayed',
      relayed_at: getIsoTimeMinutesAgo(7 * HOUR_MINUTES),
      summary: 'Asked at night for a quote for a new garage roof, about 400 square feet.',
    },
    'Hi, how much would a new garage roof cost? It’s about 400 square feet.',
    'Most garage roofs that size cost between $2,800 and $4,200. Would you like a quote?',
    'Yes please.',
  ),
  createSampleChat(
    12,
    {
      status: 'active',
      category: 'inquiry',
      summary_state: 'pending',
      summary_excerpt: 'Can you clean the gutters before the first frost?',
    },
    'Can you clean the gutters before the first frost?',
    'Yes, we clean gutters until mid-December.',
  ),
  createSampleChat(
    26 * HOUR_MINUTES,
    {
      visitor_name: '<b>Rita</b>',
      category: 'general',
      status: 'spam',
      summary: '<script>alert("no")</script> and a link to a shop.',
    },
    '<img src=x onerror=alert(1)> Visit my shop\n\n  for 10% off',
  ),
  createSampleChat(
    30 * HOUR_MINUTES,
    {
      visitor_name: 'Paul Garrow',
      visitor_email: 'office@dunmore.example',
      category: 'inquiry',
      status: 'active',
      summary: 'Wants to know if the chapel roof can be repaired in winter.',
      summary_stale: true,
      summary_state: 'unavailable',
      admin_notes: 'Tom will call him on Monday.',
    },
    'Can you repair a slate roof in winter?',
    'Yes, on dry days above 40 °F.',
    'And who would make that call on the day?',
  ),
  createSampleChat(40 * HOUR_MINUTES, { status: 'active', summary_state: 'waiting' }),
  ...Array.from({ length: 54 }, (_, index) => {
    // The remainder keeps the index inside the list, so the questions repeat after every fourth
    // chat and the assertion holds.
    const question = OLDER_QUESTIONS[index % OLDER_QUESTIONS.length]!
    // The ages run from 50 hours at index 0 to 527 hours at index 53, so these come after the
    // handwritten chats in the sorted list. Each is closed one hour after it began. Names are
    // blank at 0, 3, 6 and so on, and quote requests fall on 1, 5, 9 and so on.
    return createSampleChat(
      (50 + index * 9) * HOUR_MINUTES,
      {
        visitor_name: index % 3 === 0 ? '' : `Visitor ${index + 1}`,
        category: index % 4 === 1 ? 'quote_request' : 'inquiry',
        closed_at: getIsoTimeMinutesAgo((49 + index * 9) * HOUR_MINUTES),
        summary: `Asked: “${question}”`,
      },
      question,
      'Thank you for asking. Here is what our team says about it.',
    )
  }),
]

import type { ChatThread, HistoryMessage } from '../../../src/chat/engine/records.ts'
import { PEOPLE } from '../../company/company.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import feedback from './feedback.ts'
import followups from './followups.ts'
import { SAMPLE_CONVERSATIONS } from './sample.ts'

export interface Conversation extends ChatThread {
  title: string
  updated_at: string
}

export interface StoredMessage extends HistoryMessage {
  id: number
  message: string
  created_at: string
}

export interface Conversations {
  threads: Table<Conversation>
  messages(threadId: number): StoredMessage[]
  /** A conversation of the samples, for those of other features. Its place in the list may change. */
  titled(title: string): Conversation
  /** Puts a message at the end of a conversation. Stored messages are never edited. */
  say(threadId: number, message: Omit<HistoryMessage, 'id'>): StoredMessage
  /** A stored answer with the question before it; refuses any other id. */
  exchange(answerId: unknown): Exchange
}

export interface Exchange {
  thread: Conversation
  question: StoredMessage
  answer: StoredMessage
}

export default function conversations(world: World): Conversations {
  const ratings = world.use(feedback)
  const additions = world.use(followups)
  const messages = new Map<number, StoredMessage[]>()
  const threads = world.table<Conversation>({
    item: 'conversation',
    blank: () => ({
      title: 'New Chat',
      user_id: PEOPLE[0].id,
      is_owner: true,
      source: 'quorvin',
      updated_at: new Date().toISOString(),
    }),
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || b.id - a.id,
  })

  const store = (threadId: number, input: Omit<HistoryMessage, 'id'>): StoredMessage => {
    const created_at = input.created_at ?? new Date().toISOString()
    const stored = { message: '', ...input, id: world.nextId(), created_at }
    const earlier = messages.get(threadId)
    if (earlier) earlier.push(stored)
    else messages.set(threadId, [stored])
    return stored
  }

  const shared: Conversations = {
    threads,
    messages: (threadId) => messages.get(threadId) ?? [],
    titled(title) {
      const thread = threads.all().find((it) => it.title === title)
      if (!thread) throw new Error(`No sample conversation is called “${title}”.`)
      return thread
    },
    say(threadId, input) {
      const stored = store(threadId, input)
      if (threads.find(threadId)) threads.change(threadId, { updated_at: stored.created_at })
      world.publish(`thread.${threadId}`, 'new-message', {
        messageId: stored.id,
        role: stored.role,
        message: stored.message,
        createdAt: stored.created_at,
        userId: stored.author_id ?? PEOPLE[0].id,
        userName: stored.author_name ?? PEOPLE[0].name,
      })
      return stored
    },
    exchange(answerId) {
      for (const thread of threads.all()) {
        const stored = shared.messages(thread.id)
        const place = stored.findIndex(({ id, role }) => id === answerId && role === 'assistant')
        const question = stored.slice(0, Math.max(0, place)).findLast(({ role }) => role === 'user')
        const answer = stored[place]
        if (question && answer) return { thread, question, answer }
      }
      throw refuse(404, 'This answer could not be found.')
    },
  }

  world.on('GET /api/chat/threads', () => ({ threads: threads.all() }))
  world.on('GET /api/chat/history', ({ query }) => {
    const { id } = threads.get(query.get('thread_id'))
    const after = Number(query.get('after_id'))
    return {
      thread: { id },
      messages: shared
        .messages(id)
        .filter((message) => message.id > after)
        .map(additions.withDisplay),
      followup_runs: additions.runsOf(id),
      feedback: Object.fromEntries(ratings),
    }
  })
  world.on('PUT /api/chat/threads/:id/rename', ({ params, json }) => {
    const title = json<{ title: string }>().title?.trim()
    if (!title) throw refuse(422, 'Give the conversation a name.')
    threads.change(params.id, { title })
  })
  world.on('PUT /api/chat/threads/:id/move', ({ params, json }) => {
    const { folder_id = null, project_id = null } = json<Conversation>()
    threads.change(params.id, { folder_id, project_id })
  })
  world.on('PUT /api/chat/threads/:id/delete', ({ params }) => {
    threads.remove(params.id)
  })
  world.on('DELETE /api/chat/threads/:id/shares/me', ({ params }) => {
    if (threads.get(params.id).share_kind !== 'direct')
      throw refuse(409, 'This conversation is your own.')
    threads.remove(params.id)
  })

  for (const { exchanges, ...thread } of SAMPLE_CONVERSATIONS) {
    const { id } = threads.add(thread)
    const last = exchanges
      .flat()
      .map((message) => store(id, message))
      .at(-1)
    if (last) threads.change(id, { updated_at: last.created_at })
  }
  return shared
}

/*
 * Stores chat conversations and their messages, and decides who may read or change them.
 * Conversations are in a table and messages in a separate map by conversation id, so the two are
 * updated in separate steps. The endpoints and other features share the same access checks:
 * reading is open to the owner, readers and project members, while owner actions add a second
 * check on top. New messages go through `addMessage`, which also tells listeners, whereas the
 * samples are stored silently at startup.
 */
import type { ChatThread, HistoryMessage } from '../../../src/chat/engine/records.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import projects from '../projects/projects.ts'
import people from '../users/people.ts'
import feedback from './feedback.ts'
import followups from './followups.ts'
import { SAMPLE_CONVERSATIONS } from './sample.ts'

export interface Conversation extends Pick<ChatThread, 'folder_id' | 'project_id' | 'source'> {
  id: number
  title: string
  updated_at: string
  user_id: number
  /** Users with whom the owner has shared the conversation. */
  readers: number[]
}

export interface StoredMessage extends HistoryMessage {
  id: number
  message: string
  created_at: string
}

export interface Conversations {
  threads: Table<Conversation>
  /** Returns the conversations that the signed-in user can read, as they are sent to the app. */
  getReadableThreads(): (Conversation & ChatThread)[]
  getMessages(threadId: number): readonly StoredMessage[]
  /**
   * Returns a conversation in which the signed-in user can read and write. Throws if they can't.
   */
  getReadableThread(id: unknown): Conversation
  /**
   * Returns a conversation that the signed-in user owns, and throws for any other. Only its owner
   * can rename, move, share or delete a conversation.
   */
  getOwnThread(id: unknown): Conversation
  /** Finds a sample conversation by its title. Other features use it for their own samples. */
  getSampleThread(title: string): Conversation
  /** Adds a message to the end of a conversation. Stored messages are never edited. */
  addMessage(threadId: number, message: Omit<HistoryMessage, 'id'>): StoredMessage
  /**
   * Returns a stored answer together with its question. Throws if there is no answer with this id.
   */
  getExchange(answerId: unknown): Exchange
}

export interface Exchange {
  thread: Conversation
  question: StoredMessage
  answer: StoredMessage
}

export default function conversations(world: World): Conversations {
  const currentSession = world.use(session)
  const { getName } = world.use(people)
  const ratings = world.use(feedback)
  const followUps = world.use(followups)
  const messages = world.map<number, readonly StoredMessage[]>()
  const threads = world.table<Conversation>({
    item: 'conversation',
    // A function, so that each new conversation gets its own time and its own `readers` array, and
    // belongs to whoever is signed in at that moment.
    blank: () => ({
      title: 'New Chat',
      user_id: currentSession.user.id,
      readers: [],
      source: 'quorvin',
      updated_at: new Date().toISOString(),
    }),
    // Newest first. ISO times in the same format sort correctly as text. With equal times, the
    // higher id comes first.
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || b.id - a.id,
  })

  // Stores a message without updating its conversation or publishing an event. The order of the
  // fields matters: the empty text is only a default that the input can replace, while the new id
  // comes after the input and always wins.
  const storeMessage = (threadId: number, input: Omit<HistoryMessage, 'id'>): StoredMessage => {
    const created_at = input.created_at ?? new Date().toISOString()
    const storedMessage = { message: '', ...input, id: world.nextId(), created_at }
    // Creates a new array instead of pushing, so a list that a caller got earlier from
    // `getMessages` doesn’t change.
    messages.set(threadId, [...(messages.get(threadId) ?? []), storedMessage])
    return storedMessage
  }

  // Access through a project isn’t stored in the conversation. It is looked up each time, so a
  // change in the project’s members takes effect at once.
  const canReadConversation = ({ user_id, readers, project_id }: Conversation) =>
    [user_id, ...readers].includes(currentSession.user.id) ||
    world.use(projects).find(project_id)?.members.includes(currentSession.user.id)

  /**
   * Returns the name of a message's author. It is only sent if other users can read the
   * conversation.
   */
  const getAuthorNameField = ({ author_id }: StoredMessage) => {
    const author_name = getName(author_id)
    // Without a name the result isn’t an object, and spreading it into the message adds no field.
    return author_name && { author_name }
  }

  const shared: Conversations = {
    threads,
    getReadableThreads: () =>
      threads
        .all()
        .filter(canReadConversation)
        .map((thread) => {
          const { user_id, readers, project_id } = thread
          const is_owner = user_id === currentSession.user.id
          // Only direct readers count here. A conversation that others can read just through its
          // project is not marked as shared.
          const isShared = readers.length > 0
          return {
            ...thread,
            is_owner,
            is_shared: isShared,
            has_collaborators: isShared,
            owner_name: getName(user_id) ?? '',
            ...(!is_owner && !project_id && { share_kind: 'direct' }),
          }
        }),
    getReadableThread(id) {
      const thread = threads.get(id)
      if (!canReadConversation(thread))
        throw refuse(403, 'This conversation isn’t shared with you.')
      return thread
    },
    // Checks read access first, so a user without access is told that the conversation isn’t
    // shared with them, and a reader is told that only the owner can do this.
    getOwnThread(id) {
      const thread = shared.getReadableThread(id)
      if (thread.user_id !== currentSession.user.id)
        throw refuse(403, 'Only the conversation owner can do this.')
      return thread
    },
    getMessages: (threadId) => messages.get(threadId) ?? [],
    getSampleThread(title) {
      const thread = threads.all().find((it) => it.title === title)
      if (!thread) throw new Error(`No sample conversation is called “${title}”.`)
      return thread
    },
    addMessage(threadId, input) {
      const storedMessage = storeMessage(threadId, input)
      // The message is stored even if no conversation has this id, and then there is no time to
      // update. Otherwise the conversation moves up in the list, since the list is sorted by this
      // time.
      if (threads.find(threadId)) threads.change(threadId, { updated_at: storedMessage.created_at })
      // Only user messages have an author. Without an `author_id`, that is the signed-in user.
      const author =
        storedMessage.role === 'user' ? (storedMessage.author_id ?? currentSession.user.id) : null
      world.publish(`thread.${threadId}`, 'new-message', {
        messageId: storedMessage.id,
        role: storedMessage.role,
        message: storedMessage.message,
        createdAt: storedMessage.created_at,
        userId: author,
        userName: storedMessage.author_name ?? getName(author),
      })
      return storedMessage
    },
    // Searches only conversations that the user can read, so an answer in any other gives the same
    // 404 as an unknown id. Ids are compared strictly, so callers must pass a number, not a string
    // of digits.
    getExchange(answerId) {
      for (const thread of threads.all().filter(canReadConversation)) {
        const threadMessages = shared.getMessages(thread.id)
        const index = threadMessages.findIndex(
          ({ id, role }) => id === answerId && role === 'assistant',
        )
        // Takes the closest user message before the answer. With a question followed by two
        // answers, both lead to that question. If the answer isn’t in this conversation, the index
        // is -1, `Math.max` makes the slice empty, and the search goes on.
        const question = threadMessages
          .slice(0, Math.max(0, index))
          .findLast(({ role }) => role === 'user')
        const answer = threadMessages[index]
        if (question && answer) return { thread, question, answer }
      }
      throw refuse(404, 'This answer could not be found.')
    },
  }

  world.on('GET /api/chat/threads', () => ({ threads: shared.getReadableThreads() }))
  world.on('GET /api/chat/history', ({ query }) => {
    const { id, readers, project_id } = shared.getReadableThread(query.get('thread_id'))
    // Unlike `is_shared` in the list, this includes project conversations, because their members
    // also need to see who wrote what.
    const isShared = readers.length > 0 || Boolean(project_id)
    const after = Number(query.get('after_id'))
    // The looked-up author name is spread before the message, so a name stored in the message
    // itself wins.
    return {
      thread: { id },
      messages: shared
        .getMessages(id)
        .filter((message) => message.id > after)
        .map((message) => ({ ...(isShared && getAuthorNameField(message)), ...message }))
        .map(followUps.addRewrittenAnswer),
      followup_runs: followUps.getThreadRuns(id),
      feedback: Object.fromEntries(ratings),
    }
  })
  world.on('PUT /api/chat/threads/:id/rename', ({ params, json }) => {
    const title = json<{ title: string }>().title?.trim()
    if (!title) throw refuse(422, 'Give the conversation a name.')
    threads.change(shared.getOwnThread(params.id).id, { title })
  })
  world.on('PUT /api/chat/threads/:id/move', ({ params, json }) => {
    // A field that isn’t sent becomes null. Sending only a folder therefore also takes the
    // conversation out of its project.
    const { folder_id = null, project_id = null } = json<Conversation>()
    threads.change(shared.getOwnThread(params.id).id, { folder_id, project_id })
  })
  world.on('PUT /api/chat/threads/:id/delete', ({ params }) => {
    threads.remove(shared.getOwnThread(params.id).id)
  })
  world.on('DELETE /api/chat/threads/:id/shares/me', ({ params }) => {
    const { id, user_id, readers } = shared.getReadableThread(params.id)
    // Only a reader can leave a conversation. The owner has to delete it instead.
    if (user_id === currentSession.user.id) throw refuse(409, 'This conversation is your own.')
    threads.change(id, { readers: readers.filter((reader) => reader !== currentSession.user.id) })
  })

  for (const { exchanges, ...thread } of SAMPLE_CONVERSATIONS) {
    const { id } = threads.add(thread)
    // Uses `storeMessage`, so loading the samples publishes no events.
    const last = exchanges
      .flat()
      .map((message) => storeMessage(id, message))
      .at(-1)
    // Sets the time to that of the last message. Otherwise a sample would keep the time at which
    // it was added and sort by that.
    if (last) threads.change(id, { updated_at: last.created_at })
  }
  return shared
}

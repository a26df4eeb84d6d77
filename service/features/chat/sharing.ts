/*
 * Lets users share a whole conversation or a single answer. Sharing a conversation replaces its
 * list of readers, while an answer goes through two calls: preview stores a draft and returns its
 * token, and send uses that token up. Both ways accept only other users from the account as
 * recipients.
 */
import { markdownToText } from '../../company/plainText.ts'
import { createDraftStore } from '../../world/drafts.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'
import conversations from './conversations.ts'

/** Endpoints for sharing conversations with other users, and for sending single answers to them. */
export default function sharing(world: World) {
  const { threads, getOwnThread, getExchange } = world.use(conversations)
  const currentSession = world.use(session)
  const { all } = world.use(people)
  const responses = createDraftStore<object>()
  const getOtherUsers = () => all().filter(({ id }) => id !== currentSession.user.id)

  // Compares with `===`, so the ID "2" as a string is rejected, and so is the current user's own
  // ID. An empty array passes; callers that need a recipient must check for that themselves.
  const requireOtherUserIds = (ids: unknown): number[] => {
    const isOtherUserId = (id: unknown) => getOtherUsers().some((person) => person.id === id)
    if (Array.isArray(ids) && ids.every(isOtherUserId)) return ids as number[]
    throw refuse(422, 'Some of these people aren’t in this account.')
  }
  // Requires the user's own conversation, not just a readable one, and refuses with 409 if it
  // belongs to a project.
  const getShareableThread = (id: string) => {
    const thread = getOwnThread(id)
    if (thread.project_id) throw refuse(409, 'This conversation is shared through its project.')
    return thread
  }

  world.on('GET /api/chat/shareable-users', () => ({ users: getOtherUsers() }))
  world.on('GET /api/chat/threads/:id/shares', ({ params }) => ({
    shares: getShareableThread(params.id).readers.map((id) => ({ id })),
  }))
  world.on('PUT /api/chat/threads/:id/shares', ({ params, json }) => {
    const { id } = getShareableThread(params.id)
    // The new list replaces the old one, so an empty `user_ids` ends the sharing with everyone.
    threads.change(id, { readers: requireOtherUserIds(json()['user_ids']) })
  })

  world.on('POST /api/shared-responses/preview', ({ json }) => {
    const { question, answer } = getExchange(json()['assistant_message_id'])
    const draft = {
      sender_name: currentSession.user.name,
      question_summary: question.message,
      assistant_response: markdownToText(answer.message),
    }
    return { draft, draft_token: responses.add(draft) }
  })
  world.on('POST /api/shared-responses/send', ({ json }) => {
    const { draft_token: token, user_ids: ids } = json()
    responses.get(token)
    const { length } = requireOtherUserIds(ids)
    if (length === 0) throw refuse(422, 'Choose who should receive this response.')
    // The draft is removed only after the recipients have passed both checks, so a request refused
    // with 422 can be repeated with the same token.
    responses.remove(token)
    return {
      message: `The response was shared with ${length} ${length > 1 ? 'people' : 'person'}.`,
    }
  })
}

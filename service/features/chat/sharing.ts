import { emailOf, PEOPLE } from '../../company/company.ts'
import { createDrafts } from '../../world/drafts.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from './conversations.ts'

const [maya, , priya] = PEOPLE
const OTHERS = PEOPLE.filter(({ id }) => id !== maya.id)

/** Who else reads a conversation, and single answers that are sent to others. */
export default function sharing(world: World) {
  const { threads, exchange } = world.use(conversations)
  const shares = new Map<number, number[]>()
  const responses = createDrafts<object>()
  for (const { id, has_collaborators } of threads.all())
    if (has_collaborators) shares.set(id, [priya.id])

  const ownThread = (id: string) => {
    const thread = threads.get(id)
    if (thread.is_owner === false)
      throw refuse(403, 'Only the conversation owner can manage who it is shared with.')
    if (thread.project_id) throw refuse(409, 'This conversation is shared through its project.')
    return thread
  }

  world.on('GET /api/chat/shareable-users', () => ({
    users: OTHERS.map((person) => ({ ...person, email: emailOf(person) })),
  }))
  world.on('GET /api/chat/threads/:id/shares', ({ params }) => ({
    shares: (shares.get(ownThread(params.id).id) ?? []).map((id) => ({ id })),
  }))
  world.on('PUT /api/chat/threads/:id/shares', ({ params, json }) => {
    const { id } = ownThread(params.id)
    const chosen = knownPeople(json()['user_ids'])
    shares.set(id, chosen)
    threads.change(id, { has_collaborators: chosen.length > 0, is_shared: chosen.length > 0 })
  })

  world.on('POST /api/shared-responses/preview', ({ json }) => {
    const { question, answer } = exchange(json()['assistant_message_id'])
    const draft = {
      sender_name: maya.name,
      question_summary: question.message,
      assistant_response: answer.message,
    }
    return { draft, draft_token: responses.keep(draft) }
  })
  world.on('POST /api/shared-responses/send', ({ json }) => {
    const { draft_token: token, user_ids: ids } = json()
    responses.get(token)
    const { length } = knownPeople(ids)
    if (length === 0) throw refuse(422, 'Choose who should receive this response.')
    responses.use(token)
    return {
      message: `The response was shared with ${length} ${length > 1 ? 'people' : 'person'}.`,
    }
  })
}

function knownPeople(ids: unknown): number[] {
  const isKnown = (id: unknown) => OTHERS.some((person) => person.id === id)
  if (Array.isArray(ids) && ids.every(isKnown)) return ids as number[]
  throw refuse(422, 'Some of these people don’t belong to this account.')
}

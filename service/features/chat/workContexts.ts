/*
 * Serves the remembered work around a conversation: GET picks the context that fits the
 * conversation and adds the titles of linked conversations, and POST changes links, seen changes
 * and preferences. The contexts are in a world table and the preferences in a local array, and
 * both endpoints share them. A change to the links must carry the current revision and raises it
 * by one. Marking changes as seen and revoking a preference need no revision.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from './conversations.ts'

interface Change {
  /**
   * Compared with the client's cursor, so a new change needs a higher ID than those already seen.
   * Otherwise the next "seen" would remove it.
   */
  observation_id: number
  kind: string
  source_id: string
}

interface WorkContext {
  id: number
  title: string
  scope: 'project' | 'private'
  revision: number
  links: { id: number; kind: string; source_id: string }[]
  changes_since_last_delivery: Change[]
  decisions: { id: number; topic: string; quote: string }[]
  commitments: { id: number; text: string; state: string }[]
}

/**
 * Endpoints for projects and other work that spans several conversations, with the decisions and
 * changes that the assistant remembers.
 */
export default function workContexts(world: World) {
  const { threads, getReadableThread, getSampleThread } = world.use(conversations)
  const getThreadIdByTitle = (title: string) => String(getSampleThread(title).id)
  // Takes a new ID on each call, because unlinking finds a link by its own ID and not by what it
  // points to.
  const createThreadLink = (title: string) => ({
    id: world.nextId(),
    kind: 'thread',
    source_id: getThreadIdByTitle(title),
  })
  const contexts = world.table<WorkContext>({
    item: 'work',
    blank: { revision: 1, links: [], changes_since_last_delivery: [], decisions: [] },
    sample: [
      {
        title: 'Harbor Street roof',
        scope: 'project',
        links: [
          createThreadLink('Harbor Street: order list'),
          createThreadLink('Shingle prices compared'),
          { id: world.nextId(), kind: 'invoice', source_id: '2041' },
        ],
        changes_since_last_delivery: [
          {
            observation_id: 31,
            kind: 'thread',
            source_id: getThreadIdByTitle('Harbor Street: order list'),
          },
          { observation_id: 28, kind: 'invoice', source_id: '2041' },
        ],
        decisions: [
          { id: 1, topic: 'Color', quote: 'Slate gray, the same as on Dunmore Hill.' },
          { id: 2, topic: 'Order', quote: 'Order now. Waiting until January saves too little.' },
        ],
        commitments: [
          { id: 1, text: 'Order the flashing by Thursday', state: 'in_progress' },
          { id: 2, text: 'Call Dana about the start', state: 'waiting' },
        ],
      },
      { title: 'Winter marketing', scope: 'private', commitments: [] },
    ],
  })
  let preferences = [
    { id: 1, text: 'Amounts without cents', expires_at: null },
    { id: 2, text: 'No calls before eight', expires_at: dateTimeFromNow(60).slice(0, 10) },
  ]

  world.on('GET /api/work-continuity/contexts', ({ query }) => {
    const thread = getReadableThread(query.get('thread_id')).id
    const requestedContextId = query.get('context_id')
    // The check of `kind` matters because IDs of different kinds can be equal: invoice "2041" must
    // not match a conversation with the ID 2041. `source_id` is text, hence the conversion.
    const isLinkedToThread = ({ links }: WorkContext) =>
      links.some(({ kind, source_id }) => kind === 'thread' && Number(source_id) === thread)
    // A requested context wins. Otherwise it's the first one linked to the conversation, and
    // failing that the first one in the table, so a conversation without links still gets a
    // context.
    const current = requestedContextId
      ? contexts.get(requestedContextId)
      : (contexts.all().find(isLinkedToThread) ?? contexts.all()[0])
    return {
      current: current && { ...current, sources: current.links.flatMap(getSourcesFromThreadLink) },
      available_contexts: contexts.all().map(({ id, title }) => ({ id, title })),
      working_preferences: preferences,
    }
  })
  // Returns an array of one or no entries for `flatMap`. Invoices, and conversations for which no
  // title is found, are left out.
  const getSourcesFromThreadLink = ({ kind, source_id: id }: WorkContext['links'][number]) => {
    const title = kind === 'thread' && threads.find(id)?.title
    return title ? [{ kind, id, data: { title } }] : []
  }

  world.on('POST /api/work-continuity/contexts', ({ json }) => {
    const input = json<Asked>()
    // Comes before the context is looked up, because preferences don't belong to a context.
    if (input.action === 'revoke_preference') {
      preferences = preferences.filter(({ id }) => id !== input.id)
      return
    }
    const {
      id,
      revision,
      links,
      changes_since_last_delivery: changes,
    } = contexts.get(input.context_id)
    if (input.action === 'seen') {
      // With a cursor of 28, change 31 stays and change 28 goes. Without a cursor, all changes
      // with a positive ID stay.
      const isNew = (change: Change) => change.observation_id > (input.cursor ?? 0)
      contexts.change(id, { changes_since_last_delivery: changes.filter(isNew) })
      return
    }
    // Keeps two windows from overwriting each other. If both have loaded revision 1, the first
    // change raises it to 2 and the second is refused.
    if (input.revision !== revision)
      throw refuse(409, {
        message: 'This work has changed since you opened it. Refresh it and try again.',
      })
    const { kind = 'thread', source_id = '' } = input
    // Builds a new list instead of changing the stored one, so that links and revision are
    // replaced together below.
    const next =
      input.action === 'link'
        ? [...links, { id: world.nextId(), kind, source_id }]
        : links.filter((link) => link.id !== input.id)
    contexts.change(id, { links: next, revision: revision + 1 })
  })
}

interface Asked {
  action: 'link' | 'unlink' | 'seen' | 'revoke_preference'
  context_id: number
  revision: number
  kind: string
  source_id: string
  id: number
  cursor: number
}

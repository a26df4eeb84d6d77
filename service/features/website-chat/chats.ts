/*
 * Keeps the table of website chat conversations and answers the widget endpoints that list, open,
 * annotate and delete them. Reading the list needs some access to 'website_chats', while changing
 * notes or deleting needs the level 'work', which is looked up again on each request. The same
 * table feeds the counts handed to marketing and the statistics of the list. Conversations whose
 * summary is pending when the table is created get one from a delayed job.
 */
import { getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import marketing from '../home/marketing.ts'
import teamAccess from '../publishing/access.ts'
import { CONVERSATIONS, type Conversation } from './sample.ts'
import websites from './websites.ts'

/** Simulated time that the service needs to summarize a conversation, in milliseconds. */
const SUMMARY_MS = 10_000

/**
 * Endpoints for the conversations that visitors have had with the chat on the company's websites.
 */
export default function websiteChats(world: World): Table<Conversation> {
  const chats = world.table<Conversation>({
    item: 'conversation',
    sample: CONVERSATIONS,
    // Newest first. The timestamps are compared as text, which gives the order in time only while
    // they share one ISO format.
    sort: (a, b) => b.created_at.localeCompare(a.created_at),
  })
  const accessRules = world.use(teamAccess)
  const canEditWebsiteChats = () => accessRules.getPermission('website_chats') === 'work'
  const requireChatEditPermission = () => {
    if (!canEditWebsiteChats())
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
  }
  const countChats = (test: (chat: Conversation) => boolean) => chats.all().filter(test).length

  world.use(marketing).registerCounts('website_chats', () => ({
    active: countChats(({ status }) => status === 'active'),
    quote_requests: countChats(({ category }) => category === 'quote_request'),
  }))

  // Only conversations present at this moment get a job. One in the state 'waiting' or
  // 'unavailable' is left as it is.
  for (const { id, summary_state } of chats.all())
    if (summary_state === 'pending')
      world.jobs.start(SUMMARY_MS, () =>
        chats.change(id, {
          summary: 'Asks whether the gutters can be cleaned before the first frost.',
          summary_state: 'ready',
        }),
      )

  world.on('GET /api/widget/conversations/list', ({ query }) => {
    if (!accessRules.getPermission('website_chats'))
      throw refuse(403, 'You can’t see website chats.')
    const { rows, pagination } = paginate(chats.all(), query, 25)
    const dayAgo = getIsoTimeMinutesAgo(24 * 60)
    const weekAgo = getIsoTimeMinutesAgo(7 * 24 * 60)
    // The rows leave out messages, phone, IP address and notes; the endpoint for a single
    // conversation returns them. The statistics run over the whole table, so they don't change
    // with the page or the query.
    return {
      data: rows.map(({ messages, visitor_phone, visitor_ip, admin_notes, ...chat }) => ({
        ...chat,
        message_count: messages.length,
      })),
      meta: {
        current_page: pagination.current_page,
        has_more: pagination.has_more,
        total: pagination.total,
        stats: {
          total: chats.all().length,
          today: countChats(({ created_at }) => created_at > dayAgo),
          tech_support_7d: countChats(
            ({ category, created_at }) => category === 'tech_support' && created_at > weekAgo,
          ),
          pending_relay: countChats(({ status, relayed_at }) => status === 'active' && !relayed_at),
          relayed: countChats(({ relayed_at }) => relayed_at !== null),
        },
        embed: world.use(websites).getEmbedSettings(),
        can_work: canEditWebsiteChats(),
      },
    }
  })
  world.on('GET /api/widget/conversations/:id/full', ({ params }) => {
    const { messages, ...conversation } = chats.get(params.id)
    return {
      conversation: { ...conversation, message_count: messages.length },
      messages,
      can_work: canEditWebsiteChats(),
    }
  })
  world.on('POST /api/widget/conversations/:id/notes', ({ params, json }) => {
    requireChatEditPermission()
    // A body without notes stores an empty text, not null.
    chats.change(params.id, { admin_notes: json<{ notes: string }>().notes ?? '' })
  })
  world.on('DELETE /admin/widget/conversations/:id', ({ params }) => {
    requireChatEditPermission()
    chats.remove(params.id)
  })
  return chats
}

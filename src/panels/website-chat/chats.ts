import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import {
  flag,
  id,
  list,
  optional,
  number,
  withDefault,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { formatDateTime, parseTimeFromService, formatTimeAgo } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

const summaryFields = {
  summary: text,
  /** "pending" while a summary is being written, "waiting" before the visitor's first message. */
  summary_state: text,
  /** Whether there are messages that are newer than the summary. */
  summary_stale: flag,
  /** The visitor's latest message, as long as there is no summary. */
  summary_excerpt: text,
}

export const readConversation = object({
  id,
  visitor_name: text,
  visitor_email: text,
  visitor_phone: text,
  visitor_ip: text,
  category: text,
  status: text,
  message_count: number,
  ...summaryFields,
  created_at: text,
  relayed_at: text,
  closed_at: text,
  admin_notes: text,
})

export type WebsiteConversation = Read<typeof readConversation>

/** Settings for the widget on a website. */
const readEmbed = object({
  api_url: text,
  widget_key: text,
  accent: text,
  title: text,
  company: text,
  logo: text,
})

export type WidgetEmbed = Read<typeof readEmbed>

const readStats = object({
  total: number,
  today: number,
  tech_support_7d: number,
  pending_relay: number,
  relayed: number,
})

/** Whether the user can dismiss conversations and edit notes. */
const readCanWork = withDefault(flag, true)

const readList = object({
  data: list(readConversation),
  meta: object({
    has_more: flag,
    total: number,
    stats: readStats,
    embed: optional(readEmbed),
    can_work: readCanWork,
  }),
})

type ChatsMeta = Read<typeof readList>['meta']

const readMessage = object({ id: text, role: text, content: text, created_at: text })

export type WebsiteChatMessage = Read<typeof readMessage>

const readTranscript = object({
  conversation: readConversation,
  messages: list(readMessage),
  can_work: readCanWork,
})

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to load conversations',
})

const PER_PAGE = 25

export async function loadWebsiteChats(page: number, signal?: AbortSignal) {
  const { data: items, meta } = await request('/api/widget/conversations/list', {
    query: { page, per_page: PER_PAGE },
    signal,
    read: readList,
  })
  return { items, hasMore: meta.has_more, meta }
}

/**
 * Subtracts a dismissed conversation from the totals. The result is displayed until the totals are
 * reloaded.
 */
export const decrementChatTotals = (meta: ChatsMeta): ChatsMeta => ({
  ...meta,
  total: Math.max(0, meta.total - 1),
  stats: { ...meta.stats, total: Math.max(0, meta.stats.total - 1) },
})

export const loadTranscript = (conversationId: number, signal?: AbortSignal) =>
  request(path`/api/widget/conversations/${conversationId}/full`, {
    signal,
    read: readTranscript,
    ...getDefaultErrorMessageOptions('Failed to load conversation'),
  })

export const dismissChat = (conversationId: number) =>
  request(path`/admin/widget/conversations/${conversationId}`, {
    method: 'DELETE',
    ...getDefaultErrorMessageOptions('Dismiss failed'),
  })

/**
 * Saves the notes on a conversation. Before that, passes the latest stored notes to
 * `throwIfChanged`, which throws an error if another user has changed them.
 */
export async function saveChatNotes(
  conversationId: number,
  notes: string,
  throwIfChanged: (latest: string) => void,
) {
  const { conversation } = await loadTranscript(conversationId)
  throwIfChanged(conversation.admin_notes)
  await request(path`/api/widget/conversations/${conversationId}/notes`, {
    method: 'POST',
    json: { notes },
    ...getDefaultErrorMessageOptions('Save failed'),
  })
}

/**
 * Returns the numbers of the pages, starting at 1, that have conversations with a pending summary.
 */
export const getPageNumbersWithPendingSummaries = (
  chats: readonly WebsiteConversation[],
): number[] => [
  ...new Set(
    chats.flatMap(({ summary_state: state }, index) =>
      state === 'pending' ? Math.floor(index / PER_PAGE) + 1 : [],
    ),
  ),
]

/**
 * Returns `chats` with the summaries of `latestChats`. Other fields of `latestChats` are ignored.
 */
export function mergeChatSummaries(
  chats: readonly WebsiteConversation[],
  latestChats: readonly WebsiteConversation[],
): WebsiteConversation[] {
  const byId = new Map(latestChats.map((chat) => [chat.id, chat]))
  const fields = Object.keys(summaryFields) as (keyof typeof summaryFields)[]
  return chats.map((chat) => {
    const latestChat = byId.get(chat.id)
    if (!latestChat || fields.every((name) => latestChat[name] === chat[name])) return chat
    return { ...chat, ...Object.fromEntries(fields.map((name) => [name, latestChat[name]])) }
  })
}

export const getVisitorName = ({ visitor_name: name }: WebsiteConversation) => name || 'Anonymous'

/** Formats the category of a conversation, for example as "tech support". */
export const formatChatCategory = (category: string) => category.replaceAll('_', ' ') || 'general'

const CATEGORY_TONES: Record<string, Tone> = {
  tech_support: 'error',
  quote_request: 'warning',
  inquiry: 'info',
}
export const getCategoryTone = (category: string): Tone => CATEGORY_TONES[category] ?? 'neutral'

const STATUS_TONES: Record<string, Tone> = {
  closed: 'neutral',
  relayed: 'info',
  spam: 'neutral',
  archived: 'neutral',
}
export const getChatStatusTone = (status: string): Tone => STATUS_TONES[status] ?? 'success'

/** Formats a date and time, for example as "Mar 5, 3:07 PM". */
export const formatChatTimestamp = (time: string) =>
  formatDateTime(time, { year: false, ifNoZone: 'local' })

export function formatChatAge(time: string, now = Date.now()): string {
  const date = parseTimeFromService(time, { ifNoZone: 'local' })
  return date ? formatTimeAgo(date, new Date(now)) : ''
}

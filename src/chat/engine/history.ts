import { cutText } from '../../lib/text.ts'
import type { Conversation } from './conversation.ts'
import { fetchFileMetadataBatch } from './fileMetadata.ts'
import { filesIn, toChatMessage } from './historyMessages.ts'
import { localMessage } from './localMessage.ts'
import { showProjectOf } from './places.ts'
import { idOf, isFields, listOf } from './read.ts'
import type { ChatMessage, ChatThread, FollowupRun, HistoryMessage } from './records.ts'
import { service } from './service.ts'
import { titleOf, withTitle } from './title.ts'

interface ChatHistoryReply {
  thread?: { id?: unknown }
  messages?: unknown
  followup_runs?: unknown
  feedback?: unknown
}

/** Loads the stored messages of the open conversation and puts them in place of those shown. */
export async function loadHistory(conversation: Conversation, threadId: number): Promise<void> {
  if (conversation.getState().threadId !== threadId) return
  const isSameVisit = conversation.capture()
  const isNewestLoad = conversation.historyLoads.take()
  const isCurrent = () => isSameVisit() && isNewestLoad()
  conversation.setState({ historyLoading: true })
  try {
    await load(conversation, threadId, isCurrent)
  } catch (error) {
    if (!isCurrent()) return
    console.error('Error loading chat history:', error)
    conversation.append(localMessage('assistant', '⚙️ Error loading chat history.'))
  } finally {
    if (isCurrent()) conversation.setState({ historyLoading: false })
  }
}

async function load(conversation: Conversation, threadId: number, isCurrent: () => boolean) {
  const { ports } = conversation
  const reply = await service<ChatHistoryReply>('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 30_000,
  })
  if (!isCurrent()) return
  const owner = reply.thread?.id
  if (owner !== undefined && idOf(owner) !== threadId)
    throw new Error('History response belongs to a different conversation')

  const stored = listOf<HistoryMessage>(reply.messages).filter(isFields)
  if (Array.isArray(reply.followup_runs))
    ports.followups.hydrate(threadId, reply.followup_runs as FollowupRun[])
  ports.background.restore(threadId, stored)

  const files = await fetchFileMetadataBatch(filesIn(stored))
  if (!isCurrent()) return
  const feedback = isFields(reply.feedback) ? reply.feedback : {}
  const messages = stored.map((message, index) =>
    toChatMessage(message, index, { threadId, files, feedback }),
  )

  const thread = await findThread(conversation, threadId)
  if (!isCurrent()) return
  await showProjectOf(conversation, idOf(thread?.project_id), isCurrent)
  if (!isCurrent()) return
  const title = messages.length > 0 ? (titleOf(thread) ?? titleFrom(messages)) : null
  conversation.setState({ messages: withTitle(messages, title), filing: {} })
}

async function findThread({ threads }: Conversation, threadId: number) {
  const isWanted = ({ id }: ChatThread) => id === threadId
  return threads.getState().threads.find(isWanted) ?? (await threads.load()).find(isWanted)
}

function titleFrom(messages: readonly ChatMessage[]): string {
  const question = messages.find(({ role }) => role === 'user')?.content ?? ''
  const start = cutText(question, 50).replace(/<[^>]*>/g, '')
  return start.trim() || 'New conversation'
}

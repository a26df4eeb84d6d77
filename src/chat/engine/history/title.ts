import { shortenText } from '../../../lib/text.ts'
import type { Conversation } from '../conversation.ts'
import { localMessage } from '../localMessage.ts'
import type { ChatMessage, ChatThread } from '../records.ts'

/**
 * Returns the messages with the conversation's title above them, or without one if `title` is null.
 * The title is displayed as a message with the role `system`, and is the only one.
 */
export function replaceTitleMessage(
  messages: readonly ChatMessage[],
  title: string | null,
): ChatMessage[] {
  const otherMessages = messages.filter(({ role }) => role !== 'system')
  if (!title) return otherMessages
  const content = `Chat Topic: "${title.replace(/\s+/g, ' ')}".`
  const shownTitle = messages.find(
    (message) => message.role === 'system' && message.content === content,
  )
  return [shownTitle ?? localMessage('system', content, 'title'), ...otherMessages]
}

/**
 * Returns the title of a conversation, or null if it has none yet. The service calls new
 * conversations "New Chat" or "..." until it has generated a title.
 */
export function getCustomThreadTitle(thread: ChatThread | undefined): string | null {
  const title = thread?.title?.trim()
  return title && title !== 'New Chat' && title !== '...' ? title : null
}

/** Returns a title for a conversation that has none yet. */
export function getTitleFromFirstQuestion(messages: readonly ChatMessage[]): string {
  const question = messages.find(({ role }) => role === 'user')?.content ?? ''
  const start = shortenText(question, 50).replace(/<[^>]*>/g, '')
  return start.trim() || 'New conversation'
}

export function showTitleAboveMessages(
  { getState, setState }: Conversation,
  thread: ChatThread | undefined,
): void {
  const { messages } = getState()
  const title = getCustomThreadTitle(thread)
  if (title && messages.length > 0) setState({ messages: replaceTitleMessage(messages, title) })
}

/**
 * Updates the conversation's title after an answer. If the conversation belongs to the open
 * project, also puts it at the top of the project's list, which may not contain it yet.
 */
export async function reloadThreadTitle(conversation: Conversation): Promise<void> {
  const isCurrent = conversation.createVisitCheck()
  const threads = await conversation.threads.load()
  if (!isCurrent()) return
  const { threadId, project } = conversation.getState()
  const thread = threads.find(({ id }) => id === threadId)
  showTitleAboveMessages(conversation, thread)
  if (!project || !thread || thread.project_id !== project.project.id) return
  const otherThreads = project.threads.filter(({ id }) => id !== threadId)
  conversation.setState({ project: { ...project, threads: [thread, ...otherThreads] } })
}

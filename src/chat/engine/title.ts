import type { Conversation } from './conversation.ts'
import { localMessage } from './localMessage.ts'
import type { ChatMessage, ChatThread } from './records.ts'

/** Puts the conversation's title above its messages; without a title, takes the old one away. */
export function withTitle(messages: readonly ChatMessage[], title: string | null): ChatMessage[] {
  const others = messages.filter(({ role }) => role !== 'system')
  return title ? [localMessage('system', `Chat Topic: "${title}".`, 'title'), ...others] : others
}

/** The service names new conversations "New Chat" or "..." until it has found a title. */
export function titleOf(thread: ChatThread | undefined): string | null {
  const title = thread?.title?.trim()
  return title && title !== 'New Chat' && title !== '...' ? title : null
}

/** An answer may have given the conversation its title. */
export async function refreshTitle(conversation: Conversation): Promise<void> {
  const isCurrent = conversation.capture()
  const threads = await conversation.threads.load()
  const { threadId, messages } = conversation.getState()
  const title = titleOf(threads.find(({ id }) => id === threadId))
  if (isCurrent() && title) conversation.setState({ messages: withTitle(messages, title) })
}

import type { ChatState } from '../../engine/contract.ts'
import { GONE } from '../../engine/localMessage.ts'
import type { ComposerCore } from './core.ts'
import { isSameFile } from './stash.ts'

/** Keeps attached files with their conversation until the user returns to it. */
export function leaveFiles({ left }: ComposerCore, chat: ChatState, files: readonly File[]): void {
  const conversation = nameOf(chat)
  if (files.length > 0) left.set(conversation, [...files, ...(left.get(conversation) ?? [])])
}

export function takeLeftFiles({ left }: ComposerCore, chat: ChatState): readonly File[] {
  const conversation = nameOf(chat)
  const files = left.get(conversation) ?? []
  left.delete(conversation)
  return files
}

/**
 * Files that were attached and sent in one conversation are removed from the others, because the
 * user wants to send them only once.
 */
export function forgetLeftFiles({ left }: ComposerCore, sent: readonly File[]): void {
  for (const [conversation, files] of left)
    left.set(
      conversation,
      files.filter((file) => !sent.some((other) => isSameFile(file, other))),
    )
}

const nameOf = (chat: ChatState): string =>
  isBlank(chat) || chat.threadId === null ? `new ${chat.filing.projectId}` : String(chat.threadId)

/**
 * Whether this is a new conversation without messages. A deleted one counts, too, so that its files
 * move to a new one.
 */
export const isBlank = ({ threadId, messages }: ChatState): boolean =>
  messages.some(({ id }) => id === GONE) || (threadId === null && messages.length === 0)

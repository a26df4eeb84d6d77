import type { ChatState } from '../../engine/contract.ts'
import { GONE } from '../../engine/localMessage.ts'
import type { ComposerCore } from './core.ts'
import { isSameFile } from './stash.ts'

/** Files stay with their conversation: whoever has only looked at another one finds them again. */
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

/** What was chosen once more, for a message in another conversation, is meant once. */
export function forgetLeftFiles({ left }: ComposerCore, sent: readonly File[]): void {
  for (const [conversation, files] of left)
    left.set(
      conversation,
      files.filter((file) => !sent.some((other) => isSameFile(file, other))),
    )
}

const nameOf = (chat: ChatState): string =>
  isBlank(chat) || chat.threadId === null ? `new ${chat.filing.projectId}` : String(chat.threadId)

/** One that is gone has nothing of its own any more: what was to go there goes into a new one. */
export const isBlank = ({ threadId, messages }: ChatState): boolean =>
  messages.some(({ id }) => id === GONE) || (threadId === null && messages.length === 0)

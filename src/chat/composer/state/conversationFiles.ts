import type { ChatState } from '../../engine/contract.ts'
import { GONE_MESSAGE_ID } from '../../engine/localMessage.ts'
import type { ComposerCore } from './core.ts'
import { includesSameFile } from './stash.ts'

/** Stores the files that are attached in a conversation until the user returns to it. */
export function rememberConversationFiles(
  { filesByConversation }: ComposerCore,
  chat: ChatState,
  files: readonly File[],
): void {
  const conversation = getConversationKey(chat)
  if (files.length > 0)
    filesByConversation.set(conversation, [
      ...files,
      ...(filesByConversation.get(conversation) ?? []),
    ])
}

export function removeAndReturnConversationFiles(
  { filesByConversation }: ComposerCore,
  chat: ChatState,
): readonly File[] {
  const conversation = getConversationKey(chat)
  const files = filesByConversation.get(conversation) ?? []
  filesByConversation.delete(conversation)
  return files
}

/**
 * Called when files are sent. If the same files are still attached in other conversations, removes
 * them there, because the user wants to send them only once.
 */
export function forgetSentFiles(
  { filesByConversation }: ComposerCore,
  sentFiles: readonly File[],
): void {
  for (const [conversation, files] of filesByConversation)
    filesByConversation.set(
      conversation,
      files.filter((file) => !includesSameFile(sentFiles, file)),
    )
}

const getConversationKey = (chat: ChatState): string =>
  isNewOrDeletedConversation(chat) || chat.threadId === null
    ? `new ${chat.newThreadDestination.projectId}`
    : String(chat.threadId)

/**
 * Whether this is a new conversation without messages. A deleted conversation counts as one, too,
 * so that its files move to the next new conversation.
 */
export const isNewOrDeletedConversation = ({ threadId, messages }: ChatState): boolean =>
  messages.some(({ id }) => id === GONE_MESSAGE_ID) || (threadId === null && messages.length === 0)

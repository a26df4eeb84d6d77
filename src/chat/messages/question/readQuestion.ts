import { appendFileReference } from '../../composer/state/text.ts'
import { parseFileIdTokens } from '../../engine/history/fileTokens.ts'
import type { SessionUser } from '../../../lib/session.ts'
import type { ChatMessage } from '../../engine/records.ts'

interface ReaderContext {
  /** Whether other people can read the conversation, too. Each message then names its sender. */
  isShared: boolean
  user: SessionUser | undefined
}

/**
 * Matches the sender's name in a message from another person. The service writes it in capitals
 * before the text, followed by a colon.
 */
const PREFIX = /^(\p{Lu}[\p{Lu}\s]+):\s*/u

/** Returns the text of a user's message, and its sender if that is displayed. */
export function getSenderAndText(
  message: ChatMessage,
  { isShared, user }: ReaderContext,
): { sender: string | null; text: string } {
  const text = getTextWithoutFileTokens(message)
  const { authorName, authorId, locallySubmittedAt } = message
  if (!authorName && !isShared) return { sender: null, text }
  const isOwn = locallySubmittedAt || (authorId && authorId === user?.id)
  const author = authorName || (isOwn ? user?.name : undefined)
  const [prefix = '', name = ''] = PREFIX.exec(text) ?? []
  const hasNamePrefix = prefix !== '' && (!author || containsOnlyNameParts(name, author))
  return {
    sender: author || name.trim() || user?.name || 'Team member',
    text: hasNamePrefix ? text.slice(prefix.length) : text,
  }
}

/** Returns the text of a user's message without references to attached files. */
export const getTextWithoutFileTokens = ({ content, attachments = [] }: ChatMessage) =>
  attachments.length > 0 || content.includes('#FILE_ID:')
    ? parseFileIdTokens(content).cleanContent
    : content

/**
 * Returns the text with references to all attached files, as the composer inserts them. The service
 * needs the references to find the files.
 */
export function getTextToResend(question: ChatMessage): string {
  const { content, attachments = [] } = question
  if (attachments.length === 0) return content
  // Remove file names without an ID, because the service can't find the files by name.
  const text = content.includes('#FILE_ID:')
    ? content
    : getTextWithoutFileTokens(question).replace(NAMED_FILE, '')
  return attachments.reduce(
    (text, { id, name }) => (id ? appendFileReference(text, id, name) : text),
    text,
  )
}

const NAMED_FILE = /\n?\[Attached: [^\]]*\]/g

/**
 * Whether the text before the colon is the sender's name, or a part of it. For example, "URGENT" in
 * "URGENT: call Ann" isn't a name.
 */
function containsOnlyNameParts(prefix: string, name: string): boolean {
  const words = name.toUpperCase().split(/\s+/)
  return prefix
    .trim()
    .split(/\s+/)
    .every((word) => words.includes(word))
}

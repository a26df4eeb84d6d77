import { referToFile } from '../../composer/state/text.ts'
import { parseFileIdTokens } from '../../engine/history/fileTokens.ts'
import type { SessionUser } from '../../../lib/session.ts'
import type { ChatMessage } from '../../engine/records.ts'

interface Readers {
  /** Other people read the conversation too, so each message says who wrote it. */
  isShared: boolean
  user: SessionUser | undefined
}

/** A name in capitals and a colon, which the service writes before other people's words. */
const PREFIX = /^(\p{Lu}[\p{Lu}\s]+):\s*/u

/** What a user's message says, and who says it, where that is shown. */
export function readQuestion(
  message: ChatMessage,
  { isShared, user }: Readers,
): { sender: string | null; text: string } {
  const text = questionText(message)
  const { authorName, authorId, locallySubmittedAt } = message
  if (!authorName && !isShared) return { sender: null, text }
  const isOwn = locallySubmittedAt || (authorId && authorId === user?.id)
  const author = authorName || (isOwn ? user?.name : undefined)
  const [prefix = '', name = ''] = PREFIX.exec(text) ?? []
  const isNamed = prefix !== '' && (!author || isPartOf(name, author))
  return {
    sender: author || name.trim() || user?.name || 'Team member',
    text: isNamed ? text.slice(prefix.length) : text,
  }
}

/** Without the marks that stand for attached files. */
export const questionText = ({ content, attachments = [] }: ChatMessage) =>
  attachments.length > 0 || content.includes('#FILE_ID:')
    ? parseFileIdTokens(content).cleanContent
    : content

/** The same as the composer would write it, with all files: the service finds them by their marks. */
export function textToSend(question: ChatMessage): string {
  const { content, attachments = [] } = question
  if (attachments.length === 0) return content
  // Without its mark, the name of a file attaches nothing.
  const words = content.includes('#FILE_ID:')
    ? content
    : questionText(question).replace(NAMED_FILE, '')
  return attachments.reduce(
    (text, { id, name }) => (id ? referToFile(text, id, name) : text),
    words,
  )
}

const NAMED_FILE = /\n?\[Attached: [^\]]*\]/g

/** Whether these are words of the name: "URGENT: call Ann" is not written by somebody called so. */
function isPartOf(prefix: string, name: string): boolean {
  const words = name.toUpperCase().split(/\s+/)
  return prefix
    .trim()
    .split(/\s+/)
    .every((word) => words.includes(word))
}

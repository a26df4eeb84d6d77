import { stripMarkdown } from '../../../lib/stripMarkdown.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { GONE_MESSAGE_ID, LOAD_ERROR_MESSAGE_ID } from '../../engine/localMessage.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { getAnswerTextForCopy } from '../body/text/answerContent.ts'

/** Maximum length of an announcement, in characters. Users can navigate to the answer for more. */
const MAX_LENGTH = 300

/**
 * What screen readers announce when a message has arrived. Only messages from the assistant are
 * announced.
 */
export function getScreenReaderAnnouncement(message: ChatMessage, persona: string): string {
  const { role, content, isStopped, clientRequestId } = message
  if (role !== 'assistant') return ''
  if (isFailureMessage(message)) return content.slice(content.lastIndexOf('\n') + 1)
  if (isStopped) return ''
  const verb = clientRequestId ? 'replied' : 'wrote'
  return [`${persona} ${verb}`, shortenAnswerForAnnouncement(content)].filter(Boolean).join(': ')
}

export const isFailureMessage = ({ id, hasFailed }: ChatMessage): boolean =>
  hasFailed === true || id === LOAD_ERROR_MESSAGE_ID || id === GONE_MESSAGE_ID

function shortenAnswerForAnnouncement(answer: string): string {
  const text = stripMarkdown(getAnswerTextForCopy(answer))
  if (text.length <= MAX_LENGTH) return text
  const [first] = new Intl.Segmenter('en', { granularity: 'sentence' }).segment(text)
  return truncateWithEllipsis(first?.segment.trim() ?? '', MAX_LENGTH)
}

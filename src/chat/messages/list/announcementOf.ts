import { plainMarkdown } from '../../../lib/plainMarkdown.ts'
import { ellipsis } from '../../../lib/text.ts'
import { GONE, LOAD_ERROR } from '../../engine/localMessage.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { wordsOf } from '../body/text/wordsOf.ts'

/** Maximum length of an announcement, in characters. Users can navigate to the answer for more. */
const MAX = 300

/**
 * What screen readers announce when a message has arrived. Only messages from the assistant are
 * announced.
 */
export function announcementOf(message: ChatMessage, persona: string): string {
  const { role, content, isStopped, clientRequestId } = message
  if (role !== 'assistant') return ''
  if (isFailure(message)) return content.slice(content.lastIndexOf('\n') + 1)
  if (isStopped) return ''
  const what = clientRequestId ? 'replied' : 'wrote'
  return [`${persona} ${what}`, shorten(content)].filter(Boolean).join(': ')
}

export const isFailure = ({ id, hasFailed }: ChatMessage): boolean =>
  hasFailed === true || id === LOAD_ERROR || id === GONE

function shorten(answer: string): string {
  const words = plainMarkdown(wordsOf(answer))
  if (words.length <= MAX) return words
  const [first] = new Intl.Segmenter('en', { granularity: 'sentence' }).segment(words)
  return ellipsis(first?.segment.trim() ?? '', MAX)
}

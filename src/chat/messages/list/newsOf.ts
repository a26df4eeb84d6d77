import { plainMarkdown } from '../../../lib/plainMarkdown.ts'
import { ellipsis } from '../../../lib/text.ts'
import { GONE, LOAD_ERROR } from '../../engine/localMessage.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { splitMessageCards } from '../body/text/cards.ts'

/** So much is heard in one go; who wants more of an answer goes there. */
const MOST = 300

/** The news of a conversation, by its last message. */
export function newsOf(last: ChatMessage | undefined, persona: string): string {
  if (last?.role !== 'assistant') return ''
  const isFailure = last.hasFailed || last.id === LOAD_ERROR || last.id === GONE
  if (isFailure) return last.content.slice(last.content.lastIndexOf('\n') + 1)
  if (!last.locallySubmittedAt || last.isStopped) return ''
  return [`${persona} has answered`, inShort(last.content)].filter(Boolean).join(': ')
}

function inShort(answer: string): string {
  const texts = splitMessageCards(answer).map((part) => (part.kind === 'md' ? part.text : ''))
  const words = plainMarkdown(texts.join('\n'))
  if (words.length <= MOST) return words
  const [first] = new Intl.Segmenter('en', { granularity: 'sentence' }).segment(words)
  return ellipsis(first?.segment.trim() ?? '', MOST)
}

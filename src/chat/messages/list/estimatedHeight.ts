import type { ChatMessage } from '../../engine/records.ts'

const LINE = 24
const CHARACTER = 7.2
const BETWEEN_PARAGRAPHS = 12
/** Height of everything around the text, in pixels. */
const FRAME = { user: 48, assistant: 92, system: 24 }

const textHeights = new WeakMap<ChatMessage, number>()

/**
 * Estimates the height of a message. The better the estimate, the less the scroll bar changes under
 * the pointer when messages render for the first time.
 */
export function estimatedHeight(message: ChatMessage, width: number): number {
  const known = textHeights.get(message)
  if (known !== undefined) return known
  const heightOf = (line: string) =>
    line ? Math.ceil((line.length * CHARACTER) / width) * LINE : BETWEEN_PARAGRAPHS
  const height = message.content
    .split('\n')
    .reduce((sum, line) => sum + heightOf(line), FRAME[message.role])
  textHeights.set(message, height)
  return height
}

import type { ChatMessage } from '../../engine/records.ts'

const LINE_HEIGHT = 24
const CHARACTER_WIDTH = 7.2
const PARAGRAPH_GAP = 12
/** Height of everything around a message's text, such as its buttons, in pixels. */
const SURROUNDING_HEIGHT = { user: 48, assistant: 92, system: 24 }

/**
 * Estimates so far. They are kept even if the width changes, because they only have to be roughly
 * right until the message renders.
 */
const estimatedHeights = new WeakMap<ChatMessage, number>()

/**
 * Estimates the height of a message. The better the estimate, the less the scroll bar changes under
 * the pointer when messages render for the first time.
 */
export function estimateMessageHeight(message: ChatMessage, width: number): number {
  const cachedHeight = estimatedHeights.get(message)
  if (cachedHeight !== undefined) return cachedHeight
  const estimateWrappedLineHeight = (line: string) =>
    line ? Math.ceil((line.length * CHARACTER_WIDTH) / width) * LINE_HEIGHT : PARAGRAPH_GAP
  const height = message.content
    .split('\n')
    .reduce((sum, line) => sum + estimateWrappedLineHeight(line), SURROUNDING_HEIGHT[message.role])
  estimatedHeights.set(message, height)
  return height
}

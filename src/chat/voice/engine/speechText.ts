import { shortenText } from '../../../lib/text.ts'

/** Minimum length of a streaming text, in characters, before its first part is spoken. */
const MIN_LENGTH = 100
const MIN_SENTENCE_END = 60
const MAX_UNFINISHED_LENGTH = 300
const MAX_PIECE_LENGTH = 4400
/**
 * Matches the pauses at which a streaming text can be split. A period after a digit at the end of
 * the text isn't one, because it may be a decimal point.
 */
const ENDS = /[.!?]+\s|(?<!\d)[.!?]+$|[,;:]+\s/g
const SEPARATORS = '\n.!?;:, '

/**
 * Splits off the beginning of a streaming text that can already be spoken. Returns null if more
 * text has to arrive first.
 */
export function splitOffSpeakableText(text: string): { piece: string; rest: string } | null {
  if (text.length < MIN_LENGTH) return null
  const ends = [...text.matchAll(ENDS)]
  const last = ends.findLast(({ index }) => index >= MIN_SENTENCE_END)
  if (last) return splitTextAt(text, last.index + last[0].length)
  if (text.length <= MAX_UNFINISHED_LENGTH) return null
  const space = text.lastIndexOf(' ', 200)
  return space > 100 ? splitTextAt(text, space) : null
}

const splitTextAt = (text: string, end: number) => ({
  piece: text.slice(0, end),
  rest: text.slice(end),
})

/**
 * Splits a complete text into parts of at most `limit` characters, if possible after a punctuation
 * mark or a space.
 */
export function splitSpeechText(text: string, limit = MAX_PIECE_LENGTH): string[] {
  const pieces: string[] = []
  let rest = text.trim()
  while (rest) {
    const end = findSpeechChunkEnd(rest, limit)
    pieces.push(rest.slice(0, end).trim())
    rest = rest.slice(end)
  }
  return pieces.filter(Boolean)
}

function findSpeechChunkEnd(text: string, limit: number): number {
  if (text.length <= limit) return text.length
  for (let end = limit; end > Math.floor(limit * 0.65); end--)
    if (SEPARATORS.includes(text.charAt(end - 1))) return end
  return shortenText(text, limit).length || limit
}

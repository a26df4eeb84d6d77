import { findFencedCode } from './fences.ts'

/** The parts of a finished answer: text, and placeholders that are replaced by cards. */
export type CardSegment =
  | { kind: 'md'; text: string }
  | { kind: 'card'; reviewId: number }
  | { kind: 'email_triage'; runUuid: string; offset: number }
  | { kind: 'email_export'; runUuid: string }
  | { kind: 'video_file'; fileId: number }

const CARD_PLACEHOLDER =
  /\[\[(?:REVIEW_CARD:(\d+)|EMAIL_TRIAGE_RUN:([\da-f-]{36}):(\d+)|EMAIL_EXPORT_RUN:([\da-f-]{36})|VIDEO_FILE:(\d+))\]\]/gi

export function splitMessageCards(message: string): CardSegment[] {
  const text = stripFindingsJson(message)
  const isInCode = createInsideCodeBlockCheck(text)
  const segments: CardSegment[] = []
  let from = 0
  const addTextSegmentUntil = (end: number) => {
    if (text.slice(from, end).trim()) segments.push({ kind: 'md', text: text.slice(from, end) })
  }
  for (const mark of text.matchAll(CARD_PLACEHOLDER)) {
    if (isInCode(mark.index)) continue
    addTextSegmentUntil(mark.index)
    segments.push(readCardPlaceholder(mark))
    from = mark.index + mark[0].length
  }
  addTextSegmentUntil(text.length)
  return segments
}

/**
 * Matches the end of a streaming text if it may be the beginning of a card placeholder ("[[…]]") or
 * of the "===QV_…" marker before JSON data. Hiding it from the first character on ensures that the
 * displayed text never gets shorter.
 */
const PARTIAL_PLACEHOLDER = /(?:\[(?:\[[\w:-]*\]?)?|(?<![^\n])(?:==?|===(?:QV?|QV_\w*=*)?))$/

/**
 * Removes the placeholders of cards, such as "[[…]]", from a streaming answer. The cards are
 * displayed when the answer is finished.
 */
export function removeCardPlaceholders(text: string): string {
  const isInCode = text.includes('[[') ? createInsideCodeBlockCheck(text) : () => false
  return text
    .replace(CARD_PLACEHOLDER, (mark, ...found) => (isInCode(Number(found.at(-2))) ? mark : ''))
    .replace(PARTIAL_PLACEHOLDER, '')
}

function readCardPlaceholder([
  ,
  review,
  triage,
  offset,
  collected,
  video,
]: RegExpMatchArray): CardSegment {
  if (review) return { kind: 'card', reviewId: Number(review) }
  if (triage) return { kind: 'email_triage', runUuid: triage, offset: Number(offset) }
  if (collected) return { kind: 'email_export', runUuid: collected }
  return { kind: 'video_file', fileId: Number(video) }
}

/**
 * Returns a function that checks whether an offset is in a code block. A placeholder in code is
 * only an example.
 */
function createInsideCodeBlockCheck(text: string): (offset: number) => boolean {
  const blocks: { start: number; end: number }[] = []
  for (let code = findFencedCode(text); code; code = findFencedCode(text, code.end))
    blocks.push(code)
  return (offset) => blocks.some(({ start, end }) => start <= offset && offset < end)
}

const BEGIN = '===QV_FINDINGS_JSON_BEGIN==='
const END = '===QV_FINDINGS_JSON_END==='

/**
 * Removes the findings of a review that the assistant appends to an answer as JSON, because only
 * other programs need them.
 */
export function stripFindingsJson(text: string): string {
  const begin = text.indexOf(BEGIN)
  if (begin < 0) return text
  const before = text.slice(0, begin).trimEnd()
  const end = text.indexOf(END, begin)
  if (end < 0) return before
  return `${before}\n\n${text.slice(end + END.length).trimStart()}`.trim()
}

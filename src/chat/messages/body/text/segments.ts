import { detectCodeLanguage } from '../code/detectCodeLanguage.ts'
import { removeCardPlaceholders } from './cards.ts'
import { findFencedCode, getLanguage } from './fences.ts'
import { preprocessMessageMarkdown } from './preprocess.ts'

/** A part of an answer. Its ID stays the same while the answer is streaming. */
export type Segment =
  | { type: 'text'; id: string; content: string }
  | { type: 'code'; id: string; content: string; language: string; isComplete: boolean }

/**
 * Splits an answer, or a part of it, at its code blocks. `codeCount` is the number of code blocks
 * in earlier parts. Code in lists and quotes stays with the text around it.
 */
export function splitIntoTextAndCode(text: string, codeCount = 0): Segment[] {
  const segments: Segment[] = []
  let from = 0
  const addTextSegment = (content: string) => {
    const isBlank = content.trim() === ''
    if (!isBlank)
      segments.push({ type: 'text', id: `text-${codeCount}`, content: content.replace(/^\n+/, '') })
  }
  for (let code = findFencedCode(text); code; code = findFencedCode(text, code.end)) {
    if (code.prefix) continue
    addTextSegment(text.slice(from, code.start))
    // While the first line of a code block is still streaming, display the text after the fence as
    // code, because it isn't necessarily the language.
    const isOpening = !text.includes('\n', code.start)
    const content = isOpening ? code.info : code.code
    segments.push({
      type: 'code',
      id: `code-${codeCount}`,
      content,
      language: (!isOpening && getLanguage(code.info)) || detectCodeLanguage(content),
      isComplete: code.isClosed,
    })
    codeCount++
    from = code.end
  }
  addTextSegment(text.slice(from))
  return segments
}

/**
 * Up to this length in characters, a streaming answer is processed completely whenever new text
 * arrives. In longer answers, the result for the finished beginning is cached, and only the rest is
 * processed again.
 */
const MIN_OPEN_LENGTH = 2000

/**
 * Returns a function that cleans up a streaming answer and splits it into segments, without
 * placeholders for cards. With each call, only the end of the answer is processed again.
 */
export function createIncrementalAnswerParser(): (answer: string) => readonly Segment[] {
  let before = ''
  /**
   * The beginning of the answer that can no longer change, because no Markdown is open at its end:
   * its length (`at`) and its segments.
   */
  let finishedPart: { at: number; segments: readonly Segment[] } = { at: 0, segments: [] }
  let nextCheckLength = MIN_OPEN_LENGTH

  const parseMessageSegments = (text: string) => {
    const { segments } = finishedPart
    const count = segments.filter(({ type }) => type === 'code').length
    const newSegments = splitIntoTextAndCode(preprocessMessageMarkdown(text), count)
    return joinSegments(segments, newSegments.map(removeSegmentPlaceholders))
  }
  const cacheSegmentsOfFinishedPart = (answer: string) => {
    nextCheckLength = answer.length + MIN_OPEN_LENGTH / 2
    const blankLine = answer.lastIndexOf('\n\n', answer.length - MIN_OPEN_LENGTH / 4)
    if (blankLine < finishedPart.at) return
    const at = blankLine + 2
    const part = answer.slice(finishedPart.at, at)
    if (!REMOVABLE_START.test(answer[at] ?? '\n') && areMarkdownBlocksClosed(part))
      finishedPart = { at, segments: parseMessageSegments(part) }
  }

  return (answer) => {
    if (!answer.startsWith(before)) {
      finishedPart = { at: 0, segments: [] }
      nextCheckLength = MIN_OPEN_LENGTH
    }
    before = answer
    if (answer.length > nextCheckLength) cacheSegmentsOfFinishedPart(answer)
    return parseMessageSegments(answer.slice(finishedPart.at))
  }
}

const removeSegmentPlaceholders = (segment: Segment): Segment =>
  segment.type === 'text'
    ? { ...segment, content: removeCardPlaceholders(segment.content) }
    : segment

function joinSegments(
  finishedSegments: readonly Segment[],
  newSegments: Segment[],
): readonly Segment[] {
  const last = finishedSegments.at(-1)
  const [next, ...rest] = newSegments
  if (last?.type !== 'text' || next?.type !== 'text') return [...finishedSegments, ...newSegments]
  return [
    ...finishedSegments.slice(0, -1),
    { ...last, content: last.content + next.content },
    ...rest,
  ]
}

/**
 * Matches the first character of text that may be removed later, such as a tool call. Don't split
 * the answer right before such text, because removing it merges the blank lines around it.
 */
const REMOVABLE_START = /[\n<[:]/

/**
 * Test text that is appended to an answer to find out whether a tool call, draft or code block is
 * still open at its end. If so, the test text itself is converted differently.
 */
const PROBE = 'a ]>\n:::\n:qv-icon:dot:'
const PROBE_OUTSIDE = preprocessMessageMarkdown(PROBE)

const areMarkdownBlocksClosed = (text: string) =>
  preprocessMessageMarkdown(text + PROBE).endsWith(PROBE_OUTSIDE)

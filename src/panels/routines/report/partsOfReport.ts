import { RESEARCH_COVERAGE_MARKER } from './reportText.ts'

const PART = 8000

/** Notes, and addresses that links name: they belong to all of the report. */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m
const HEADING = /^#{1,6}\s/
const PARAGRAPH = /^(?:\p{L}|\*\*)/u
const FENCE = /^ {0,3}(`{3,}|~{3,})/
const OPEN_COMMENT = /^ {0,3}<!--(?!.*-->)/

/**
 * Cuts a long report where a heading or a paragraph begins. Each part reads alone as it does within
 * the whole; the closing section is one.
 */
export function partsOfReport(report: string): readonly string[] {
  if (report.length < 2 * PART || DEFINITION.test(report)) return [report]
  const parts: string[] = []
  let start = 0
  let at = 0
  let isAfterBlank = true
  /** Ends the code or the remark around. */
  let end: string | null = null
  for (const line of report.split('\n')) {
    const words = line.trim()
    const isClosing = end === null && words === RESEARCH_COVERAGE_MARKER
    const isStart = HEADING.test(line) || (isAfterBlank && PARAGRAPH.test(line))
    if (isClosing || (end === null && isStart && at - start >= PART)) {
      parts.push(report.slice(start, at))
      start = at
    }
    if (isClosing) break
    if (end === null) end = FENCE.exec(line)?.[1] ?? (OPEN_COMMENT.test(line) ? '-->' : null)
    else if (end === '-->' ? line.includes(end) : isFenceOf(words, end)) end = null
    isAfterBlank = words === ''
    at += line.length + 1
  }
  return [...parts, report.slice(start)]
}

const isFenceOf = (words: string, fence: string) =>
  words.startsWith(fence) && words === fence.charAt(0).repeat(words.length)

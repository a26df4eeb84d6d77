import { RESEARCH_COVERAGE_MARKER } from './reportText.ts'

const PART_LENGTH = 8000

/**
 * Matches definitions of footnotes and links. A report with definitions isn't split into parts,
 * because any part may refer to them.
 */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m
const HEADING = /^#{1,6}\s/
const PARAGRAPH = /^(?:\p{L}|\*\*)/u
const FENCE = /^ {0,3}(`{3,}|~{3,})/
const OPEN_COMMENT = /^ {0,3}<!--(?!.*-->)/

/**
 * Splits a long report at headings and paragraphs into parts that look the same when they are
 * rendered separately. The section about research coverage at the end is never split.
 */
export function splitLongReport(report: string): readonly string[] {
  if (report.length < 2 * PART_LENGTH || DEFINITION.test(report)) return [report]
  const parts: string[] = []
  let start = 0
  let offset = 0
  let isAfterBlank = true
  /** The line that ends the current code block or HTML comment. Null outside of them. */
  let closingMarker: string | null = null
  for (const line of report.split('\n')) {
    const trimmedLine = line.trim()
    const isClosing = closingMarker === null && trimmedLine === RESEARCH_COVERAGE_MARKER
    const isStart = HEADING.test(line) || (isAfterBlank && PARAGRAPH.test(line))
    if (isClosing || (closingMarker === null && isStart && offset - start >= PART_LENGTH)) {
      parts.push(report.slice(start, offset))
      start = offset
    }
    if (isClosing) break
    if (closingMarker === null)
      closingMarker = FENCE.exec(line)?.[1] ?? (OPEN_COMMENT.test(line) ? '-->' : null)
    else if (
      closingMarker === '-->'
        ? line.includes(closingMarker)
        : isClosingCodeFence(trimmedLine, closingMarker)
    )
      closingMarker = null
    isAfterBlank = trimmedLine === ''
    offset += line.length + 1
  }
  return [...parts, report.slice(start)]
}

const isClosingCodeFence = (line: string, fence: string) =>
  line.startsWith(fence) && line === fence.charAt(0).repeat(line.length)

import type { Id } from '../record/review.ts'
import type { Severity } from '../record/vocabulary.ts'
import type { PlacedFinding } from './placedFinding.ts'

export interface TextHighlight {
  findingId: Id
  severity: Severity
  risk: string
}

export interface Segment {
  /** Position of this segment in the document's whole text. */
  offset: number
  text: string
  highlight?: TextHighlight
}

export interface HighlightedText {
  pages: readonly (readonly Segment[])[]
  /**
   * Maps each finding to the one whose highlight covers its text: itself or, if clauses overlap, an
   * earlier one.
   */
  highlightedFindingIdByFinding: ReadonlyMap<Id, Id>
}

interface Span {
  start: number
  end: number
  highlight: TextHighlight
}

/**
 * Divides the text into pages and segments, and highlights the clauses of the findings. If
 * clauses overlap, only the first one is highlighted.
 */
export function highlightFindingsInText(
  text: string,
  findings: readonly PlacedFinding[],
): HighlightedText {
  const { spans, highlightedFindingIdByFinding } = findHighlightedSpans(text, findings)
  let pageStart = 0
  const pages = text.split('\f').map((page) => {
    const pageEnd = pageStart + page.length
    const segments = splitPageIntoSegments(text, pageStart, pageEnd, spans)
    // Skip the page break.
    pageStart = pageEnd + 1
    return segments
  })
  return { pages, highlightedFindingIdByFinding }
}

/**
 * Returns the clauses to highlight, in the order of the text. If clauses overlap, it leaves out the
 * later one, and `highlightedFindingIdByFinding` maps its finding to the earlier one.
 */
function findHighlightedSpans(text: string, findings: readonly PlacedFinding[]) {
  const spans: Span[] = []
  const highlightedFindingIdByFinding = new Map<Id, Id>()
  const candidateSpans = findings
    .flatMap(({ id, severity, risk, anchor, range }) => {
      // The service hasn't found a unique place for this clause, so its range may be wrong.
      const hasUncertainRange = anchor !== null && !anchor.anchored
      if (!range || range.start >= text.length || hasUncertainRange) return []
      return [{ ...range, highlight: { findingId: id, severity, risk } }]
    })
    .toSorted((span, otherSpan) => span.start - otherSpan.start)
  for (const span of candidateSpans) {
    const last = spans.at(-1)
    const isCovered = last !== undefined && span.start < last.end
    if (!isCovered) spans.push(span)
    highlightedFindingIdByFinding.set(
      span.highlight.findingId,
      (isCovered ? last : span).highlight.findingId,
    )
  }
  return { spans, highlightedFindingIdByFinding }
}

/** Splits the text of a page at the start and end of each highlighted clause. */
function splitPageIntoSegments(
  text: string,
  pageStart: number,
  pageEnd: number,
  spans: readonly Span[],
): Segment[] {
  const segments: Segment[] = []
  /** End of the last segment. The next one starts there. */
  let offset = pageStart
  function addSegmentUpTo(end: number, highlight?: TextHighlight) {
    if (end <= offset) return
    segments.push({ offset, text: text.slice(offset, end), ...(highlight && { highlight }) })
    offset = end
  }
  for (const span of spans) {
    if (span.end <= pageStart || span.start >= pageEnd) continue
    // A clause can begin on an earlier page, or end on a later one.
    addSegmentUpTo(Math.max(pageStart, span.start))
    addSegmentUpTo(Math.min(pageEnd, span.end), span.highlight)
  }
  addSegmentUpTo(pageEnd)
  return segments
}

import type { Box, Id, ReviewFinding, WordBox } from '../record/review.ts'
import type { Severity } from '../record/vocabulary.ts'

/** The properties of a finding that determine how it is highlighted in the document. */
export type PlacedFinding = Pick<ReviewFinding, 'id' | 'severity' | 'risk' | 'range' | 'anchor'>

/**
 * Returns whether two lists of findings have the same highlights, even if other properties have
 * changed.
 */
export const haveSameHighlights = (
  findings: readonly PlacedFinding[],
  otherFindings: readonly PlacedFinding[],
): boolean =>
  findings.length === otherFindings.length &&
  findings.every((one, index) => {
    const other = otherFindings[index]
    return (
      one.id === other?.id &&
      one.severity === other.severity &&
      one.risk === other.risk &&
      one.range === other.range &&
      one.anchor === other.anchor
    )
  })

/** A rectangle on a page. A finding's highlight consists of one or more of them. */
export interface PageMark extends Box {
  finding: PlacedFinding
  /** Whether this is the first rectangle of its finding. The Tab key only stops there. */
  isFirst: boolean
}

/** Returns the highlights of all findings, by page number. */
export function getHighlightsByPage(
  findings: readonly PlacedFinding[],
  words: readonly WordBox[],
): ReadonlyMap<number, readonly PageMark[]> {
  const pages = new Map<number, PageMark[]>()
  for (const finding of findings)
    getFindingHighlightBoxes(finding, words).forEach((box, index) => {
      const mark = { ...box, finding, isFirst: index === 0 }
      const marks = pages.get(box.page)
      if (marks) marks.push(mark)
      else pages.set(box.page, [mark])
    })
  return pages
}

function getFindingHighlightBoxes(
  { anchor, range }: PlacedFinding,
  words: readonly WordBox[],
): readonly Box[] {
  if (anchor && !anchor.anchored) return []
  if (anchor?.boxes.length) return anchor.boxes
  return range ? wordRectsForRange(words, range.start, range.end) : []
}

/** Returns the rectangles that highlight a range of the document's text: one for each line. */
export function wordRectsForRange(
  words: readonly WordBox[],
  start: number,
  end: number,
): readonly Box[] {
  const pages = new Map<number, WordBox[]>()
  for (let index = findWordIndexEndingAfter(words, start); index < words.length; index++) {
    const word = words[index]
    if (!word || word.start >= end) break
    if (word.end <= start) continue
    const pageWords = pages.get(word.page)
    if (pageWords) pageWords.push(word)
    else pages.set(word.page, [word])
  }
  return [...pages]
    .toSorted(([one], [other]) => one - other)
    .flatMap(([, found]) => groupWordsIntoLines(found).map(getBoundingBox))
}

/**
 * Returns the index of the first word that ends after `start`. Uses a binary search, because long
 * documents have too many words to check them all for each finding.
 */
function findWordIndexEndingAfter(words: readonly WordBox[], start: number): number {
  let [low, high] = [0, words.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if ((words[middle]?.end ?? 0) <= start) low = middle + 1
    else high = middle
  }
  return low
}

/** Groups words into lines. Some words are slightly higher or lower than the rest of their line. */
function groupWordsIntoLines<Word extends Pick<Box, 'y' | 'h'>>(words: readonly Word[]): Word[][] {
  const lines: Word[][] = []
  let [y, tolerance] = [0, -1]
  for (const word of words) {
    const line = lines.at(-1)
    if (line && Math.abs(word.y - y) <= tolerance) {
      line.push(word)
      continue
    }
    lines.push([word])
    y = word.y
    tolerance = Math.max(2, (word.h || 10) / 2)
  }
  return lines
}

function getBoundingBox(words: readonly Box[]): Box {
  const x = Math.min(...words.map((word) => word.x))
  const y = Math.min(...words.map((word) => word.y))
  const right = Math.max(...words.map((word) => word.x + word.w))
  const bottom = Math.max(...words.map((word) => word.y + word.h))
  return { page: words[0]?.page ?? 0, x, y, w: right - x, h: bottom - y }
}

export interface TextMark {
  findingId: Id
  severity: Severity
  risk: string
}

export interface Segment {
  /** Position of this segment in the document's whole text. */
  offset: number
  text: string
  mark?: TextMark
}

export interface MarkedText {
  pages: readonly (readonly Segment[])[]
  /**
   * Maps each finding to the one whose highlight covers its text: itself or, if clauses overlap, an
   * earlier one.
   */
  coveringFindings: ReadonlyMap<Id, Id>
}

interface Span {
  start: number
  end: number
  mark: TextMark
}

/**
 * Divides the text into pages and segments, and marks the clauses of the findings. If clauses
 * overlap, only the first one is marked.
 */
export function highlightFindingsInText(
  text: string,
  findings: readonly PlacedFinding[],
): MarkedText {
  const spans: Span[] = []
  const coveringFindings = new Map<Id, Id>()
  const candidateSpans = findings
    .flatMap(({ id, severity, risk, anchor, range }) =>
      range && range.start < text.length && (!anchor || anchor.anchored)
        ? [{ ...range, mark: { findingId: id, severity, risk } }]
        : [],
    )
    .toSorted((one, other) => one.start - other.start)
  for (const span of candidateSpans) {
    const last = spans.at(-1)
    const covering = last && span.start < last.end ? last : span
    if (covering === span) spans.push(span)
    coveringFindings.set(span.mark.findingId, covering.mark.findingId)
  }

  let offset = 0
  let spanIndex = 0
  const pages = text.split('\f').map((page) => {
    const start = offset
    const end = start + page.length
    const segments: Segment[] = []
    const addSegmentUpTo = (endOffset: number, mark?: TextMark) => {
      if (endOffset > offset)
        segments.push({ offset, text: text.slice(offset, endOffset), ...(mark && { mark }) })
      offset = Math.max(offset, endOffset)
    }
    for (let span = spans[spanIndex]; span && span.start < end; span = spans[spanIndex]) {
      addSegmentUpTo(Math.max(start, span.start))
      addSegmentUpTo(Math.min(end, span.end), span.mark)
      // Keep the current mark for the next page if it continues after the page break.
      if (span.end > end) break
      spanIndex++
    }
    addSegmentUpTo(end)
    offset = end + 1
    return segments
  })
  return { pages, coveringFindings }
}

import type { Box, WordBox } from '../record/review.ts'
import type { PlacedFinding } from './placedFinding.ts'

/** A box that highlights a finding on a page. A finding has one for each line of its text. */
export interface HighlightBox extends Box {
  finding: PlacedFinding
  /** Whether this is the first box of its finding. The Tab key only stops there. */
  isFirst: boolean
}

/** Returns the boxes of all findings, by page number. */
export function getHighlightsByPage(
  findings: readonly PlacedFinding[],
  words: readonly WordBox[],
): ReadonlyMap<number, readonly HighlightBox[]> {
  const highlights = findings.flatMap((finding) =>
    getFindingBoxes(finding, words).map((box, index): HighlightBox => ({
      ...box,
      finding,
      isFirst: index === 0,
    })),
  )
  return groupByPage(highlights)
}

function getFindingBoxes(
  { anchor, range }: PlacedFinding,
  words: readonly WordBox[],
): readonly Box[] {
  // The service hasn't found a unique place for this clause, so its range may be wrong.
  if (anchor && !anchor.anchored) return []
  if (anchor?.boxes.length) return anchor.boxes
  return range ? wordRectsForRange(words, range.start, range.end) : []
}

/**
 * Returns the boxes around a range of the document's text: one for each line. `words` must be in the
 * order of the text.
 */
export function wordRectsForRange(
  words: readonly WordBox[],
  start: number,
  end: number,
): readonly Box[] {
  return [...groupByPage(getWordsInRange(words, start, end))]
    .toSorted(([pageNumber], [otherPageNumber]) => pageNumber - otherPageNumber)
    .flatMap(([, pageWords]) => groupWordsIntoLines(pageWords).map(getBoundingBox))
}

function getWordsInRange(words: readonly WordBox[], start: number, end: number): WordBox[] {
  const wordsInRange: WordBox[] = []
  for (let index = findWordIndexEndingAfter(words, start); index < words.length; index++) {
    const word = words[index]
    if (!word || word.start >= end) break
    // Leave out words whose end is missing in the response. It is then 0.
    if (word.end > start) wordsInRange.push(word)
  }
  return wordsInRange
}

/**
 * Returns the index of the first word that ends after `start`. Uses a binary search, because long
 * documents have too many words to check them all for each finding. This requires that the words'
 * ends are in ascending order.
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

function groupByPage<Item extends { page: number }>(items: readonly Item[]): Map<number, Item[]> {
  const pages = new Map<number, Item[]>()
  for (const item of items) {
    const pageItems = pages.get(item.page)
    if (pageItems) pageItems.push(item)
    else pages.set(item.page, [item])
  }
  return pages
}

/** Groups words into lines. Some words are slightly higher or lower than the rest of their line. */
function groupWordsIntoLines<Word extends Pick<Box, 'y' | 'h'>>(words: readonly Word[]): Word[][] {
  const lines: Word[][] = []
  for (const word of words) {
    const line = lines.at(-1)
    const firstWord = line?.[0]
    const tolerance = Math.max(2, (firstWord?.h || 10) / 2)
    if (firstWord && Math.abs(word.y - firstWord.y) <= tolerance) line.push(word)
    else lines.push([word])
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

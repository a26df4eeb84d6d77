/*
 * Checks how text ranges of findings become boxes on pages and segments of text. Findings pass
 * through `readDocumentReview` first, so the tests start from the field names of the response.
 * Boxes come from the shared `WORDS`, while the text tests pass their own strings.
 */
import { expect, test } from 'vitest'
import { readDocumentReview, type WordBox } from '../record/review.ts'
import { getHighlightsByPage, wordRectsForRange } from './pageHighlights.ts'
import { highlightFindingsInText } from './textHighlights.ts'

/**
 * Ids follow the argument order, starting at 1, so the expected values below can refer to findings
 * by position.
 */
const createFindings = (...findings: object[]) =>
  readDocumentReview({
    findings: findings.map((finding, index) => ({ id: index + 1, ...finding })),
  }).findings

const createRange = (start: number, end: number) => ({
  clause_offset_start: start,
  clause_offset_end: end,
})

const createWord = (page: number, start: number, x: number, y: number): WordBox => ({
  page,
  start,
  end: start + 4,
  x,
  y,
  w: 40,
  h: 10,
})
/**
 * One space separates neighboring words, so they cover 0–4, 5–9, 10–14 and 15–19, with exclusive
 * ends. The second word is 4 lower than the first, which is within the tolerance of 5 (half the
 * height). The third is 20 lower and starts a new line.
 */
const WORDS = [
  createWord(1, 0, 0, 0),
  createWord(1, 5, 50, 4),
  createWord(1, 10, 0, 20),
  createWord(2, 15, 0, 0),
]

test.each([
  ['one letter of a word', 3, 4, [[1, 0, 0, 40, 10]]],
  ['words of uneven height in one line', 0, 9, [[1, 0, 0, 90, 14]]],
  [
    'two lines',
    5,
    11,
    [
      [1, 50, 4, 40, 10],
      [1, 0, 20, 40, 10],
    ],
  ],
  [
    'two pages',
    12,
    19,
    [
      [1, 0, 20, 40, 10],
      [2, 0, 0, 40, 10],
    ],
  ],
  ['the space between words', 4, 5, []],
])('the highlight boxes are correct for %s', (_what, start, end, boxes) => {
  const rectangles = wordRectsForRange(WORDS, start, end)
  expect(rectangles.map(({ page, x, y, w, h }) => [page, x, y, w, h])).toEqual(boxes)
})

test('a finding is highlighted at the position of its anchor if it has one, and not at all if anchoring has failed', () => {
  const rectangles = [{ page: 3, x: 1, y: 2, w: 3, h: 4 }]
  // Finding 3 is anchored without rectangles, so its boxes come from the words on pages 1 and 2.
  // Finding 4 has an empty range and gets none.
  const marks = getHighlightsByPage(
    createFindings(
      { ...createRange(0, 4), annotation_anchor: { anchored: true, rectangles } },
      { ...createRange(0, 4), annotation_anchor: { anchored: false } },
      { ...createRange(10, 19), annotation_anchor: { anchored: true } },
      createRange(9, 9),
    ),
    WORDS,
  )
  const actual = [...marks].map(([page, found]) => [page, found.map(({ finding }) => finding.id)])
  // Page 3 comes first because the map keeps the order in which findings add pages.
  expect(actual).toEqual([
    [3, [1]],
    [1, [3]],
    [2, [3]],
  ])
})

test.each([
  ['no finding', 'one two', [], [['one two']]],
  ['a clause', 'one two', [createRange(4, 7)], [['one ', '[1:two]']]],
  [
    'overlapping clauses',
    'one two six',
    [createRange(4, 11), createRange(0, 7)],
    [['[2:one two]', ' six']],
  ],
  [
    'a page break in a clause',
    'one\ftwo six',
    [createRange(1, 7)],
    [
      ['o', '[1:ne]'],
      ['[1:two]', ' six'],
    ],
  ],
  ['empty pages', '\f\fone', [createRange(2, 5)], [[], [], ['[1:one]']]],
  [
    'a range that ends after the text',
    'one',
    [createRange(1, 99), createRange(50, 60)],
    [['o', '[1:ne]']],
  ],
])('marking a document’s text with %s', (_what, text, findings, pages) => {
  // In the overlap case, finding 2 starts earlier and wins. Finding 1 is dropped completely, so `
  // six` stays plain.
  const marked = highlightFindingsInText(text, createFindings(...findings))
  const actual = marked.pages.map((page) =>
    page.map(({ text: part, highlight }) =>
      highlight ? `[${highlight.findingId}:${part}]` : part,
    ),
  )
  expect(actual).toEqual(pages)
})

test('if the clauses of two findings overlap, the second finding leads to the highlight of the first', () => {
  const { highlightedFindingIdByFinding } = highlightFindingsInText(
    'one two',
    createFindings(createRange(0, 7), createRange(4, 7), {}),
  )
  // Finding 3 has no range and therefore no entry.
  expect([...highlightedFindingIdByFinding]).toEqual([
    [1, 1],
    [2, 1],
  ])
})

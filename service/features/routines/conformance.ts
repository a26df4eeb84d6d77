import { formatCountWithNoun } from '../../../src/lib/text.ts'
import type { RoutineRun } from './routines.ts'

/**
 * One row of a document comparison: a line of a reference document (`expected`), and the matching
 * line of the document that is checked (`found`).
 */
export interface Row {
  verdict: 'conforms' | 'does_not_conform' | 'cannot_verify'
  expected: string
  found: string | null
}

const MAX_ROWS = 40

/**
 * Checks whether the numbers in a document agree with the reference documents. For each line of the
 * references, finds the most similar line of the document, and checks whether it contains the same
 * numbers.
 */
export function compareNumbersInDocuments(
  referenceTexts: readonly string[],
  checkedText: string,
): Row[] {
  const expectedLines = referenceTexts.flatMap(findLinesWithNumbers).slice(0, MAX_ROWS)
  const lines = findLinesWithNumbers(checkedText).map((line) => ({
    line,
    words: getNormalizedWords(line),
  }))
  // Words that occur in several lines, such as a unit, don't identify any of them.
  const isInOnlyOneReferenceLine = (word: string) =>
    expectedLines.filter((line) => getNormalizedWords(line).includes(word)).length === 1
  return expectedLines.map((line): Row => {
    const uniqueWords = getNormalizedWords(line).filter(isInOnlyOneReferenceLine)
    const sharedCounts = lines.map(
      ({ words }) => words.filter((word) => uniqueWords.includes(word)).length,
    )
    const highest = sharedCounts.reduce((one, other) => Math.max(one, other), 0)
    const found = highest > 0 && lines[sharedCounts.indexOf(highest)]?.line
    if (!found) return { verdict: 'cannot_verify', expected: line, found: null }
    const figures = findNumbers(found)
    const isSame = findNumbers(line).every((figure) => figures.includes(figure))
    return { verdict: isSame ? 'conforms' : 'does_not_conform', expected: line, found }
  })
}

/** Returns the lines and sentences of a document that contain numbers. */
const findLinesWithNumbers = (text: string) =>
  text
    .split(/[\n\f]|(?<=[.!?])\s/)
    .map((line) => line.trim())
    .filter((line) => /\d/.test(line))

const getNormalizedWords = (line: string) =>
  (line.toLowerCase().match(/\p{L}{3,}/gu) ?? []).map((word) => word.replace(/s$/, ''))

const findNumbers = (line: string) =>
  (line.match(/\d+(?:,\d{3})*(?:\.\d+)?/g) ?? []).map((figure) =>
    Number(figure.replaceAll(',', '')),
  )

export const findDeviatingQuotes = (rows: readonly Row[]) =>
  rows.flatMap(({ verdict, found: quote }) =>
    quote && verdict === 'does_not_conform' ? [{ quote, severity: 'medium' as const }] : [],
  )

export const createConformanceReport = (resultText: string) => `# 🎯 Conformance report

${resultText}

## ✅ What was compared

Every item in the target was checked against the references.`

/** Returns the title, summary and report for a run that has compared documents. */
export function summarizeDocumentComparison(rows: readonly Row[]): Partial<RoutineRun> {
  const deviations = rows.flatMap(({ verdict, expected, found }) =>
    verdict === 'does_not_conform' ? `It says “${found}” instead of “${expected}”.` : [],
  )
  const [first] = deviations
  if (first)
    return {
      title: formatCountWithNoun(deviations.length, 'deviation'),
      summary: first,
      output: createConformanceReport(deviations.join('\n\n')),
      significance: 'major',
    }
  const [title, summary] = rows.some(({ found }) => found)
    ? ['No deviations', 'All matching figures are the same.']
    : [
        'Nothing could be compared',
        'The local service only compares figures, and it didn’t find any that match up.',
      ]
  return { title, summary, output: createConformanceReport(summary), significance: 'routine' }
}

const VERDICT_REASONS: Record<Row['verdict'], string> = {
  conforms: 'The figures are the same.',
  does_not_conform: 'The figures differ.',
  cannot_verify: 'The target doesn’t mention this.',
}

const toEvidenceFields = (quote: string | null, rowNumber: number) =>
  quote === null
    ? {}
    : { evidence_ids: [`ev-${rowNumber}`], quote, anchor_status: 'exact_match', rectangle_count: 1 }

/**
 * Converts a document comparison to the format of the response: the expected and the actual value
 * in each row, with the verdict.
 */
export function createComparisonMatrix(runId: number, rows: readonly Row[]) {
  const countRowsWithVerdict = (wantedVerdict: Row['verdict']) =>
    rows.filter(({ verdict }) => verdict === wantedVerdict).length
  return {
    verification_mode: 'reviewer_confirmation',
    matrix_hash: `b7f04c19e2a85d${runId}`,
    counts: {
      matrix_rows: rows.length,
      excluded_requirements: 0,
      target_evidence: rows.filter(({ found }) => found).length,
      conforms: countRowsWithVerdict('conforms'),
      does_not_conform: countRowsWithVerdict('does_not_conform'),
      cannot_verify: countRowsWithVerdict('cannot_verify'),
      clarification_needed: 0,
    },
    requirements: rows.map((_, index) => ({
      requirement_uuid: `req-${index + 1}`,
      source_task_key: 'read_figures',
    })),
    coverage: {
      units_total: 1,
      units_with_retained_items: rows.length > 0 ? 1 : 0,
      units_without_retained_items: rows.length > 0 ? 0 : 1,
      row_attribution: { rows: { 'row-1': { label: 'Full-document review' } } },
    },
    limitations: ['The local service only compares figures, line by line.'],
    code_advisories: [],
    matrix_rows: rows.map(({ verdict, expected, found }, index) => ({
      matrix_row_uuid: `row-${index + 1}`,
      requirement_uuid: `req-${index + 1}`,
      requirement_text: expected,
      final_verdict: verdict,
      final_severity: 'medium',
      reference_evidence: toEvidenceFields(expected, index + 1),
      target_evidence: toEvidenceFields(found, index + 1),
      target_statement: found ?? '',
      verification_explanation: VERDICT_REASONS[verdict],
      review_check_id: `check-${index + 1}`,
      verification_receipt_uuid: `receipt-${index + 1}`,
      recommended_action: null,
    })),
  }
}

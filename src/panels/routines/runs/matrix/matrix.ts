import type { Tone } from '../../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun, titleCaseKey } from '../../../../lib/text.ts'
import { path } from '../../../../lib/urls.ts'
import {
  dictionary,
  list,
  toArrayOrEmpty,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../../lib/read.ts'
import { readAdvisory } from '../../../../review/index.ts'
import { request } from '../../request.ts'

export const readEvidence = object({
  pages: list(number),
  evidence_ids: list(text),
  quote: text,
  anchor_status: text,
  rectangle_count: number,
})

export type ConformanceEvidence = Read<typeof readEvidence>

/** One requirement, and what was found about it in the documents. */
const readRow = object({
  matrix_row_uuid: textId,
  requirement_uuid: text,
  requirement_text: text,
  final_verdict: text,
  reference_evidence: readEvidence,
  target_evidence: readEvidence,
  target_statement: text,
  verification_explanation: text,
  verification_outcome: text,
  review_check_id: text,
  verification_receipt_uuid: text,
  recommended_action: text,
})

export type ConformanceMatrixRow = Read<typeof readRow>

const readMatrix = object({
  verification_mode: text,
  matrix_hash: text,
  counts: dictionary(number),
  requirements: list(object({ requirement_uuid: textId, source_task_key: text })),
  /** How many sections ("units") of the documents were reviewed, and how many led to rows. */
  coverage: object({
    units_total: optional(number),
    units_with_retained_items: optional(number),
    units_without_retained_items: number,
    row_attribution: object({ rows: dictionary(object({ label: text })) }),
  }),
  limitations: list(text),
  code_advisories: (value: unknown) => toArrayOrEmpty(value).map(readAdvisory),
  matrix_rows: list(readRow),
})

export type ConformanceMatrix = Read<typeof readMatrix>

export const loadConformanceMatrix = (runId: number, signal: AbortSignal) =>
  request(path`/runs/${runId}/conformance-matrix`, {
    signal,
    fallbackMessage: (status) => `Unable to load matrix (HTTP ${status})`,
    read: readMatrix,
  })

export const VERDICTS: readonly { value: string; label: string; tone: Tone }[] = [
  { value: 'conforms', label: 'Matches Reviewed Requirement', tone: 'success' },
  { value: 'does_not_conform', label: 'Apparent Deviation', tone: 'error' },
  { value: 'cannot_verify', label: 'Needs Reviewer Confirmation', tone: 'warning' },
  { value: 'clarification_needed', label: 'Clarification Required', tone: 'info' },
]

/**
 * Returns the label and color for the verdict on a requirement. An unknown verdict is displayed by
 * its own name.
 */
export const getVerdictLabelAndTone = (verdictKey: string) =>
  VERDICTS.find((verdict) => verdict.value === verdictKey) ?? {
    value: verdictKey,
    label: titleCaseKey(verdictKey),
    tone: undefined,
  }

/**
 * Describes the evidence for a requirement, for example as "Pages 3, 4 · exact match · 1 evidence
 * id · 2 verified regions". Returns null if there is none.
 */
export function describeConformanceEvidence(evidence: ConformanceEvidence): string | null {
  const { pages, evidence_ids: ids, quote, anchor_status, rectangle_count } = evidence
  if (pages.length === 0 && ids.length === 0 && !quote) return null
  return [
    pages.length > 0 && `${pages.length === 1 ? 'Page' : 'Pages'} ${pages.join(', ')}`,
    (anchor_status || 'unanchored').replaceAll('_', ' '),
    formatCountWithNoun(ids.length, 'evidence id'),
    formatCountWithNoun(rectangle_count, 'verified region'),
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Describes how many sections of the documents were reviewed, and how many of them led to rows of
 * the matrix.
 */
export function describeDocumentCoverage({ coverage }: ConformanceMatrix): string {
  const {
    units_total: sectionCount,
    units_with_retained_items: countWithRows,
    units_without_retained_items: countWithoutRows,
  } = coverage
  return [
    `${formatCountWithNoun(sectionCount, 'source section')} reviewed`,
    `${formatCount(countWithRows)} contributed unique matrix evidence`,
    countWithoutRows > 0 && `${countWithoutRows} retained in audit coverage without a separate row`,
  ]
    .filter(Boolean)
    .join(' · ')
}

import type { Tone } from '../../../../kit/ui/index.ts'
import { plural } from '../../../../lib/text.ts'
import { path } from '../../../../lib/urls.ts'
import type { CodeAdvisory } from '../../../../review/index.ts'
import { request } from '../../routines.ts'

export interface ConformanceEvidence {
  pages?: readonly number[] | null
  evidence_ids?: readonly string[] | null
  quote?: string | null
  anchor_status?: string | null
  rectangle_count?: number | null
}

/** One requirement, and what the target says to it. */
export interface ConformanceMatrixRow {
  matrix_row_uuid: string
  requirement_uuid?: string | null
  requirement_text?: string | null
  final_verdict: string
  reference_evidence?: ConformanceEvidence | null
  target_evidence?: ConformanceEvidence | null
  target_statement?: string | null
  verification_explanation?: string | null
  verification_outcome?: string | null
  review_check_id?: string | null
  verification_receipt_uuid?: string | null
  recommended_action?: string | null
}

export interface ConformanceMatrix {
  verification_mode?: string | null
  matrix_hash?: string | null
  counts?: Record<string, number | undefined>
  requirements?: readonly { requirement_uuid: string; source_task_key?: string | null }[]
  coverage?: {
    units_total?: number
    units_with_retained_items?: number
    units_without_retained_items?: number
    row_attribution?: { rows?: Record<string, { label?: string } | undefined> }
  }
  limitations?: readonly string[]
  code_advisories?: readonly CodeAdvisory[]
  matrix_rows?: readonly ConformanceMatrixRow[]
}

export const loadMatrix = (runId: number, signal: AbortSignal) =>
  request<ConformanceMatrix>(path`/runs/${runId}/conformance-matrix`, {
    signal,
    fallback: (status) => `Unable to load matrix (HTTP ${status})`,
  })

export const VERDICTS: readonly { value: string; label: string; tone: Tone }[] = [
  { value: 'conforms', label: 'Matches Reviewed Requirement', tone: 'success' },
  { value: 'does_not_conform', label: 'Apparent Deviation', tone: 'error' },
  { value: 'cannot_verify', label: 'Needs Reviewer Confirmation', tone: 'warning' },
  { value: 'clarification_needed', label: 'Clarification Required', tone: 'info' },
]

/** An unknown verdict says itself. */
export const verdictOf = (value: string) =>
  VERDICTS.find((verdict) => verdict.value === value) ?? { value, label: value, tone: undefined }

/** "Pages 3, 4 · exact match · 1 evidence id · 2 verified regions"; null without evidence. */
export function describeEvidence(evidence: ConformanceEvidence | null | undefined): string | null {
  const { pages, evidence_ids, quote, anchor_status, rectangle_count } = evidence ?? {}
  const ids = evidence_ids?.length ?? 0
  if (!pages?.length && ids === 0 && !quote) return null
  return [
    pages?.length && `${pages.length === 1 ? 'Page' : 'Pages'} ${pages.join(', ')}`,
    (anchor_status || 'unanchored').replaceAll('_', ' '),
    plural(ids, 'evidence id'),
    plural(rectangle_count ?? 0, 'verified region'),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Which sections of the documents the rows come from. */
export function describeCoverage({ coverage = {} }: ConformanceMatrix): string {
  const { units_total = 0, units_with_retained_items: used = 0 } = coverage
  const { units_without_retained_items: unused = 0 } = coverage
  const rest = unused > 0 ? ` · ${unused} retained in audit coverage without a separate row` : ''
  return `${units_total} source sections reviewed · ${used} contributed unique matrix evidence${rest}`
}

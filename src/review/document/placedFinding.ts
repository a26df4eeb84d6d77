import type { ReviewFinding } from '../record/review.ts'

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
  findings.every((finding, index) => {
    const other = otherFindings[index]
    return (
      finding.id === other?.id &&
      finding.severity === other.severity &&
      finding.risk === other.risk &&
      finding.range === other.range &&
      finding.anchor === other.anchor
    )
  })

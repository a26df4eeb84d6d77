import type { FindingOpinion, ReviewFinding } from '../record/review.ts'

const MATCH_LABELS: Readonly<Record<string, string>> = {
  canonical_unique: 'canonical unique match',
  verified_override: 'verified resolution override',
}

/** Returns a label that says whether and how the finding's clause was located in the document. */
export function describeDocumentAnchor(anchor: ReviewFinding['anchor']): string {
  if (!anchor?.persisted) return 'Anchor pending annotation.'
  if (anchor.anchored)
    return `Anchored in source document · ${MATCH_LABELS[anchor.status] ?? 'exact unique match'}`
  return ['Comment-log item', anchor.note].filter(Boolean).join(' · ')
}

export const canFindInDocument = ({ anchor }: Pick<ReviewFinding, 'anchor'>): boolean =>
  anchor !== null && anchor.persisted && anchor.anchored

export const hasReviewerObjection = (opinions: readonly FindingOpinion[]): boolean =>
  opinions.some(({ verdict }) => verdict === 'disagree' || verdict === 'agree_with_caveat')

/**
 * Returns whether a reviewer agrees with the finding and none has an objection. Reviewers without
 * an opinion are ignored.
 */
export const hasAgreementWithoutObjection = (opinions: readonly FindingOpinion[]): boolean =>
  !hasReviewerObjection(opinions) && opinions.some(({ verdict }) => verdict === 'agree')

import type { FindingOpinion, ReviewFinding } from '../record/review.ts'

const MATCH_LABELS: Readonly<Record<string, string>> = {
  canonical_unique: 'canonical unique match',
  verified_override: 'verified resolution override',
}

/** Says where the evidence for a finding is. */
export function locationLabel(anchor: ReviewFinding['anchor']): string {
  if (!anchor?.persisted) return 'Anchor pending annotation.'
  if (anchor.anchored)
    return `Anchored in source document · ${MATCH_LABELS[anchor.status] ?? 'exact unique match'}`
  return ['Comment-log item', anchor.note].filter(Boolean).join(' · ')
}

export const canFindInDocument = ({ anchor }: Pick<ReviewFinding, 'anchor'>): boolean =>
  anchor !== null && anchor.persisted && anchor.anchored

export const isDisputed = (opinions: readonly FindingOpinion[]): boolean =>
  opinions.some(({ verdict }) => verdict === 'disagree' || verdict === 'agree_with_caveat')

/** Reviewers without a comment are ignored. */
export const isAgreed = (opinions: readonly FindingOpinion[]): boolean =>
  !isDisputed(opinions) && opinions.some(({ verdict }) => verdict === 'agree')

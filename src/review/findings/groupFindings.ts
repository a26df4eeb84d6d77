import type { ReviewFinding } from '../record/review.ts'
import { SEVERITY_ORDER, type Severity } from '../record/vocabulary.ts'

export interface FindingGroup {
  severity: Severity
  findings: readonly ReviewFinding[]
}

/**
 * Separates the findings that concern the account's trades from the others. A finding without
 * trades concerns everyone.
 */
export function splitFindingsByRelevance(
  findings: readonly ReviewFinding[],
  trades: readonly string[],
) {
  const isRelevantToTrades = ({ trades: affectedTrades }: ReviewFinding) =>
    trades.length === 0 ||
    affectedTrades.length === 0 ||
    affectedTrades.some((trade) => trades.includes(trade))
  return {
    relevant: findings.filter(isRelevantToTrades),
    other: findings.filter((finding) => !isRelevantToTrades(finding)),
  }
}

/**
 * Groups findings by severity, most severe first. With `newFirst`, each group begins with the
 * findings that were added by a second opinion.
 */
export function groupFindingsBySeverity(
  findings: readonly ReviewFinding[],
  { newFirst = false } = {},
): FindingGroup[] {
  const getNewFirstSortRank = (finding: ReviewFinding) => (newFirst && finding.foundBy ? 0 : 1)
  return SEVERITY_ORDER.map((severity) => ({
    severity,
    findings: findings
      .filter((finding) => finding.severity === severity)
      .toSorted((one, other) => getNewFirstSortRank(one) - getNewFirstSortRank(other)),
  })).filter((group) => group.findings.length > 0)
}

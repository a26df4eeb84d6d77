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
export function splitByTrade(findings: readonly ReviewFinding[], trades: readonly string[]) {
  const concerns = ({ trades: affected }: ReviewFinding) =>
    trades.length === 0 || affected.length === 0 || affected.some((trade) => trades.includes(trade))
  return {
    inside: findings.filter(concerns),
    outside: findings.filter((finding) => !concerns(finding)),
  }
}

/**
 * Sorts the groups by severity, most severe first. With `newFirst`, each group begins with the
 * findings of a second opinion.
 */
export function groupBySeverity(
  findings: readonly ReviewFinding[],
  { newFirst = false } = {},
): FindingGroup[] {
  const order = (finding: ReviewFinding) => (newFirst && finding.foundBy ? 0 : 1)
  return SEVERITY_ORDER.map((severity) => ({
    severity,
    findings: findings
      .filter((finding) => finding.severity === severity)
      .toSorted((one, other) => order(one) - order(other)),
  })).filter((group) => group.findings.length > 0)
}

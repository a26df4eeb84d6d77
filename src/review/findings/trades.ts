import type { ReviewFinding } from '../record/review.ts'
import { SEVERITY_ORDER, type Severity } from '../record/vocabulary.ts'

export interface FindingGroup {
  severity: Severity
  findings: readonly ReviewFinding[]
}

/** What concerns the account's trades, and what doesn't. What names no trade concerns all. */
export function splitByTrade(findings: readonly ReviewFinding[], trades: readonly string[]) {
  const concerns = ({ trades: affected }: ReviewFinding) =>
    trades.length === 0 || affected.length === 0 || affected.some((trade) => trades.includes(trade))
  return {
    inside: findings.filter(concerns),
    outside: findings.filter((finding) => !concerns(finding)),
  }
}

/** The gravest first. With `newFirst`, each group begins with what a second pass has found. */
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

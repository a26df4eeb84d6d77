import type { Tone } from '../../kit/ui/index.ts'

export type Severity = 'critical' | 'high' | 'medium' | 'low'

/**
 * The severities in the order in which lists and groups display them: the most severe comes first.
 */
export const SEVERITY_ORDER: readonly Severity[] = ['critical', 'high', 'medium', 'low']

export const SEVERITY_LABELS: Readonly<Record<Severity, string>> = {
  critical: 'Critical',
  high: 'High',
  medium: 'Medium',
  low: 'Low',
}

export type Verdict = 'agree' | 'agree_with_caveat' | 'disagree' | 'no_comment'

/** How to display each opinion that an AI reviewer can have on a finding. */
export const REVIEWER_STANCES: Readonly<
  Record<Verdict, { icon: string; label: string; tone: Tone }>
> = {
  agree: { icon: '✓', label: 'Agrees', tone: 'success' },
  agree_with_caveat: { icon: '~', label: 'Caveat', tone: 'warning' },
  disagree: { icon: '✗', label: 'Disagrees', tone: 'error' },
  no_comment: { icon: '—', label: 'No comment', tone: 'neutral' },
}

/**
 * Converts a key from the service, such as the category of a clause or the status of a review, to a
 * label: `change_orders` becomes "Change Orders". Keys that are names of terms, such as "sec._4.2",
 * keep their punctuation.
 */
export const clauseCategoryLabel = (key: string): string =>
  key === 'ip_ownership'
    ? 'IP Ownership'
    : key.replaceAll('_', ' ').replaceAll(/(^|\s)\S/g, (start) => start.toUpperCase())

const REVIEW_DOCUMENT_TYPE_LABELS: Readonly<Record<string, string>> = {
  contract: 'Contract',
  employment: 'Employment Agreement',
  lease: 'Lease',
  patent: 'Patent',
  estimate: 'Estimate',
  policy: 'Policy',
  spec: 'Specification',
  other: 'Document',
}

export const reviewDocumentTypeLabel = (key: string): string =>
  REVIEW_DOCUMENT_TYPE_LABELS[key] ?? key.toUpperCase()

export const modelDisplayName = (id: string, display: string): string => display.trim() || id

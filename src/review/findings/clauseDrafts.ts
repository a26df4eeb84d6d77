/**
 * The clauses that are being written, by finding. A finding that is read again may stand elsewhere,
 * or nowhere any more: its card goes, and the text stays here.
 */
export type ClauseDrafts = Map<number, string>

/** Those whose finding is no longer in the review. */
export const leftOver = (drafts: ClauseDrafts, findings: readonly { id: number }[]) =>
  [...drafts].filter(([id]) => !findings.some((finding) => finding.id === id))

/*
 * Maps the findings status of a review to a notice below the results. Only a partial review offers
 * a retry here, which reruns the synthesis through the shared review state; the other two notices
 * are plain text.
 */
import { Button, Notice } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { isReviewSynthesisPending, type DocumentReview } from '../record/review.ts'
import type { ReviewState } from '../record/useDocumentReview.ts'

interface FindingsStatusProps {
  reviewState: ReviewState
  record: DocumentReview
}

/** Notices that say which findings are missing, and why. */
export function FindingsStatusNotices({ reviewState, record }: FindingsStatusProps) {
  const { rerunAction, rerunSynthesis } = reviewState
  const { findingsStatus, synthesis } = record
  // Covers both phases of a rerun: busy while the request is being sent, then pending once the
  // record says that the synthesis is queued. Without the second part, the retry button would
  // return as soon as the request was accepted.
  const isQueued = rerunAction.busy || isReviewSynthesisPending(record)
  // The key has to match the one that rerunSynthesis passes to its runner.
  const errorMessage = rerunAction.getError('rerun')
  // All branches test the same status, so at most one notice appears, and other values show none.
  return (
    <>
      {findingsStatus === 'partial' && (
        <Notice
          tone="warning"
          onRetry={isQueued ? undefined : () => void rerunSynthesis()}
          retryLabel="Re-run synthesis"
        >
          Partial review —{' '}
          {isQueued
            ? 'the missing findings are still being prepared.'
            : `${formatCountWithNoun(synthesis.dropped, 'finding')} could not be synthesized.`}
          {errorMessage && <p role="alert">{errorMessage}</p>}
          {/* Takes the place of the retry button. */}
          {isQueued && (
            <Button size="small" busy>
              Queuing…
            </Button>
          )}
        </Notice>
      )}
      {findingsStatus === 'failed' && (
        <Notice tone="error">
          Structured findings could not be parsed. Falling back to summary only.
        </Notice>
      )}
      {findingsStatus === 'verification_unavailable' && (
        <Notice tone="error">
          Review incomplete — verification unavailable. Findings, advisories, and the risk badge
          were withheld. Re-run this review.
        </Notice>
      )}
    </>
  )
}

import type { ReactNode } from 'react'
import { Button, ActionError } from '../../kit/ui/index.ts'
import type { ReviewState } from '../record/useDocumentReview.ts'
import type { DocumentReview } from '../record/review.ts'

interface ActionBarProps {
  reviewState: ReviewState
  record: DocumentReview
  hasReviewers: boolean
  /** Why the reviewers couldn't be loaded, with a retry button. */
  reviewersErrorNotice: ReactNode
  onPickReviewers: () => void
}

/**
 * Buttons for the two steps after a review: getting a second opinion from other AI models, and
 * generating a draft.
 */
export function ReviewActionBar(props: ActionBarProps) {
  const { reviewState, record, hasReviewers, reviewersErrorNotice, onPickReviewers } = props
  const { draftAction, opinionAction, generateFinalDraft } = reviewState
  const total = record.findings.length
  const resolvedCount = record.findings.filter((finding) => finding.resolved).length
  if (!hasReviewers && !reviewersErrorNotice && total === 0) return null
  return (
    <footer className="qv-review-actions">
      <ActionError onDismiss={draftAction.clearError}>{draftAction.getError('draft')}</ActionError>
      {reviewersErrorNotice}
      <div>
        {hasReviewers && (
          <Button
            icon="search"
            busy={opinionAction.busy}
            title={
              record.consensus
                ? 'Run another second opinion with different reviewers'
                : 'Have other AI models review this document independently'
            }
            onClick={onPickReviewers}
          >
            {opinionAction.busy ? 'Reviewing…' : 'Second Opinion'}
          </Button>
        )}
        {total > 0 && (
          <Button
            icon="check"
            tone={resolvedCount > 0 ? 'primary' : 'secondary'}
            busy={draftAction.busy}
            disabled={resolvedCount === 0}
            title={getDraftButtonTooltip(resolvedCount, total)}
            onClick={() => void generateFinalDraft()}
          >
            {draftAction.busy ? 'Preparing draft…' : getDraftButtonLabel(resolvedCount, total)}
          </Button>
        )}
      </div>
    </footer>
  )
}

function getDraftButtonLabel(resolvedCount: number, findingCount: number): string {
  const isPartiallyResolved = resolvedCount > 0 && resolvedCount < findingCount
  return isPartiallyResolved ? `Draft (${resolvedCount}/${findingCount})` : 'Draft'
}

function getDraftButtonTooltip(resolvedCount: number, findingCount: number): string {
  if (resolvedCount === 0) return 'Resolve at least one finding to enable draft generation'
  if (resolvedCount === findingCount)
    return 'Hand off all resolutions to chat to produce a final redlined draft'
  return `Generate draft with ${resolvedCount} of ${findingCount} resolved. Unresolved findings will be flagged as open items.`
}

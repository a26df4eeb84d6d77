/*
 * Renders the card of a document review as a single button, so the whole card can be clicked.
 * `reviewId` is only displayed; the caller has to bind the ID to `onClick` itself.
 */
import { ChevronRight } from 'lucide-react'
import { UiIcon } from '../../../../kit/icons/index.ts'

interface DocumentReviewCardButtonProps {
  reviewId: number
  onClick: () => void
}

export function DocumentReviewCardButton({ reviewId, onClick }: DocumentReviewCardButtonProps) {
  return (
    <button
      type="button"
      className="qv-answer-card"
      title="Open the structured review panel"
      onClick={onClick}
    >
      <UiIcon name="file" />
      <span>
        <b>Document Review</b> <small>#{reviewId}</small>
        <span className="qv-answer-card-note">
          View findings, citations, and recommended actions →
        </span>
      </span>
      <ChevronRight aria-hidden />
    </button>
  )
}

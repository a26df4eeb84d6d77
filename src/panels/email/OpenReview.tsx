import { Archive, ArchiveRestore } from 'lucide-react'
import type { Ref } from 'react'
import { UnsavedInputContext, type UnsavedInputTracker } from '../../kit/context/index.ts'
import { Button, ErrorNotices, HintText } from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { EmailReport, type ReportHandle } from './report/EmailReport.tsx'
import { getReviewActionKey, type EmailReviewRun } from './reviews.ts'
import type { ReviewActions } from './useReviewActions.ts'
import type { ReviewList } from './useReviewList.ts'

interface OpenReviewProps {
  reportRef: Ref<ReportHandle>
  reviewUuid: string
  threadId: number | null
  reviewList: ReviewList
  reviewActions: ReviewActions
  /** Tracks the unsaved input in the report. */
  unsavedInput: UnsavedInputTracker
}

/** The report of an email review, with buttons for the review itself. */
export function OpenReview(props: OpenReviewProps) {
  const { reportRef, reviewUuid, threadId, reviewList, reviewActions, unsavedInput } = props
  const { load, openReview: review } = reviewList
  const isRunning = review?.can_cancel
  return (
    <>
      <ErrorNotices loadState={load} actionRunner={reviewActions.action} />
      <UnsavedInputContext value={unsavedInput}>
        <EmailReport
          key={reviewUuid}
          ref={reportRef}
          reviewUuid={reviewUuid}
          threadId={threadId}
          reviewButtons={review && <ReviewButtons review={review} reviewActions={reviewActions} />}
          onDeleted={reviewActions.handleOpenReviewDeleted}
        >
          {review && isRunning && <ReviewPreview emails={review.preview} />}
          {review && !isRunning && (
            <HintText>
              Saved review from {formatDateTime(review.created_at)}. Findings reflect that check,
              not the current mailbox.
              {review.archived_at &&
                ' This report is archived. Restore returns it to Recent reviews. Emails in your mailbox are unchanged.'}
            </HintText>
          )}
        </EmailReport>
      </UnsavedInputContext>
    </>
  )
}

interface ReviewButtonsProps {
  review: EmailReviewRun
  reviewActions: ReviewActions
}

/** Buttons for the open email review. They have the same actions as its row in the list. */
function ReviewButtons({ review, reviewActions }: ReviewButtonsProps) {
  const { action, runReviewAction } = reviewActions
  const isRetrying = action.isBusy(getReviewActionKey('retry', review.uuid))
  return (
    <>
      {review.can_retry && (
        <Button
          size="small"
          icon="refresh"
          busy={isRetrying}
          disabled={action.busy}
          onClick={() => runReviewAction(review, 'retry')}
        >
          {isRetrying ? 'Working…' : 'Retry review'}
        </Button>
      )}
      {review.can_restore ? (
        <Button
          tone="quiet"
          size="small"
          icon={<ArchiveRestore aria-hidden="true" />}
          disabled={action.busy}
          onClick={() => runReviewAction(review, 'restore')}
        >
          Restore
        </Button>
      ) : (
        review.can_archive && (
          <Button
            tone="quiet"
            size="small"
            icon={<Archive aria-hidden="true" />}
            aria-label="Archive"
            disabled={action.busy}
            onClick={() => runReviewAction(review, 'archive')}
          >
            <span className="qv-new-label">Archive</span>
          </Button>
        )
      )}
      {review.can_delete && (
        <Button
          tone="quiet"
          size="small"
          icon="delete"
          aria-label="Delete"
          disabled={action.busy}
          onClick={() => runReviewAction(review, 'delete')}
        >
          <span className="qv-new-label">Delete</span>
        </Button>
      )}
    </>
  )
}

/** Emails that a running review has found so far. */
const ReviewPreview = ({ emails }: { emails: EmailReviewRun['preview'] }) =>
  emails.length > 0 && (
    <div className="qv-email-preview" aria-live="polite">
      <b>Results arriving</b>
      {emails.map(({ from, subject, summary }, index) => (
        <p key={index}>
          <b>{from}</b> {subject} {summary && <span>{summary}</span>}
        </p>
      ))}
    </div>
  )

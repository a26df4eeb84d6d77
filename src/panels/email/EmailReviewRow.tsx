import { Archive, ArchiveRestore } from 'lucide-react'
import type { Action } from '../../kit/data/index.ts'
import { ProgressBar, RecordActions, Row } from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { ReviewElapsedTime } from './ReviewProgress.tsx'
import {
  formatReviewOutcome,
  getReviewActionKey,
  isRemovalActionKey,
  reviewStatusLabel,
  type EmailReviewRun,
  type ReviewAction,
} from './reviews.ts'

interface ReviewRowProps {
  review: EmailReviewRun
  /** When the data of the email review was loaded, as a timestamp in milliseconds. */
  loadedAt: number
  actionRunner: Action
  onAction: (review: EmailReviewRun, action: ReviewAction) => void
  onOpen: () => void
}

/** Only running reviews can be canceled. */
const isReviewRunning = ({ can_cancel }: EmailReviewRun) => can_cancel

/** A saved or running email review in the list. */
export function EmailReviewRow({
  review,
  loadedAt,
  actionRunner,
  onAction,
  onOpen,
}: ReviewRowProps) {
  const isRunning = isReviewRunning(review)
  // The user can remove several reviews without waiting, but not while another action is running.
  const canRemove = actionRunner.running.every(isRemovalActionKey)
  /** Restoring a review also removes it from the displayed list, which is the archive. */
  const getRemovalButtonProps = (removal: 'archive' | 'restore' | 'delete') => ({
    busy: actionRunner.isBusy(getReviewActionKey(removal, review.uuid)),
    hidesRow: true,
    disabled: !canRemove,
    onSelect: () => onAction(review, removal),
  })
  return (
    <Row
      startContent="mail"
      data-qv-record={`email review ${review.uuid}`}
      title={review.account_label}
      note={<ReviewFacts review={review} loadedAt={loadedAt} />}
      below={isRunning && <ProgressBar label={review.stage} value={review.percentage} />}
      onOpen={onOpen}
      actions={
        <RecordActions
          name={review.account_label}
          actions={[
            review.can_restore && {
              icon: <ArchiveRestore aria-hidden="true" />,
              label: 'Restore',
              title: 'Return this report to Recent reviews',
              ...getRemovalButtonProps('restore'),
            },
            review.can_archive &&
              !review.can_restore && {
                icon: <Archive aria-hidden="true" />,
                label: 'Archive',
                title: 'Archive this report only; leave emails unchanged',
                ...getRemovalButtonProps('archive'),
              },
            review.can_delete && {
              icon: 'delete',
              label: 'Delete',
              title: 'Delete this saved report only',
              tone: 'danger',
              ...getRemovalButtonProps('delete'),
            },
            isRunning && {
              icon: 'close',
              label: `Stop review for ${review.account_label}`,
              title: 'Stop this review',
              disabled: actionRunner.busy,
              onSelect: () => onAction(review, 'cancel'),
            },
          ]}
        />
      }
    />
  )
}

/** The account, time and status of an email review, and its progress or result. */
const ReviewFacts = ({ review, loadedAt }: Pick<ReviewRowProps, 'review' | 'loadedAt'>) => (
  <>
    {review.account_email} · {review.scope_label}
    <br />
    {formatDateTime(review.created_at)} ·{' '}
    <b className="qv-email-run-state" data-status={review.status}>
      {reviewStatusLabel(review.status) + (review.archived_at ? ' · Archived' : '')}
    </b>{' '}
    ·{' '}
    {isReviewRunning(review) ? (
      <>
        {review.stage} · <ReviewElapsedTime review={review} loadedAt={loadedAt} />
        {review.done !== null &&
          review.total !== null &&
          ` · ${review.done} of ${review.total} message contents reviewed`}
        {review.percentage !== null && ` · ${review.percentage}% of this step`}
      </>
    ) : (
      formatReviewOutcome(review)
    )}
  </>
)

import { useClock } from '../../kit/data/index.ts'
import { Button, ProgressBar } from '../../kit/ui/index.ts'
import { formatElapsed } from '../../lib/time.ts'
import { reviewStatusLabel, type EmailReviewRun } from './reviews.ts'

interface ElapsedTimeProps {
  review: EmailReviewRun
  /** When the data of the email review was loaded, as a timestamp in milliseconds. */
  loadedAt: number
}

interface ProgressProps extends ElapsedTimeProps {
  disabled: boolean
  onCancel: () => void
}

/** Progress of a running email review. Stays visible while the rest of the panel scrolls. */
export const ReviewProgress = ({ review, loadedAt, disabled, onCancel }: ProgressProps) => (
  <div className="qv-email-progress">
    <div>
      <p>
        <span aria-live="polite">
          <b>{review.account_label}</b> · {review.stage || reviewStatusLabel(review.status)}
        </span>
        {review.percentage !== null && ` · ${review.percentage}% of message review`}
        {' · '}
        <ReviewElapsedTime review={review} loadedAt={loadedAt} />
      </p>
      <Button tone="quiet" size="small" disabled={disabled} onClick={onCancel}>
        Cancel
      </Button>
    </div>
    <ProgressBar label={`Checking mail: ${review.stage}`} value={review.percentage} />
  </div>
)

/**
 * Shows how long an email review has been running. It is a separate component, so that only this
 * text re-renders every second.
 */
export function ReviewElapsedTime({ review, loadedAt }: ElapsedTimeProps) {
  const elapsed = useClock(review.can_cancel ? 1000 : null, (now) =>
    formatElapsed(review.elapsed_seconds + Math.max(0, Math.floor((now - loadedAt) / 1000))),
  )
  return <span className="qv-email-elapsed">{elapsed} elapsed</span>
}

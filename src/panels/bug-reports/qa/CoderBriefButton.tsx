import type { Action } from '../../../kit/data/index.ts'
import { alertUser, Button } from '../../../kit/ui/index.ts'
import { copyCoderBrief, type QaReview } from './reviews.ts'

interface CoderBriefButtonProps {
  review: QaReview
  action: Action
  runReviewAction: (name: string, work: () => Promise<QaReview>) => void
}

/**
 * Button that copies a description of the bug for developers. Disabled until a human has agreed or
 * disagreed with the AI model's review.
 */
export const CoderBriefButton = ({ review, action, runReviewAction }: CoderBriefButtonProps) => (
  <Button
    size="small"
    busy={action.isBusy('brief')}
    disabled={!review.human_verdict}
    title={review.human_verdict ? 'Copy grounded coder brief' : 'Human adjudication required first'}
    onClick={() =>
      runReviewAction('brief', async () => {
        const sent = await copyCoderBrief(review)
        alertUser('Coder brief copied and review marked sent.')
        return sent
      })
    }
  >
    Copy coder brief
  </Button>
)
